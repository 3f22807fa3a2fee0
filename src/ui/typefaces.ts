/**
 * Gives one family name, where a browser gets a list.
 */
export const CONDENSED = 'sans-serif-condensed'
