/** The first UTF-16 units of a text, without an emoji that would be cut in two: no server takes half of one. */
export const cutText = (text: string, most: number): string => text.slice(0, most).replace(/[\ud800-\udbff]$/, '')
