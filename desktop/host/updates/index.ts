/** How the application is replaced by a newer build of itself. */
export type { UpdateController } from "./controller.ts";
export type { UpdateSettings } from "./create-controller.ts";
export { DESKTOP_UPDATE_FEED_HOST } from "./feed-host.ts";
export { createUpdateHandlers } from "./handlers.ts";
export { HostUpdates } from "./host-updates.ts";
export type * from "./types.ts";
