import type { DiagramStatus } from "../../../model/diagnostics/index.ts";

/** From the one that a user must see first. */
const BY_URGENCY: DiagramStatus[] = ["failed", "waiting", "running", "success"];

/** The status of a path or a loop, from those of the nodes inside it. */
export function summarizeDiagramRouteStatus(
  statuses: (DiagramStatus | undefined)[],
): DiagramStatus | undefined {
  return BY_URGENCY.find((status) => statuses.includes(status));
}

/** The run has gone along an edge only when it has been at both ends. */
export function diagramEdgeStatus(
  from: DiagramStatus | undefined,
  to: DiagramStatus | undefined,
): DiagramStatus | undefined {
  const status = summarizeDiagramRouteStatus([from, to]);
  return status === "success" && from !== to ? undefined : status;
}
