/** Browsers keep what is drawn, not the ground that it is drawn on. */
export const LARGEST_DRAWING = Number.POSITIVE_INFINITY
