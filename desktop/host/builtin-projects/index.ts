/**
 * The projects that come with the application, and are downloaded when the user wants them. Importing this
 * loads the catalog alone; the rest comes when it is first needed.
 */
export type { BuiltinProjectUse } from "./builtin-projects.ts";
export { createBuiltinProjectHandlers } from "./handlers.ts";
export {
  HostBuiltinProjects,
  openBuiltinProjects,
  type BuiltinProjectSettings,
} from "./host-builtin-projects.ts";
export type * from "./types.ts";
