/** What a project says of itself: its names, what it promises, and how it looks. */
export { ProjectInfoEditor } from "./project-info-editor.tsx";
export { forgetInfoDraft } from "./use-info-draft.ts";
