/*
 * Checks the article parser, the texts and the marks on plain values, then the store against the
 * development server. The store tests share the server, the secrets, the files and the store
 * itself, so these are put back before each test. They run whole loads and look at the state that
 * results, not at the calls made on the way.
 */
import { beforeEach, expect, test } from 'vitest'
import { useAuthStore } from '@/session/authStore'
import { SUHE, signIn } from '../../../test/accounts'
import { devServer } from '../../../test/devServer'
import { deleteFile, listFiles } from '../../../test/platform/files'
import { failing, secrets } from '../../../test/platform/secureStore'
import { parseMaterialMarkdown, splitBold } from './content/articleBlocks'
import { isNewUser, seenStateOf, unseenCount, withSeen } from './seenMarks'
import { parseTutorialList, type TutorialItem } from './tutorial'
import { useTutorialStore } from './tutorialStore'
import { badgeOf, formatDuration, sizeLabel, teaserOf } from './tutorialTexts'

const server = devServer()
const store = () => useTutorialStore.getState()
/**
 * Reads the session when it is called, so it has to come after signIn.
 */
const user = () => ({
  accessToken: useAuthStore.getState().session?.accessToken ?? null,
  userId: useAuthStore.getState().session?.user.id ?? null,
})

beforeEach(async () => {
  server.state.reset()
  server.moods.calm()
  secrets.clear()
  // A list copy left by the test before would be loaded as the kept list.
  for (const name of await listFiles('')) await deleteFile(name)
  // With true the state is replaced, not merged; the initial state has the actions in it, so they
  // remain.
  useTutorialStore.setState(useTutorialStore.getInitialState(), true)
})

// Four marks are more than a heading may have and #五 lacks the space, so both lines join in one
// paragraph. A change from bullets to numbers starts a new list. In the fourth row \r\r makes an
// empty line, which parts 二 from 三. In the last row the text after the bracket keeps the line from
// being an image.
test.each([
  ['# 一\n#### 四\n#五', ['heading 一', 'paragraph #### 四\n#五']],
  ['- 一\n* 二\n3、三\n7) 四', ['list 一|二', 'ordered 三|四']],
  ['1.打开\n2.5 公里以内', ['ordered 打开', 'paragraph 2.5 公里以内']],
  ['一\r\n二\r\r三\n- 四', ['paragraph 一\n二', 'paragraph 三', 'list 四']],
  ['![](a.png)\n![x](b) c', ['image a.png', 'paragraph ![x](b) c']],
])('an article: %j', (text, expected) => {
  const blocks = parseMaterialMarkdown(text).map((block) => {
    if (block.type === 'list') return `${block.ordered ? 'ordered' : 'list'} ${block.items.join('|')}`
    return `${block.type} ${block.type === 'image' ? block.url : block.text}`
  })
  expect(blocks).toEqual(expected)
})

// Bold needs at least one character between its marks, so the four stars in a row stay as text.
test('bold words', () => {
  expect(splitBold('先**下载**，****再走')).toEqual([
    { text: '先', bold: false },
    { text: '下载', bold: true },
    { text: '，****再走', bold: false },
  ])
})

const item = (changes: Partial<TutorialItem>) =>
  ({
    id: 'a',
    kind: 'video',
    durationS: null,
    imageCount: 6,
    readingMinutes: null,
    revision: 1,
    ...changes,
  }) as TutorialItem

// The third column leaves out the question that opens each teaser; the expectation puts it in
// front. The audio of 20 seconds shows the difference between the two texts: exact in the badge,
// at least one minute in the teaser.
test.each([
  [item({ durationS: 185 }), '3:05', '看 3 分钟视频'],
  [item({ kind: 'audio', durationS: 20 }), '音频 · 0:20', '听 1 分钟音频'],
  [item({ kind: 'images' }), '图片 · 6 张', '看几张图就明白'],
  [item({ kind: 'article' }), '图文 · 1 分钟', '1 分钟读完'],
])('what a tutorial says of itself', (tutorial, badge, teaser) => {
  expect([badgeOf(tutorial), teaserOf(tutorial)]).toEqual([badge, `不知道怎么开始？${teaser}`])
})

test('lengths, sizes, ages and marks', () => {
  expect([3725, 0, -1, null].map(formatDuration)).toEqual(['1:02:05', '0:00', '', ''])
  expect([100, 1048575, 1048576, 0].map(sizeLabel)).toEqual(['约 1 KB', '约 1024 KB', '约 1 MB', ''])
  const born = Date.UTC(2026, 0, 1)
  // 604,800,000 ms are exactly seven days and still count as new, one more does not, and -1 is an
  // account created in the future.
  expect([0, 604_800_000, 604_800_001, -1].map((age) => isNewUser('2026-01-01T00:00:00Z', born + age))).toEqual([
    true,
    true,
    false,
    false,
  ])
  const changed = item({ revision: 2 })
  expect([changed, item({ id: 'b' }), item({})].map((one) => seenStateOf(one, ['a@1']))).toEqual([
    'updated',
    'new',
    'seen',
  ])
  expect(withSeen(['b@1', 'a@1'], changed)).toEqual(['a@2', 'b@1'])
  expect(unseenCount([changed], null)).toBe(0)
})

// The group 空 holds nothing but an unknown kind, so it is empty after parsing and goes; the other
// has no name and gets the default one.
test('what the server sends by mistake is left out', () => {
  const list = parseTutorialList({
    groups: [{ items: [{ id: 'a', kind: 'article' }] }, { name: '空', items: [{ id: 'b', kind: 'pdf' }] }],
    items: [{ kind: 'video' }, null, { id: 'a', kind: 'article' }],
  })
  expect(list.groups.map(({ name, items }) => [name, items.length])).toEqual([['其他', 1]])
  expect(list.items).toMatchObject([{ id: 'a', revision: 1 }])
})

test('without network the list of the last time is there, and what was seen before the sign-in counts', async () => {
  await store().load({ accessToken: null, userId: null })
  const [first] = store().list?.items ?? []
  if (!first) throw new Error('no tutorials')
  store().markSeen(first)

  // Like a new start of the app: the memory is empty, but the secrets and the stored list are
  // still there.
  useTutorialStore.setState(useTutorialStore.getInitialState(), true)
  server.moods.unreachable({ path: '/materials' })
  await signIn(SUHE)
  await store().load(user())
  // readKept sets the stored list before the request, and the failure then changes status and
  // error alone, so the list stays.
  expect(store()).toMatchObject({ offline: true, status: 'error', error: '网络不通，联网后再试。' })
  expect(store().list?.groups.length).toBeGreaterThan(1)
  // The mark was stored for the device, and marksOf merged it into the user's.
  expect(seenStateOf(first, store().seen ?? [])).toBe('seen')
})

test('a change of user in the middle of a load ends with the new user’s marks', async () => {
  secrets.set('ranvik-tutorials-seen-user-suhe', '["x@1"]')
  await signIn(SUHE)
  // The guest's request stays open until letGo, and by then the user's load has finished.
  const answer = server.moods.hold({ path: '/materials' })
  const before = store().load({ accessToken: null, userId: null })
  await answer.arrived
  await store().load(user())
  answer.letGo()
  // The late answer is no longer the current one, so it must not touch the state.
  await before
  expect(store()).toMatchObject({ owner: 'user-suhe', seen: ['x@1'], status: 'ready' })
})

test('marks that can not be read for a moment are not written over', async () => {
  secrets.set('ranvik-tutorials-seen-device', '["x@1"]')
  // Written out because the auth store is not reset between tests and may still hold a session.
  const reader = { accessToken: null, userId: null }
  // Must be set back below, as beforeEach does not do it.
  failing.read = true
  await store().load(reader)
  failing.read = false
  const [first] = store().list?.items ?? []
  if (!first) throw new Error('no tutorials')
  // The list has arrived but seen is still null, so markSeen returns before it stores anything and
  // x@1 survives.
  store().markSeen(first)
  // The status is ready, yet isHeld also wants the marks, so this load runs again and reads them.
  await store().load(reader)
  expect(store().seen).toEqual(['x@1'])
})
