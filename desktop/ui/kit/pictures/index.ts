/** Pictures that somebody looks at. */
export { ImagePreviewDialog } from "./image-preview-dialog.tsx";
export { useOwnedAddress } from "./owned-address.ts";
