/** Widths are whole pixels. Where the limits cross, the maximum wins. */
export function clampWidth(width: number, minWidth: number, maxWidth: number): number {
  return Math.min(maxWidth, Math.max(minWidth, Math.round(width)));
}
