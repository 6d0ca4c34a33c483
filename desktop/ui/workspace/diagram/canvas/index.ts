export { DiagramGraphView } from "./graph-view.tsx";
export { DiagramNodeIcon } from "./node-icon.tsx";
export { DiagramStatusBadge } from "./status-badge.tsx";
