/** Boards: the page that somebody has made of a project's data, and the values that it is shown with. */
export { BoardWorkspace } from "./board-workspace.tsx";
