export const GROUND = 1;

/** A stone that was thrown: the height it began at, and every height that it came through. */
export interface Hailstone {
  heights: number[];
}
