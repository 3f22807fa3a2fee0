/** 12,345 */
export const formatCount = (count: number): string =>
  String(Math.max(0, Math.round(count))).replace(/\B(?=(\d{3})+$)/g, ',')

/** The length of a text as people count it. */
export const characterCount = (text: string): number => [...text].length
