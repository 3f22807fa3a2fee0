// The small part of Markdown that tutorials are written in.

export type MaterialBlock =
  | { type: 'heading'; level: number; text: string }
  | { type: 'image'; alt: string; url: string }
  | { type: 'list'; ordered: boolean; items: string[] }
  | { type: 'paragraph'; text: string }

const HEADING = /^(#{1,3})\s+(.+)$/
const IMAGE = /^!\[([^\]]*)\]\((\S+)\)$/
const BULLET = /^[-*•]\s+(.+)$/
/** "2.5 公里" begins with a number, not with an item. */
const NUMBERED = /^\d+(?:\.(?!\d)|[、)])\s*(.+)$/

function blockOf(line: string): MaterialBlock {
  const [, marks, title] = line.match(HEADING) ?? []
  if (marks && title) return { type: 'heading', level: marks.length, text: title.trim() }
  const [, alt = '', url] = line.match(IMAGE) ?? []
  if (url) return { type: 'image', alt, url }
  const [, bullet] = line.match(BULLET) ?? []
  const [, item = bullet] = line.match(NUMBERED) ?? []
  return item
    ? { type: 'list', ordered: bullet === undefined, items: [item.trim()] }
    : { type: 'paragraph', text: line }
}

/** Whether `next` goes on with the block above it, which then has it all. */
function isTakenIn(above: MaterialBlock | undefined, next: MaterialBlock): boolean {
  if (above?.type === 'paragraph' && next.type === 'paragraph') above.text += `\n${next.text}`
  else if (above?.type === 'list' && next.type === 'list' && above.ordered === next.ordered) {
    above.items.push(...next.items)
  } else return false
  return true
}

export function parseMaterialMarkdown(text: string | null): MaterialBlock[] {
  const blocks: MaterialBlock[] = []
  /** The last block, unless an empty line has ended it. */
  let above: MaterialBlock | undefined
  for (const line of (text ?? '').split(/\r\n?|\n/).map((raw) => raw.trim())) {
    const next = line === '' ? undefined : blockOf(line)
    if (next && isTakenIn(above, next)) continue
    if (next) blocks.push(next)
    above = next
  }
  return blocks
}

export interface InlineRun {
  text: string
  bold: boolean
}

export const splitBold = (text: string): InlineRun[] =>
  text
    .split(/(\*\*[^*]+\*\*)/)
    .filter(Boolean)
    .map((part) =>
      /^\*\*[^*]+\*\*$/.test(part) ? { text: part.slice(2, -2), bold: true } : { text: part, bold: false },
    )
