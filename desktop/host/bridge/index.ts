export { answerOperation } from "./answer.ts";
export { HOST_EVENT_NAMES } from "./contract.ts";
export type * from "./contract.ts";
export { createPreload, createSystemLanguagesArgument } from "./preload.ts";
export type { RoomHandlers } from "./room-handlers.ts";
export type { ConnectionInfo } from "../configuration/index.ts";
export type { DesktopUpdateState } from "../updates/types.ts";
export type { BuiltinProjectId, BuiltinProjectState } from "../builtin-projects/types.ts";
