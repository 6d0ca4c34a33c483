/** How close a picture can be seen. At 1 it is shown whole. */
export const MIN_SCALE = 0.5;
const MAX_SCALE = 4;
export const SCALE_STEP = 0.25;

export interface ZoomHandle {
  zoomIn(): void;
  zoomOut(): void;
  reset(): void;
}

/** Where the picture is and how close it can come. */
export interface Zoom {
  scale: number;
  maxScale: number;
}

export const WHOLE: Zoom = { scale: 1, maxScale: MAX_SCALE };

/** The text on a tall screenshot can only be read at its own size, which may be many times what fits. */
export function readMaxScale(picture: HTMLImageElement): number {
  const { naturalWidth, naturalHeight, offsetWidth, offsetHeight } = picture;
  const ownSize = (naturalWidth + naturalHeight) / (offsetWidth + offsetHeight || 1);
  // The pane keeps two digits of a scale, and would never come to the others.
  return Math.max(MAX_SCALE, Math.floor(ownSize * 100) / 100);
}

/** A step is felt as the same at every scale, so it multiplies. */
export function stepScale({ scale, maxScale }: Zoom, direction: 1 | -1): number {
  return Math.min(maxScale, Math.max(MIN_SCALE, scale * (1 + SCALE_STEP) ** direction));
}
