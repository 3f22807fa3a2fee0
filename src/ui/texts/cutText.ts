/** Its first so many UTF-16 units. An emoji that would be cut in two is left out: no server takes half of one. */
export const cutText = (text: string, most: number): string => text.slice(0, most).replace(/[\ud800-\udbff]$/, '')
