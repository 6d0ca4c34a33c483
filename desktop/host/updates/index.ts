/** How the application is replaced by a newer build of itself. */
export type { UpdateController } from "./controller.ts";
export { createUpdateController, type UpdateSettings } from "./create-controller.ts";
export type * from "./types.ts";
