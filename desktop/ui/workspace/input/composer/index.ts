/** The card in which input is entered, and the state behind it. */
export { RawArgsTextarea } from "./raw-args-textarea.tsx";
export {
  useWorkspaceComposerState,
  type InputMode,
  type WorkspaceComposerOptions,
} from "./use-workspace-composer-state.ts";
export { WorkspaceComposer } from "./workspace-composer.tsx";
