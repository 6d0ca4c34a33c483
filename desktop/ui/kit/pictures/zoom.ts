/** How close a picture can be seen. At 1 it is shown whole. */
export const MIN_SCALE = 0.5;
export const MAX_SCALE = 4;
export const SCALE_STEP = 0.25;

export interface ZoomHandle {
  zoomIn(): void;
  zoomOut(): void;
  reset(): void;
}

/** A step is felt as the same at every scale, so it multiplies. */
export function stepScale(scale: number, direction: 1 | -1): number {
  return Math.min(MAX_SCALE, Math.max(MIN_SCALE, scale * (1 + SCALE_STEP) ** direction));
}
