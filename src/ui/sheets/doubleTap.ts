/** The second tap of a double tap was meant for what stood there before. */
export const DOUBLE_TAP_MS = 300
