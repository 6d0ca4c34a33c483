/**
 * What makes a folder a board: its section in `package.json`, its `kanban.json` with the values of its
 * parameters, its page, and what that may ask for.
 */
export {
  createKanbanArtifactEntryPath,
  KANBAN_ARTIFACT_DIR,
  KANBAN_ENTRY_FILE,
  readKanbanArtifactConfig,
  readPackageProjectType,
  type KanbanArtifactConfig,
} from "./artifact.ts";
export { isKanbanJsonValue, parseKanbanBridgeCall, type KanbanBridgeCall } from "./bridge-calls.ts";
export {
  createKanbanBridgeError,
  kanbanBridgeFailure,
  type KanbanBridgeResult,
} from "./bridge-errors.ts";
export * from "./bridge-messages.ts";
export { createKanbanBridgeScript } from "./bridge-script.ts";
export { KanbanCallsInOrder } from "./calls-in-order.ts";
export {
  KANBAN_DATA_SOURCE_ID_PATTERN,
  MAX_KANBAN_DATA_SOURCE_KEY_LENGTH,
  MAX_KANBAN_DATA_SOURCE_PREFIXES,
  MAX_KANBAN_DATA_SOURCES,
  resolveKanbanWorkflowKvDataSource,
  type KanbanDataSource,
} from "./data-sources.ts";
export { injectKanbanBridge } from "./inject-bridge.ts";
export {
  KANBAN_MANIFEST_FILE,
  parseKanbanManifest,
  parseKanbanManifestText,
  type KanbanManifest,
  type KanbanParam,
  type KanbanParamOption,
} from "./manifest.ts";
export {
  createKanbanContentSecurityPolicy,
  encodeKanbanAssetUrlPath,
  isSafeKanbanPublicAssetPath,
  readKanbanAssetMimeType,
} from "./page-files.ts";
export {
  areKanbanValuesEqual,
  createDefaultKanbanValues,
  createInjectedKanbanParams,
  sanitizeKanbanValues,
  type KanbanInjectedConfiguration,
  type KanbanValues,
} from "./values.ts";
