/** How every screen shows the state of a run. */
export { StatusBadge, StatusMark } from "./status-badge.tsx";
export { getStatusBadgeTone, getStatusTone } from "./tones.ts";
