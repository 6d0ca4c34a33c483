/** What a run or a conversation gets from the user: by form, by choice, or as typed arguments. */
export { RawArgsTextarea, WorkspaceComposer } from "./composer/index.ts";
export { InputTab, IssueList } from "./entrypoints/index.ts";
export { useEarlySend } from "./params-form/index.ts";
export {
  ParamsInputForm,
  ParamsInputOptions,
  useParamsInput,
  type EnteredParams,
} from "./params-input/index.ts";
export { ToolPermissionPanel } from "./tool-permissions/index.ts";
