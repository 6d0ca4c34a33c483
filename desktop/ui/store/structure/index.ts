/** What the open project consists of, and what its tools may do. */
export { resolveParams } from "./resolve-params.ts";
export {
  cancelScheduledLocalStructurePreview,
  scheduleLocalStructurePreview,
} from "./scheduled-preview.ts";
export { isStructureSource, loadStructure, previewStructure } from "./structure.ts";
export {
  followDisabledTools,
  setToolPermissionPolicy,
  storeToolPermissionPolicies,
  type ToolPermissionScope,
} from "./tool-permissions.ts";
