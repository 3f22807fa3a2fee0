/**
 * How wide and high a drawing may be, in pixels of the screen's own unit. Android gives each one a bitmap of its whole
 * size, however little is drawn on it: a map's would take 50 MB.
 */
export const LARGEST_DRAWING = 256
