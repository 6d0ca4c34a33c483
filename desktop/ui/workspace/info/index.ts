/** What the open project says of itself, to be changed, and what its README says, to be read. */
export { ProjectInfoWorkspace } from "./project-info-workspace.tsx";
