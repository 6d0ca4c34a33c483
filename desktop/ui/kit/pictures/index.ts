/** Pictures that somebody looks at. */
export { ImagePreviewDialog, type ImagePreviewDialogProps } from "./image-preview-dialog.tsx";
export { useOwnedAddress, type OwnedAddress } from "./owned-address.ts";
