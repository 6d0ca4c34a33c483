/*
 * Draws a loop's box at its place in the graph, with its label and any detail.
 */
import { RotateCcw } from "lucide-react";
import { memo } from "react";
import { getStatusTone } from "../../../projects/run-status/index.ts";
import type { DiagramLoopGroup } from "../graph/index.ts";
import styles from "./graph-view.module.css";

/** The box behind the steps that a loop repeats. */
export const DiagramLoopGroupView = memo(function DiagramLoopGroupView(loop: DiagramLoopGroup) {
  // The canvas spreads the loop into props, so memo compares field by field, and a new object with
  // equal values isn't drawn again.
  const { x, y, width, height, status, label, detail } = loop;
  return (
    <div
      className={styles.loop}
      data-tone={getStatusTone(status)}
      style={{ left: x, top: y, width, height }}
    >
      <span>
        <RotateCcw />
        {label}
      </span>
      {detail && <code>{detail}</code>}
    </div>
  );
});
