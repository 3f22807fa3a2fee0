/** A Latin letter's width in font sizes; rather too wide, so that no text needs a line more than counted. */
const LATIN_WIDTH = 0.65
const FIRST_WIDE = '\u2e80'

/** Chinese breaks anywhere but before closing marks, a Latin word stays whole. */
const PIECES = /(?:[\u2e80-\uffef]|[^\s\u2e80-\uffef]+\s?)[，。；：！？、）》」』]*/g

const widthOf = (piece: string) => [...piece].reduce((sum, glyph) => sum + (glyph < FIRST_WIDE ? LATIN_WIDTH : 1), 0)

/** How many lines a text takes, by its characters, without measuring it. */
export function countLines(text: string, width: number, fontSize: number): number {
  // Coarse screens draw each sign on whole pixels.
  const room = Math.max(1, width / Math.ceil(fontSize))
  let lines = 0
  for (const paragraph of text.split('\n')) {
    lines += 1
    let used = 0
    for (const [piece] of paragraph.matchAll(PIECES)) {
      used += widthOf(piece)
      if (used <= room) continue
      // What is longer than a line breaks where it has to.
      lines += Math.ceil(widthOf(piece) / room)
      used = widthOf(piece) % room
    }
  }
  return lines
}
