/** Lets a run of the developer assistant read and change the configurations of its board, and nothing else. */
export { startDeveloperAssistantHostBridge } from "./server.ts";
export type { BoardConfigurations } from "./types.ts";
