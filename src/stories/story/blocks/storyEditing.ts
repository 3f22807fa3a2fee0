import { now } from '@/platform/clock'
import type { StoryBlock, TextBlockType } from './storyBlocks'

// What may be done to the blocks of a story. Each function gives a new list; `insertAfter` and `moveBlock` give the
// very list that they got when nothing changes.

export const MAX_STORY_PHOTOS = 20

/** The longest texts, in UTF-16 units as the inputs count them. */
export const TEXT_LIMITS = { heading: 30, paragraph: 2000, quote: 200, title: 40, lead: 200, caption: 100 } as const

const FIXED = ['cover', 'stats', 'route', 'brand_end']

let blocksMade = 0

export function newBlockId(): string {
  blocksMade += 1
  return `m${now().toString(36)}${blocksMade.toString(36)}`
}

export const isEditableBlock = ({ type }: StoryBlock): boolean => !FIXED.includes(type)

type TextFields = Partial<Record<'title' | 'lead' | 'text' | 'caption', string>>

export const updateBlock = (blocks: StoryBlock[], id: string, patch: TextFields): StoryBlock[] =>
  blocks.map((block) => (block.id === id ? { ...block, ...patch } : block))

export function insertAfter(blocks: StoryBlock[], anchorId: string, added: StoryBlock[]): StoryBlock[] {
  const at = blocks.findIndex(({ id }) => id === anchorId)
  if (at < 0) return blocks
  // The brand's lines stay last.
  const place = blocks[at]?.type === 'brand_end' ? at : at + 1
  return [...blocks.slice(0, place), ...added, ...blocks.slice(place)]
}

/** As `insertAfter`; where the anchor has gone meanwhile, they come last of what the user writes. */
export function insertSafely(blocks: StoryBlock[], anchorId: string, added: StoryBlock[]): StoryBlock[] {
  const inserted = insertAfter(blocks, anchorId, added)
  if (inserted !== blocks) return inserted
  const end = blocks.findIndex(({ type }) => type === 'brand_end')
  return end < 0 ? [...blocks, ...added] : [...blocks.slice(0, end), ...added, ...blocks.slice(end)]
}

export const removeBlock = (blocks: StoryBlock[], id: string): StoryBlock[] =>
  blocks.filter((block) => block.id !== id || !isEditableBlock(block))

/** The two that change places, when they may. */
function swapped(blocks: StoryBlock[], id: string, step: -1 | 1): [StoryBlock, StoryBlock] | null {
  const from = blocks.findIndex((block) => block.id === id)
  const [moved, neighbour] = [blocks[from], blocks[from + step]]
  return moved && neighbour && isEditableBlock(moved) && isEditableBlock(neighbour) ? [moved, neighbour] : null
}

export function moveBlock(blocks: StoryBlock[], id: string, step: -1 | 1): StoryBlock[] {
  const [moved, neighbour] = swapped(blocks, id, step) ?? []
  if (!moved || !neighbour) return blocks
  return blocks.map((block) => (block === moved ? neighbour : block === neighbour ? moved : block))
}

export const canMove = (blocks: StoryBlock[], id: string, step: -1 | 1): boolean => swapped(blocks, id, step) !== null

export const toggleHidden = (blocks: StoryBlock[], id: string): StoryBlock[] =>
  blocks.map((block) =>
    block.id === id && (block.type === 'stats' || block.type === 'route') ? { ...block, hidden: !block.hidden } : block,
  )

export const photoCount = (blocks: readonly StoryBlock[]): number =>
  blocks.filter(({ type }) => type === 'photo').length

const isText = (block: StoryBlock): block is Extract<StoryBlock, { type: TextBlockType }> => 'text' in block

/** A save leaves texts out that were begun and never written. */
export const withoutEmptyTexts = (blocks: readonly StoryBlock[]): StoryBlock[] =>
  blocks.filter((block) => !isText(block) || block.text.trim() !== '')

/** What stands in the way of a save; null when nothing does. */
export function validateBlocks(blocks: readonly StoryBlock[]): string | null {
  const cover = blocks.find((block) => block.type === 'cover')
  if (!cover?.title.trim()) return '标题不能为空'
  if (cover.title.trim().length > TEXT_LIMITS.title) return `标题最多 ${TEXT_LIMITS.title} 个字`
  if (cover.lead.trim().length > TEXT_LIMITS.lead) return `导语最多 ${TEXT_LIMITS.lead} 个字`
  for (const block of blocks) {
    if (isText(block) && block.text.trim().length > TEXT_LIMITS[block.type]) {
      return `有一段文字太长了（最多 ${TEXT_LIMITS[block.type]} 个字）`
    }
    if (block.type === 'photo' && block.caption.trim().length > TEXT_LIMITS.caption) {
      return `图片说明最多 ${TEXT_LIMITS.caption} 个字`
    }
  }
  return photoCount(blocks) > MAX_STORY_PHOTOS ? `一篇最多 ${MAX_STORY_PHOTOS} 张图片` : null
}

/** What the user can change about a block. */
function ownPart(block: StoryBlock): unknown[] {
  if (block.type === 'cover') return [block.type, block.title, block.lead]
  if (block.type === 'photo') return [block.type, block.photoId, block.caption]
  if (isText(block)) return [block.type, block.text]
  return [block.type, 'hidden' in block && block.hidden]
}

/** Whether two lists say the same in the same order; their ids don't count. */
export function blocksEqual(a: readonly StoryBlock[], b: readonly StoryBlock[]): boolean {
  const [own, other] = [a, b].map((blocks) => blocks.filter(({ type }) => type !== 'brand_end')) as [
    StoryBlock[],
    StoryBlock[],
  ]
  // Asked at every key: what wasn't touched is the very same block.
  const isSame = (block: StoryBlock, at: number) =>
    block === other[at] || JSON.stringify(ownPart(block)) === JSON.stringify(ownPart(other[at] as StoryBlock))
  return own.length === other.length && own.every(isSame)
}

const withoutBlankEnds = (block: StoryBlock): StoryBlock =>
  Object.fromEntries(
    Object.entries(block).map(([name, value]) => [name, typeof value === 'string' ? value.trim() : value]),
  ) as StoryBlock

/** Whether the server has what was sent; it may have taken the blanks off the ends of the texts. */
export const isAsSent = (held: readonly StoryBlock[], sent: readonly StoryBlock[]): boolean =>
  blocksEqual(held.map(withoutBlankEnds), sent.map(withoutBlankEnds))

export const storyPlainText = (blocks: readonly StoryBlock[]): string =>
  blocks
    .flatMap((block) => (block.type === 'cover' ? [block.title, block.lead] : isText(block) ? [block.text] : []))
    .map((text) => text.trim())
    .filter((text) => text !== '')
    .join('\n\n')

/** @public */
export const storyCharCount = (blocks: readonly StoryBlock[]): number =>
  storyPlainText(blocks).replace(/\s/g, '').length

const CHARS_A_MINUTE = 300

export const readingMinutes = (blocks: readonly StoryBlock[]): number =>
  Math.max(1, Math.round(storyCharCount(blocks) / CHARS_A_MINUTE))

/** A route line as the points of a polyline in a square box. */
export const routePoints = (line: readonly (readonly [number, number])[], size: number, margin = 6): string => {
  const place = (part: number) => (margin + part * (size - 2 * margin)).toFixed(1)
  return line.map(([x, y]) => `${place(x)},${place(y)}`).join(' ')
}
