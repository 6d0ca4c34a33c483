/*
 * Draws a node of the graph as a button that reports its id when pressed. Status and error set its
 * look through data attributes, and the canvas finds the chosen node by data-kind and aria-pressed
 * to bring it into sight. A custom comparison decides when a node is drawn again.
 */
import { memo } from "react";
import { useTranslation } from "react-i18next";
import { getStatusTone } from "../../../projects/run-status/index.ts";
import type { DiagramNode } from "../graph/index.ts";
import { DiagramNodeIcon } from "./node-icon.tsx";
import styles from "./node-view.module.css";
import { DiagramStatusBadge } from "./status-badge.tsx";

interface DiagramNodeViewProps {
  node: DiagramNode;
  selected: boolean;
  onSelect(nodeId: string): void;
}

/** What the box of a node shows. Every update of a run makes new nodes, most of which look the same. */
const SHOWN_FIELDS = [
  "id",
  "kind",
  "label",
  "detail",
  "info",
  "surroundings",
  "status",
  "durationMs",
  "error",
  "x",
  "y",
] as const;

/**
 * A field that the box or its tooltip starts to use must join SHOWN_FIELDS, or its changes stay
 * invisible. Fields are compared by identity, so a new info array draws the node again even with
 * equal rows, as does a new onSelect function.
 */
export const DiagramNodeView = memo(
  function DiagramNodeView({ node, selected, onSelect }: DiagramNodeViewProps) {
    const { t } = useTranslation("common");
    const { id, kind, label, detail, info = [], surroundings, status, durationMs, error } = node;
    return (
      <button
        type="button"
        className={styles.node}
        data-kind={kind}
        data-tone={getStatusTone(status)}
        data-has-error={error !== undefined || undefined}
        aria-pressed={selected}
        title={readTooltip(node)}
        style={{ left: node.x, top: node.y }}
        onClick={() => onSelect(id)}
      >
        <DiagramNodeIcon kind={kind} />
        <strong>{label}</strong>
        {detail && <span>{detail}</span>}
        {info.slice(0, 2).map((row) => (
          <span key={row.label}>
            {row.label} <b data-tone={row.tone === "danger" ? row.tone : undefined}>{row.value}</b>
          </span>
        ))}
        {error && <span className={styles.error}>{error}</span>}
        {status && (
          <DiagramStatusBadge className={styles.status} status={status} durationMs={durationMs} />
        )}
        {surroundings && <span data-unseen>{t("withinStep", { name: surroundings })}</span>}
      </button>
    );
  },
  (before, after) =>
    before.selected === after.selected &&
    before.onSelect === after.onSelect &&
    SHOWN_FIELDS.every((field) => before.node[field] === after.node[field]),
);

/**
 * Holds all info rows, while the box shows only the first two. A missing or empty detail is
 * dropped: label "A" with one row "B" of value "1" gives "A - B: 1".
 */
function readTooltip({ label, detail, info = [] }: DiagramNode): string {
  const rows = info.map((row) => `${row.label}: ${row.value}`);
  return [label, detail, ...rows].filter(Boolean).join(" - ");
}
