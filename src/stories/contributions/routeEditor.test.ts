/*
 * Runs the route editor and the list of contributions against a development server whose answers
 * can be held back, lost or refused. A test changes a draft through the editor, submits it, and
 * then compares three places: the editor's state, the draft stored on the phone and what the
 * server holds. Several editors at once stand for a page opened again or for a second device.
 * Server, files, secrets, dialogs and the list's store are shared by the tests, so they are reset
 * before each one, and the editors are discarded after it.
 */
import { writeFile } from 'node:fs/promises'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { lostByReload } from '@/platform/withoutReload'
import { useAuthStore } from '@/session/authStore'
import { signedInUserId } from '@/session/signedInUser'
import { useDialogStore } from '@/ui/dialogs/dialogs'
import { LINYUAN, SUHE, signIn } from '../../../test/accounts'
import { devServer } from '../../../test/devServer'
import { at, deleteFile, listFiles } from '../../../test/platform/files'
import { secrets } from '../../../test/platform/secureStore'
import { hasContributeNews, useContributeStore } from './contributeStore'
import { readDraft } from './draftFile'
import type { RouteDraft } from './routeDraft'
import { createRouteEditor, routeEditorOf } from './routeEditor'

/**
 * Hoisted because vi.mock is moved above the imports and its factory needs this object. The photos
 * are read at each call, so a test can set them later.
 */
const picked = vi.hoisted(() => ({ photos: [] as { place: string; width: number; height: number }[] }))
vi.mock('@/platform/pictures/photoPicker', () => ({ pickPhotos: async () => picked.photos }))
// Hands back the same place, so the file that a test wrote is the one that goes on to the upload.
vi.mock('@/platform/pictures/jpeg', () => ({ encodeJpeg: async (place: string) => ({ place, width: 4, height: 3 }) }))
const JPEG = Buffer.from('ffd8ffc0000b080003000401', 'hex')

const { state, moods } = devServer()
/**
 * Read anew at each call: after another sign-in it names the new user, while a value that was kept
 * still names the one before.
 */
const user = () => ({ userId: signedInUserId() ?? '', accessToken: useAuthStore.getState().session?.accessToken ?? '' })

/**
 * Enough for a new draft to be sent. Tests that change it further leave the name alone, since
 * offered() finds the contribution by it.
 */
const WHOLE: Partial<RouteDraft> = {
  source: 'journey',
  line: [
    [93, 40],
    [93.1, 40],
  ],
  distanceM: 8518,
  intendedUse: 'explore',
  name: '雅丹日落',
  transport: 'drive',
  tagline: '追着影子走',
  highlights: ['终点正对落日'],
  authorName: '山路老张',
  agreed: true,
}

const editors: ReturnType<typeof createRouteEditor>[] = []
/**
 * Makes a new editor each time, even for the same submission, so two calls behave like two
 * devices. It is put on the list before it opens, so that it is discarded even if opening fails.
 */
async function openEditor(submissionId: string | null = null) {
  const editor = createRouteEditor(user(), submissionId)
  editors.push(editor)
  await editor.getState().open()
  return editor
}
/** The server takes the contribution, and is out of reach before the phone has heard of it. */
async function submitUnheard(editor: Awaited<ReturnType<typeof openEditor>>) {
  moods.loseAnswer({ method: 'POST', times: 1 })
  const { arrived, letGo } = moods.hold({ method: 'POST' })
  const submitted = editor.getState().submit()
  await arrived
  // Only now, with the request already at the server, may the connection go. Earlier, the
  // contribution wouldn't arrive; later, the editor could still find out that it had.
  const isDown = moods.unreachable()
  letGo()
  await submitted
  expect(editor.getState().end).toBeNull()
  // Ends the outage, so that the test can submit again.
  isDown()
}
/** How it ended; null when it goes on. */
async function submit(editor: Awaited<ReturnType<typeof openEditor>>) {
  await editor.getState().submit()
  return editor.getState().end
}
/**
 * Of any status, so a rejected contribution is still listed beside the one that follows it.
 */
const offered = () => state.contributions.list(user().userId).filter(({ route }) => route.name === WHOLE.name)

beforeEach(async () => {
  state.reset()
  moods.calm()
  secrets.clear()
  useDialogStore.setState({ queue: [] })
  // The second argument replaces the whole state; merging would leave keys that a test had added.
  useContributeStore.setState(useContributeStore.getInitialState(), true)
  for (const name of await listFiles('')) await deleteFile(name)
  await signIn(SUHE)
})
afterEach(async () => {
  // splice(0) empties the list while handing out its editors, so the next test doesn't discard
  // them again.
  for (const editor of editors.splice(0)) await editor.getState().discard()
})

test('half done today, finished tomorrow; opening the page alone changes nothing', async () => {
  const today = await openEditor()
  today.getState().change({ name: '雅丹日落', region: '敦煌' })
  await today.getState().keep()
  const tomorrow = await openEditor()
  await tomorrow.getState().keep()
  expect(tomorrow.getState().draft).toMatchObject({ name: '雅丹日落', region: '敦煌', highlights: [''] })
  // What remains is the region, which isn't content by itself, so keeping the draft removes the
  // stored one.
  tomorrow.getState().change({ name: '' })
  await tomorrow.getState().keep()
  expect(await readDraft(user().userId)).toBeNull()
})

test('a lost answer makes no second contribution, and what was written since arrives', async () => {
  const editor = await openEditor()
  editor.getState().change(WHOLE)
  await submitUnheard(editor)
  await editor.getState().keep()

  // A new editor knows of the first try only through the stored draft.
  const again = await openEditor()
  again.getState().change({ notice: '大风天不要去' })
  expect(await submit(again)).toBe('sent')
  // A single entry, with the later notice: the contribution that had arrived was changed, and none
  // was added.
  expect(offered().map(({ route }) => route.notice)).toEqual(['大风天不要去'])
  expect(await readDraft(user().userId)).toBeNull()
})

test('what was sent without an answer and withdrawn since is offered anew, not taken for done', async () => {
  const editor = await openEditor()
  editor.getState().change(WHOLE)
  await submitUnheard(editor)
  // Once decided, it can't take the new text any more, so the editor has to send a new
  // contribution.
  state.contributions.decide(offered()[0]?.id ?? '', 'rejected')
  editor.getState().change({ notice: '重新写过' })
  expect(await submit(editor)).toBe('sent')
  // Looks for the new one among all, because the rejected one is still listed under the same name.
  expect(offered().map(({ status, route }) => [status, route.notice])).toContainEqual(['pending', '重新写过'])
})

test('what arrives after the page was left is in the draft that is opened again', async () => {
  const names = ['0.jpg', '1.jpg', '2.jpg', '3.jpg']
  for (const name of names) await writeFile(at(name), JPEG)
  picked.photos = names.map((place) => ({ place, width: 4, height: 3 }))
  // This test goes through routeEditorOf, as the upload that began in the page that was left has
  // to reach the one opened next.
  const left = routeEditorOf(user(), null)
  await left.getState().open()
  left.getState().change({ name: '雅丹日落' })
  const second = moods.hold({ method: 'POST', path: '/route-submission-photos' })
  const adding = left.getState().addPhotos()
  await second.arrived
  // Saving doesn't wait for the upload, which is still held; the reload warning names it
  // meanwhile.
  expect(await left.getState().saveDraft()).toBe(true)
  expect(lostByReload()).toContain('正在上传的路线照片')

  const next = routeEditorOf(user(), null)
  await next.getState().open()
  second.letGo()
  await adding
  expect(next.getState().draft?.photos).toHaveLength(4)
  await next.getState().keep()
  expect((await readDraft(user().userId))?.photos).toHaveLength(4)
  // This editor isn't on the list that afterEach clears, so the test discards it itself.
  await next.getState().discard()
  expect(routeEditorOf(user(), null).getState().draft).toBeNull()
})

test('a login page in place of the answer keeps the draft', async () => {
  const editor = await openEditor()
  editor.getState().change(WHOLE)
  moods.add({ kind: 'login-page', method: 'POST' })
  expect(await submit(editor)).toBeNull()
  expect((await readDraft(user().userId))?.name).toBe(WHOLE.name)
})

test('sent back with remarks, changed, sent again; the stored draft of another route is left alone', async () => {
  const first = await openEditor()
  first.getState().change(WHOLE)
  await first.getState().submit()
  const [sent] = offered()
  state.contributions.decide(sent?.id ?? '', 'needs_info')
  const other = await openEditor()
  other.getState().change({ name: '下一条' })
  await other.getState().keep()

  const editor = await openEditor(sent?.id)
  // A route that comes from the server has no consent yet, so it must be given again before
  // sending.
  editor.getState().change({ tagline: '补充过了', agreed: true })
  expect(await submit(editor)).toBe('sent')
  expect(offered()).toMatchObject([{ status: 'pending', route: { tagline: '补充过了' } }])
  // Sending a route under review must not clear the stored draft, which belongs to a new
  // contribution.
  expect((await readDraft(user().userId))?.name).toBe('下一条')

  state.contributions.decide(sent?.id ?? '', 'rejected')
  await expect(
    createRouteEditor(user(), sent?.id ?? '')
      .getState()
      .open(),
  ).rejects.toThrow('已经审完')
})

const photo = (key: string) => ({ key, thumbKey: key, width: 4, height: 3 })
/** A route of two photos that the reviewer has sent back, open on the phone and on the tablet. */
async function openTwice() {
  const first = await openEditor()
  first.getState().change({ ...WHOLE, photos: [photo('1'), photo('2')], photosOwned: true })
  await first.getState().submit()
  const id = offered()[0]?.id ?? ''
  state.contributions.decide(id, 'needs_info')
  // Both read the route before either changes it, so they start from the same state and each has
  // to merge what the other sent.
  const devices = [await openEditor(id), await openEditor(id)] as const
  for (const device of devices) device.getState().change({ agreed: true })
  return devices
}
const held = () => offered()[0]?.route
const keys = () => held()?.photos.map(({ key }) => key)
const question = () => useDialogStore.getState().queue[0]
/**
 * The button is looked up in the queue as it was before closing. It is pressed after that, so a
 * dialog that it brings up isn't closed in its place.
 */
const answer = (text: string) => {
  const { queue, close } = useDialogStore.getState()
  close()
  queue[0]?.buttons?.find((button) => button.text === text)?.onPress?.()
}

test('what the tablet has changed of a route under review stays when the phone sends something else', async () => {
  const [phone, tablet] = await openTwice()
  tablet.getState().change({ description: '停车在南门外。', photos: [photo('2'), photo('3')] })
  expect(await submit(tablet)).toBe('sent')
  phone.getState().change({ tagline: '再晚点更好', photos: [photo('1'), photo('2'), photo('4')] })
  expect(await submit(phone)).toBe('sent')
  expect(held()).toMatchObject({ description: '停车在南门外。', tagline: '再晚点更好' })
  // The server has 2 and 3 by now. The phone added 4 to its 1 and 2 and removed none, so 4 is
  // appended. Photo 1 doesn't return just because the phone still shows it.
  expect(keys()).toEqual(['2', '3', '4'])
})

// The columns are the button, the notice that the server holds afterwards, and how the phone's
// editing ended.
test.each([
  ['留下我现在写的', '这里写的', 'sent'],
  ['改用另一台设备的', '那边写的', 'sent'],
  ['继续编辑', '那边写的', null],
])('of a text that both have changed the user keeps one: %s', async (choice, text, end) => {
  const [phone, tablet] = await openTwice()
  tablet.getState().change({ notice: '那边写的', photos: [photo('2'), photo('3')] })
  await tablet.getState().submit()
  phone.getState().change({ notice: '这里写的', tagline: '再晚点更好' })
  // Null because the question is open: nothing is sent until it is answered.
  expect(await submit(phone)).toBeNull()
  expect(question()).toMatchObject({ title: '这条投稿在别处也改过', message: expect.stringContaining('「注意事项」') })
  answer(choice)
  // Pressing the button starts the sending but returns no promise to wait for here.
  await vi.waitFor(() => expect(phone.getState()).toMatchObject({ busy: null, end }))
  // The tagline was changed on the phone alone, so it isn't disputed and goes out with either
  // decision. Whoever goes on editing sends nothing.
  expect(held()).toMatchObject({ notice: text, tagline: end ? '再晚点更好' : WHOLE.tagline })
  expect(phone.getState().draft?.tagline).toBe('再晚点更好')
  expect(keys()).toEqual(['2', '3'])
  if (end) return
  // Whoever only goes on hasn't decided.
  expect(await submit(phone)).toBeNull()
  // The state before stays as it was for the disputed notice, so the tablet's text is still news
  // and the question comes back.
  expect(question()).toBeDefined()
})

test('a route under review whose answer was lost asks nothing, and ends as it was written last', async () => {
  const [phone] = await openTwice()
  phone.getState().change({ notice: '大风天不要去', photos: [photo('1'), photo('2'), photo('3')] })
  const calm = moods.loseAnswer({ method: 'PUT' })
  expect(await submit(phone)).toBeNull()
  expect(held()?.notice).toBe('大风天不要去')
  // Back to how it all began, yet it still counts as changed. Otherwise the server's notice, which
  // came from the lost try, would be taken over as news.
  phone.getState().change({ notice: '', photos: [photo('1'), photo('2')] })
  calm()
  // If the server's state can't be read, nothing may be sent: the notice there stays as it was.
  const isDown = moods.refuse(503, { method: 'GET' })
  expect(await submit(phone)).toBeNull()
  expect([held()?.notice, phone.getState().draft?.notice]).toEqual(['大风天不要去', ''])
  isDown()
  expect(await submit(phone)).toBe('sent')
  // The server's notice equals an earlier try, so there is no dispute. Photo 3 is known from that
  // try and missing here, so it counts as removed: 1, 2, 3 becomes 1, 2.
  expect([question(), held()?.notice, keys()]).toEqual([undefined, '', ['1', '2']])
})

test('a draft that lacks something leads to the step', async () => {
  const editor = await openEditor()
  editor.getState().change({ ...WHOLE, tagline: '' })
  editor.getState().goTo(4)
  // Going on from the last step looks at the earlier ones too, and leads back to step 2, where the
  // tagline is missing.
  await editor.getState().next()
  expect(editor.getState()).toMatchObject({ end: null, step: 2, error: '写一句话卖点。' })
})

test('a line that was asked for earlier is not wanted any more', async () => {
  const editor = await openEditor()
  // Asked again when the line arrives, it gives the draft as it is by then, here with the new
  // name. Another source makes it null.
  const target = editor.getState().awaitLine()
  editor.getState().change({ name: '改个名字' })
  expect(target()?.name).toBe('改个名字')
  editor.getState().change({ source: 'places', line: [] })
  expect(target()).toBeNull()
})

test('the list: one request for two askers, news until they are seen, nothing of the user before', async () => {
  await signIn(LINYUAN)
  const asked = () => state.requestsTo('/route-submissions').length
  const { load, markAllSeen } = useContributeStore.getState()
  const own = { ...user(), force: true }
  // The second asker joins the request under way, and the load after it makes do with the list
  // that is there.
  await Promise.all([load(own), load(user())])
  await load(user())
  expect([asked(), hasContributeNews(useContributeStore.getState())]).toEqual([1, true])
  markAllSeen()
  expect(hasContributeNews(useContributeStore.getState())).toBe(false)

  const answer = moods.hold({ path: '/route-submissions' })
  // These are still the first user's id and token, taken before the other one signs in. The answer
  // comes last and must not replace the new user's list.
  const late = load(own)
  await answer.arrived
  await signIn(SUHE)
  await load(user())
  answer.letGo()
  await late
  expect(useContributeStore.getState()).toMatchObject({ userId: user().userId, list: { items: [] } })
  await vi.waitFor(() => expect(useContributeStore.getState().status).toBe('ready'))
})
