/** Where a user runs a project and follows its runs. */
export { RunView } from "./run-view.tsx";
