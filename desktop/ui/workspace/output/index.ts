/** What a run has shown and asked, as it comes. */
export { RunOutputPanel } from "./run-output-panel.tsx";
export { OutputItems } from "./output-items.tsx";
export { PendingUserInput } from "./pending-user-input.tsx";
