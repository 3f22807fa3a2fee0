/*
 * Checks the rules for story blocks without server or screen: reading and sending them, moving
 * them, validating, comparing and measuring. The tests share one small story of constant blocks,
 * which works because the editing functions return new lists and leave their input alone. Where a
 * function promises to hand back the same list, `toBe` checks identity, not just equal content.
 */
import { expect, test } from 'vitest'
import { parseStory } from '../storyRecords'
import { parseStoryBlocks, type StoryBlock, serializeStoryBlocks } from './storyBlocks'
import {
  blocksEqual,
  canMove,
  insertAfter,
  insertSafely,
  moveBlock,
  newBlockId,
  readingMinutes,
  removeBlock,
  routePoints,
  storyPlainText,
  toggleHidden,
  validateBlocks,
} from './storyEditing'

const cover: StoryBlock = { id: 'c', type: 'cover', title: '魔鬼城', lead: '', meta: '3 月' }
const route: StoryBlock = { id: 'r', type: 'route', hidden: false, lines: [] }
const end: StoryBlock = { id: 'z', type: 'brand_end', line: '', slogan: '', aiMark: '' }
/**
 * Without `words` the id doubles as the text, so blocks with different ids also say different
 * things.
 */
const text = (id: string, words = id, type: 'paragraph' | 'heading' | 'quote' = 'paragraph'): StoryBlock => ({
  id,
  type,
  text: words,
})
const photo = (id: string, caption = ''): StoryBlock => ({ id, type: 'photo', photoId: `photo ${id}`, caption })
/**
 * Squeezes the order into one string: the shared story reads `cr12z`.
 */
const ids = (blocks: StoryBlock[]) => blocks.map(({ id }) => id).join('')
const story = [cover, route, text('1'), text('2'), end]

test('what the server sends becomes blocks, whatever is wrong with some of them', () => {
  const blocks = parseStoryBlocks([
    null,
    { type: 'paragraph', text: '出发' },
    { type: 'video' },
    { id: 'b2', type: 'quote' },
    { type: 'heading', text: 7 },
    {
      id: 'r',
      type: 'route',
      lines: [
        [
          [0, 0],
          [1, 'x'],
          [1, 1],
        ],
        [[0, 0]],
        'no line',
      ],
    },
  ])
  // Made-up ids count the records before unknown types are dropped. `null` takes no number, but
  // the video takes 1, so the heading gets `b3`.
  expect(blocks).toEqual([
    { id: 'b0', type: 'paragraph', text: '出发' },
    { id: 'b2', type: 'quote', text: '' },
    { id: 'b3', type: 'heading', text: '' },
    {
      id: 'r',
      type: 'route',
      hidden: false,
      lines: [
        [
          [0, 0],
          [1, 1],
        ],
      ],
    },
  ])
  // The made-up id must give way to a `b0` that comes later in the list.
  const crowded = parseStoryBlocks([{ type: 'quote' }, { id: 'b0', type: 'quote' }])
  expect(new Set(crowded.map(({ id }) => id)).size).toBe(2)
  expect(parseStory({ status: 'done' })).toMatchObject({ status: 'queued', version: 1, blocks: [], photos: [] })
})

test('a save sends what the user can change, and leaves the rest to the server', () => {
  expect(serializeStoryBlocks([cover, route, photo('p', '风'), text('1'), end])).toEqual([
    { id: 'c', type: 'cover', title: '魔鬼城', lead: '' },
    { id: 'r', type: 'route', hidden: false },
    { id: 'p', type: 'photo', photo_id: 'photo p', caption: '风' },
    { id: '1', type: 'paragraph', text: '1' },
  ])
})

test('the fixed blocks keep their places', () => {
  expect(ids(insertAfter(story, '1', [text('n')]))).toBe('cr1n2z')
  // After the closing block means before it, so that it stays last.
  expect(ids(insertAfter(story, 'z', [text('n')]))).toBe('cr12nz')
  expect(insertAfter(story, 'gone', [text('n')])).toBe(story)
  expect(ids(insertSafely(story, 'gone', [text('n')]))).toBe('cr12nz')
  expect(ids(moveBlock(story, '1', 1))).toBe('cr21z')
  // The neighbour above is the route, a fixed block, so nothing moves and the same list comes
  // back.
  expect(moveBlock(story, '1', -1)).toBe(story)
  expect([canMove(story, '2', 1), canMove(story, '2', -1), canMove(story, 'c', 1)]).toEqual([false, true, false])
  // Removing the cover does nothing; only the paragraph goes.
  expect(ids(removeBlock(removeBlock(story, 'c'), '1'))).toBe('cr2z')
  // The second toggle aims at a paragraph, which has no flag to flip, and must not disturb the
  // route.
  expect(toggleHidden(toggleHidden(story, 'r'), '1')[1]).toMatchObject({ hidden: true })
})

const titled = (title: string, lead = ''): StoryBlock => ({ ...cover, title, lead }) as StoryBlock

// Lengths are taken after trimming and in UTF-16 units: 40 characters between blanks pass, while
// 39 and an emoji of two units make 41 and fail. The title is checked before the rest, and of two
// faulty blocks the earlier one gives the message.
test.each([
  [[text('1')], '标题不能为空'],
  [[titled(' '), text('1', '字'.repeat(2001))], '标题不能为空'],
  [[titled(` ${'字'.repeat(40)} `)], null],
  [[titled(`${'字'.repeat(39)}🏜`)], '标题最多 40 个字'],
  [[cover, photo('p', '字'.repeat(101)), text('1', '字'.repeat(31), 'heading')], '图片说明最多 100 个字'],
  [[cover, text('1', '字'.repeat(31), 'heading'), photo('p', '字'.repeat(101))], '有一段文字太长了（最多 30 个字）'],
  [[cover, ...Array.from({ length: 21 }, (_, i) => photo(`${i}`))], '一篇最多 20 张图片'],
  [[cover, text('1', '')], null],
] as [StoryBlock[], string | null][])('what stands in the way of a save %#', (blocks, message) => {
  expect(validateBlocks(blocks)).toBe(message)
})

test('lists are compared by what they say', () => {
  // Other ids and another `meta` don't count as a difference, since the user can't change either.
  expect(blocksEqual(story, [{ ...cover, meta: '4 月' }, route, text('7', '1'), text('8', '2')])).toBe(true)
  expect(blocksEqual(story, moveBlock(story, '1', 1))).toBe(false)
  expect(blocksEqual(story, toggleHidden(story, 'r'))).toBe(false)
})

test('figures of the text and of the drawing', () => {
  expect(storyPlainText([titled(' 标题 '), text('1', ''), photo('p', '说明'), text('2', '正文')])).toBe('标题\n\n正文')
  // Each repeat adds one character that counts, as the blanks and the line break are left out. At
  // 300 a minute, 449 rounds to 1 and 450, exactly one and a half, to 2; an empty text still gives
  // 1.
  const minutes = (count: number) => readingMinutes([text('1', '字 　\n'.repeat(count))])
  expect([0, 449, 450].map(minutes)).toEqual([1, 1, 2])
  // With a size of 132 and the default margin of 6, 120 remain for drawing: 0 lands on 6, 0.5 on
  // 66 and 1 on 126.
  expect(
    routePoints(
      [
        [0, 0],
        [1, 0.5],
      ],
      132,
    ),
  ).toBe('6.0,6.0 126.0,66.0')
  // Both ids may be made within the same millisecond; the counter keeps them apart.
  expect(newBlockId()).not.toBe(newBlockId())
})
