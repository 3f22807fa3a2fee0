/*
 * Translates between the story blocks of the server and the typed blocks that the app edits. On
 * the way in, loose JSON is read entry by entry: what has no known type is dropped, and missing
 * ids are made up. On the way out, fields that are the server's own are left off, so parsing and
 * serializing are not mirror images.
 */
import { type Fields, listOf, plainText, recordsOf, textOrNull } from '@/server/readers'

// A story is a list of blocks. The server writes the fixed ones; the user writes the others and moves them about.

type RoutePoint = [x: number, y: number]

export type StoryBlock = { id: string } & (
  | { type: 'cover'; title: string; lead: string; meta: string }
  | { type: 'stats'; hidden: boolean; items: { label: string; value: string }[] }
  /** The points lie in a square from 0 to 1, y downward. */
  | { type: 'route'; hidden: boolean; lines: RoutePoint[][] }
  | { type: TextBlockType; text: string }
  | { type: 'photo'; photoId: string; caption: string }
  | { type: 'brand_end'; line: string; slogan: string; aiMark: string }
)

export type TextBlockType = 'heading' | 'paragraph' | 'quote'

/**
 * Spreads over the union, so that each kind of block keeps its own fields. A plain `Omit` on the
 * union would leave just the fields that all kinds share.
 */
type Content<B> = B extends unknown ? Omit<B, 'id'> : never

const isPoint = (value: unknown): value is RoutePoint =>
  Array.isArray(value) && typeof value[0] === 'number' && typeof value[1] === 'number'

function contentOf(raw: Fields): Content<StoryBlock> | null {
  // Nothing but a literal `true` hides a block; a missing flag or the text "true" leaves it
  // visible.
  const hidden = raw.hidden === true
  switch (raw.type) {
    case 'cover':
      return { type: 'cover', title: plainText(raw.title), lead: plainText(raw.lead), meta: plainText(raw.meta) }
    case 'stats': {
      const items = recordsOf(raw.items)
      return {
        type: 'stats',
        hidden,
        items: items.map(({ label, value }) => ({ label: plainText(label), value: plainText(value) })),
      }
    }
    case 'route': {
      // Bad points go first, then lines with fewer than two points left, as those draw nothing. A
      // line of `[0, 0]`, `[1, 'x']`, `[1, 1]` survives with two points.
      const lines = listOf(raw.lines).map((line) => listOf(line).filter(isPoint))
      return { type: 'route', hidden, lines: lines.filter((line) => line.length > 1) }
    }
    case 'heading':
    case 'paragraph':
    case 'quote':
      return { type: raw.type, text: plainText(raw.text) }
    case 'photo':
      return { type: 'photo', photoId: plainText(raw.photo_id), caption: plainText(raw.caption) }
    case 'brand_end':
      return {
        type: 'brand_end',
        line: plainText(raw.line),
        slogan: plainText(raw.slogan),
        aiMark: plainText(raw.ai_mark),
      }
    default:
      return null
  }
}

export function parseStoryBlocks(value: unknown): StoryBlock[] {
  const entries = recordsOf(value)
  // The ids of all entries are gathered before one is made up, since a later entry may own the id
  // that an earlier one would get. With no id at position 0 and `b0` at position 1, the first
  // becomes `b0b`.
  const taken = new Set(entries.map((raw) => textOrNull(raw.id)))
  const idAt = (position: number) => {
    let id = `b${position}`
    while (taken.has(id)) id += 'b'
    taken.add(id)
    return id
  }
  return entries.flatMap((raw, position) => {
    const content = contentOf(raw)
    return content ? [{ id: textOrNull(raw.id) ?? idAt(position), ...content } as StoryBlock] : []
  })
}

/** What a save sends. The rest of the fixed blocks is the server's own. */
export const serializeStoryBlocks = (blocks: readonly StoryBlock[]): Fields[] =>
  blocks.flatMap((block): Fields[] => {
    const { id, type } = block
    switch (type) {
      case 'brand_end':
        return []
      case 'cover':
        return [{ id, type, title: block.title, lead: block.lead }]
      case 'stats':
      // Statistics and route go out as their `hidden` flag alone, without items or lines.
      case 'route':
        return [{ id, type, hidden: block.hidden }]
      case 'photo':
        return [{ id, type, photo_id: block.photoId, caption: block.caption }]
      default:
        return [{ id, type, text: block.text }]
    }
  })
