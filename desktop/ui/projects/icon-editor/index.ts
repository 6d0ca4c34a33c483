/** Where the picture of a project is made: an icon on its colours, or a cropped image. */
export { useBlobAddress } from "./blob-address.ts";
export { ProjectIconEditorDialog, type ProjectIconDraft } from "./icon-editor-dialog.tsx";
