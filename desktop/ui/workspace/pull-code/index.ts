/** The dialog in which a version from the server takes the place of the local files. */
export { PullCodeDialog } from "./pull-code-dialog.tsx";
export { usePullTargets } from "./pull-targets.ts";
