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

export function parseMaterialMarkdown(text: string | null): MaterialBlock[] {
  const blocks: MaterialBlock[] = []
  /** The last block, while lines may still join it. */
  let open: MaterialBlock | null = null
  const add = (block: MaterialBlock, isOpen: boolean) => {
    blocks.push(block)
    open = isOpen ? block : null
  }

  for (const raw of (text ?? '').replace(/\r\n?/g, '\n').split('\n')) {
    const line = raw.trim()
    const [, marks, title] = line.match(HEADING) ?? []
    const [, alt, url] = line.match(IMAGE) ?? []
    const [, bullet] = line.match(BULLET) ?? []
    const [, numbered] = line.match(NUMBERED) ?? []
    const item = bullet ?? numbered
    const last = open as MaterialBlock | null
    if (line === '') open = null
    else if (marks && title) add({ type: 'heading', level: marks.length, text: title.trim() }, false)
    else if (url) add({ type: 'image', alt: alt ?? '', url }, false)
    else if (item) {
      const ordered = bullet === undefined
      if (last?.type === 'list' && last.ordered === ordered) last.items.push(item.trim())
      else add({ type: 'list', ordered, items: [item.trim()] }, true)
    } else if (last?.type === 'paragraph') last.text += `\n${line}`
    else add({ type: 'paragraph', text: line }, true)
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
