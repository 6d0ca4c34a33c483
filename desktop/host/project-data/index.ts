/** What the runs of a project have stored, for the window and for boards. */
export { openLocalProjectData, type LocalProjectData } from "./project-data.ts";
