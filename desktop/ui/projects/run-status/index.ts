/** How every screen shows the state of a run. */
export { StatusBadge } from "./status-badge.tsx";
