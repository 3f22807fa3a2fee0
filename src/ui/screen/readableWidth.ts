/** Lines longer than this are hard to read on a tablet. */
export const READABLE_WIDTH = 720
