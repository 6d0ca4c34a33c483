/*
 * Draws one edge as an SVG path toned by its status; memo skips it while its props are unchanged.
 */
import { memo } from "react";
import type { DiagramStatus } from "../../../model/diagnostics/index.ts";
import { getStatusTone } from "../../../projects/run-status/index.ts";

export const DiagramEdgePath = memo(function DiagramEdgePath(props: {
  route: string;
  status?: DiagramStatus;
}) {
  return <path d={props.route} data-tone={getStatusTone(props.status)} />;
});
