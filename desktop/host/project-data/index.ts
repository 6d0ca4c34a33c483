/** What the runs of a project have stored, for the window and for boards. */
export { createProjectDataHandlers } from "./handlers.ts";
export { openLocalProjectData, type LocalProjectData } from "./project-data.ts";
