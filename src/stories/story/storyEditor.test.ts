/*
 * Runs the story editor against a development server held in the test, whose answers can be lost,
 * delayed or refused on demand. Each test starts with empty storage, a signed-in user and one
 * fresh story, edits one paragraph or adds photos, and then compares three places: the editor's
 * state, what the server stored, and what a newly made editor finds on the phone. The common
 * thread is that no written text may vanish and no change of another device may be overwritten
 * unasked. Tests share the server, the files and the dialog queue, so the setup clears them before
 * each one.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { hasUnsaved } from '@/platform/storage/unsaved'
import { useAuthStore } from '@/session/authStore'
import { signedInUserId } from '@/session/signedInUser'
import { useDialogStore } from '@/ui/dialogs/dialogs'
import { LINYUAN, signIn } from '../../../test/accounts'
import { devServer } from '../../../test/devServer'
import { deleteFile, listFiles, writeText } from '../../../test/platform/files'
import { STORY_ORDER } from '../../../test/storyOrder'
import { storyPlainText, updateBlock } from './blocks/storyEditing'
import { storiesWithKeptEdits } from './keptEdit'
import { createStory, deleteStory, fetchStories, saveStory, uploadStoryPhoto } from './storyApi'
import { createStoryEditor, hasChanges, storyEditorOf } from './storyEditor'

/**
 * Vitest lifts `vi.mock` above the imports, so what its factory uses has to be hoisted too. Tests
 * replace `photos` to decide what the picker returns.
 */
const picked = vi.hoisted(() => ({ photos: [] as { place: string; width: number; height: number }[] }))
vi.mock('@/platform/pictures/photoPicker', () => ({ pickPhotos: async () => picked.photos }))
vi.mock('@/platform/pictures/jpeg', () => ({ encodeJpeg: async (place: string) => ({ place, width: 4, height: 3 }) }))

const { state, moods } = devServer()
const user = () => ({ userId: signedInUserId() ?? '', accessToken: useAuthStore.getState().session?.accessToken ?? '' })

/**
 * Makes a new editor each time instead of asking for the shared one. A second call in a test
 * therefore stands for a restarted app, which knows only the server and the files.
 */
async function openEditor() {
  const [story] = state.stories.list()
  const editor = createStoryEditor(user(), story?.id ?? '')
  open.push(editor)
  await editor.getState().load()
  return editor
}
const open: ReturnType<typeof createStoryEditor>[] = []
// Gives up what each editor still holds, so that neither edits nor running uploads reach into the
// next test.
afterEach(() => {
  for (const editor of open.splice(0)) editor.getState().drop()
})

type Editor = Awaited<ReturnType<typeof openEditor>>

const PARAGRAPH = 's4'
/**
 * Starts the edit if need be and replaces the text of one paragraph. Nothing is sent or kept until
 * the test asks for it.
 */
const write = (editor: Editor, text: string) => {
  editor.getState().begin()
  editor.getState().change(updateBlock(editor.getState().edit?.blocks ?? [], PARAGRAPH, { text }))
}
/**
 * Reads the server's own state, past the editor and the network, so lost answers don't affect it.
 */
const stored = () => state.stories.list()[0]?.blocks.find(({ id }) => id === PARAGRAPH)?.text
/**
 * Changes the story directly on the server, at its current version. An editor that loaded before
 * then holds an outdated version, which is what leads to a conflict. The closing block is left
 * out, as a real save does.
 */
const otherDevice = (text: string) => {
  const [story] = state.stories.list()
  if (!story) throw new Error('no story')
  const blocks = story.blocks.map((block) => (block.id === PARAGRAPH ? { ...block, text } : block))
  state.stories.edit(
    story,
    story.version,
    blocks.filter(({ type }) => type !== 'brand_end'),
  )
}
/**
 * Presses a button of the first waiting dialog by its label. The dialog is closed first; if there
 * is none, or no such button, nothing more happens.
 */
const answer = (name: string) => {
  const [dialog] = useDialogStore.getState().queue
  useDialogStore.getState().close()
  dialog?.buttons?.find(({ text }) => text === name)?.onPress?.()
}

beforeEach(async () => {
  state.reset()
  moods.calm()
  useDialogStore.setState({ queue: [] })
  // Kept edits live in files, so one left by an earlier test would otherwise be picked up by the
  // next editor.
  for (const name of await listFiles('')) await deleteFile(name)
  await signIn(LINYUAN)
  state.stories.writingMs = 0
  state.results.release('stage-yadan-1', 'final')
  await createStory(user().accessToken, STORY_ORDER)
})

// The setup has already sent this order once, with the same request id.
test('the same request twice makes one story', async () => {
  await createStory(user().accessToken, STORY_ORDER)
  expect(await fetchStories(user().accessToken, 'event-yadan')).toHaveLength(1)
})

test('a save whose answer was lost counts, and one that did not arrive keeps the text', async () => {
  const editor = await openEditor()
  write(editor, '第一稿')
  // The save reaches the server and only its answer is lost. A look at the story afterwards is not
  // disturbed, and that is how the editor can tell that it worked.
  moods.add({ kind: 'lose-answer', method: 'PATCH', times: 1 })
  await editor.getState().save()
  expect(editor.getState()).toMatchObject({ edit: null, notice: { text: '已保存。' } })

  write(editor, '第二稿')
  // This time nothing is stored, so the first draft stays on the server and the second stays in
  // the editor.
  moods.refuse(503, { method: 'PATCH' })
  await editor.getState().save()
  expect(editor.getState().notice?.tone).toBe('warn')
  expect([hasChanges(editor.getState()), stored()]).toEqual([true, '第一稿'])
})

test('a login page in place of the answer is no save', async () => {
  const editor = await openEditor()
  write(editor, '第一稿')
  moods.add({ kind: 'login-page' })
  await editor.getState().save()
  // An answer without a story counts as a failure: the changes stay open, and the story on screen
  // is not replaced by an empty one.
  expect(hasChanges(editor.getState())).toBe(true)
  expect(editor.getState().story?.blocks.length).toBeGreaterThan(3)
})

test('what is typed during a save stays, and is saved next', async () => {
  const editor = await openEditor()
  write(editor, '第一稿')
  // Not awaited, so that the next text is written while the save is under way.
  const saving = editor.getState().save()
  write(editor, '第一稿，再加一句')
  await saving
  // The server has just what was sent. The added sentence is still a change and needs a save of
  // its own.
  expect([hasChanges(editor.getState()), stored()]).toEqual([true, '第一稿'])
  await editor.getState().save()
  expect([editor.getState().edit, stored()]).toEqual([null, '第一稿，再加一句'])
})

test('an own save that was never confirmed is no stranger', async () => {
  const editor = await openEditor()
  // The server keeps it without the blank.
  write(editor, '第一稿 ')
  // Both the answer and the look afterwards are lost.
  moods.add({ kind: 'lose-answer', times: 2 })
  await editor.getState().save()
  // The save did arrive, though the editor could not learn of it. The server's version is now
  // ahead of the one that was edited, which looks like a change from elsewhere unless the editor
  // remembers what it sent.
  expect(stored()).toBe('第一稿')
  write(editor, '第二稿')
  await editor.getState().save()
  // No question was asked: the unknown version was recognised as the editor's own, despite the
  // missing blank.
  expect([useDialogStore.getState().queue.length, stored()]).toEqual([0, '第二稿'])
})

// Each row names a button and the text that the server should hold after it: keep mine, take the
// other device's, or go on editing.
test.each([
  ['留下我现在写的', '我写的'],
  ['改用另一台设备的', '别处写的'],
  ['继续编辑', '别处写的'],
])('with an edit from another device in between it asks: %s', async (choice, left) => {
  const editor = await openEditor()
  write(editor, '我写的')
  otherDevice('别处写的')
  // A reload in the meantime changes nothing about what was edited.
  await editor.getState().load()
  await editor.getState().save()
  // Until the user has chosen, the other device's text is untouched.
  expect(stored()).toBe('别处写的')
  answer(choice)
  // The press starts work that nobody here can await, so the test waits until the editor is idle
  // and the text has settled.
  await vi.waitFor(() => expect([editor.getState().busy, stored()]).toEqual([null, left]))
  expect(hasChanges(editor.getState())).toBe(choice === '继续编辑')
  expect(editor.getState().notice?.tone === 'warn').toBe(choice === '继续编辑')
})

test('who has signed out meanwhile is asked nothing', async () => {
  const editor = await openEditor()
  write(editor, '我写的')
  otherDevice('别处写的')
  // Holds the save at the server, so that the logout surely falls between request and answer.
  // Without it, the conflict would raise a question.
  const answer = moods.hold({ method: 'PATCH' })
  const saving = editor.getState().save()
  await answer.arrived
  await useAuthStore.getState().logout()
  answer.letGo()
  await saving
  expect(useDialogStore.getState().queue).toEqual([])
})

test('a story has one editor, however often its page is left in the middle of something', async () => {
  const storyId = state.stories.list()[0]?.id ?? ''
  // Unlike `openEditor`, this asks for the shared editor of the story, the one that a page gets
  // when it opens.
  const left = storyEditorOf(user(), storyId)
  open.push(left)
  await left.getState().load()
  write(left, '第一稿')
  const answer = moods.hold({ method: 'PATCH' })
  const saving = left.getState().save()
  await answer.arrived
  left.getState().leave()

  const next = storyEditorOf(user(), storyId)
  // Written without loading first: the editor that was left in mid-save is still at work and
  // already has the story.
  write(next, '第一稿，再加一句')
  answer.letGo()
  await saving
  expect([next.getState().notice?.text, stored()]).toEqual(['已保存。刚才新写的还没有保存。', '第一稿'])
  next.getState().leave()
  // Leaving with unsaved text doesn't lose it; the next page is told that it goes on from there.
  expect(storyEditorOf(user(), storyId).getState().notice?.text).toBe('接着上次没保存的修改。')
})

test('unsaved changes outlast a kill, and are gone when they were given up', async () => {
  const editor = await openEditor()
  write(editor, '写了一小时')
  await editor.getState().keep()
  const next = await openEditor()
  expect(next.getState().edit?.blocks).toEqual(editor.getState().edit?.blocks)
  next.getState().drop()
  // After giving up, `keep` must not write the old edit again; the editor opened next finds none.
  await next.getState().keep()
  expect((await openEditor()).getState().edit).toBeNull()
})

test('a story that the phone has no room for is told of until it is kept', async () => {
  const editor = await openEditor()
  write(editor, '写了一小时')
  // As on a full disk: the file can't be written.
  const { userId } = user()
  // The name under which the new content is first written. A file placed below it turns that name
  // into a folder, so writing there fails.
  const blocked = `ranvik-story-edit-${userId}-${state.stories.list()[0]?.id}.json.new`
  await writeText(`${blocked}/x`, '')
  await editor.getState().keep()
  // The failure stays on record until a later `keep` succeeds, as it does once the folder is gone.
  expect(hasUnsaved()).toBe(true)
  await deleteFile(blocked)
  await editor.getState().keep()
  expect(hasUnsaved()).toBe(false)
  expect(hasChanges((await openEditor()).getState())).toBe(true)
})

test('without network what was being written is there, and stays', async () => {
  const editor = await openEditor()
  write(editor, '写了一小时')
  await editor.getState().keep()
  moods.add({ kind: 'unreachable' })
  const offline = createStoryEditor(user(), state.stories.list()[0]?.id ?? '')
  // Loading fails, yet the kept file has already supplied both the edit and the story as last
  // seen.
  await expect(offline.getState().load()).rejects.toThrow()
  expect([hasChanges(offline.getState()), offline.getState().story?.status]).toEqual([true, 'ready'])
  // As the page does when it is left.
  await offline.getState().keep()
  moods.calm()
  // The offline editor's `keep` must not have replaced the good file with an empty one.
  expect(hasChanges((await openEditor()).getState())).toBe(true)
  await offline.getState().load()
  await offline.getState().save()
  expect(stored()).toBe('写了一小时')
})

test('a save that is heard of late takes nothing that was written since', async () => {
  // Stands in for the global event source, so that the test can announce the network's return
  // itself. It has to be in place before the editor is opened.
  const network = new EventTarget()
  vi.stubGlobal('addEventListener', network.addEventListener.bind(network))
  const editor = await openEditor()
  write(editor, '第一稿')
  // Loses the answer to the save and the look that follows, so the editor is left not knowing.
  moods.add({ kind: 'lose-answer', times: 2 })
  await editor.getState().save()
  write(editor, '第一稿，又写了一小时')
  // Back online, the editor finds that the first draft had arrived. It may count that as saved but
  // must leave the longer text open.
  network.dispatchEvent(new Event('online'))
  vi.unstubAllGlobals()
  await vi.waitFor(() => expect(editor.getState().notice?.text).toBe('已保存。刚才新写的还没有保存。'))
  await editor.getState().keep()
  expect(hasChanges((await openEditor()).getState())).toBe(true)
})

test('a restore whose answer was lost is not done twice', async () => {
  const editor = await openEditor()
  write(editor, '我写的')
  await editor.getState().save()
  // The restore was carried out and only its answer was lost. Sending it again would restore a
  // story that is restored already.
  moods.add({ kind: 'lose-answer', method: 'POST', times: 1 })
  await editor.getState().restore('ai')
  expect(editor.getState()).toMatchObject({ notice: { tone: 'ok' }, story: { edited: false, hasBackup: true } })
  // The version that was put aside outlasts changes to the other one.
  write(editor, '又改了')
  await editor.getState().save()
  await editor.getState().restore('backup')
  // The backup is still the text from before the first restore, not the change that was saved in
  // between.
  expect(stored()).toBe('我写的')
})

test('an older answer does not replace a newer one', async () => {
  const editor = await openEditor()
  // Holds back the answer to a reload until a save has gone through, so that the reload, though
  // asked for first, finishes last.
  const answer = moods.hold({ method: 'GET' })
  const late = editor.getState().load()
  await answer.arrived
  write(editor, '新的')
  await editor.getState().save()
  answer.letGo()
  await late
  const { id = '', version, blocks = [] } = editor.getState().story ?? {}
  expect(version).toBe(2)
  // The server refuses a save that is based on version 1 now that it is at version 2.
  await expect(saveStory(user().accessToken, id, 1, blocks)).rejects.toThrow()
})

const JPEG = Buffer.from('ffd8ffc0000b080003000401', 'hex')

/** The next photos that the user picks. */
async function pick(count: number): Promise<void> {
  const { writeFile } = await import('node:fs/promises')
  const { at } = await import('../../../test/platform/files')
  const names = Array.from({ length: count }, (_, index) => `${index}.jpg`)
  for (const name of names) {
    // Puts the file in place as text; the raw bytes then overwrite it. Names start at `0.jpg` on
    // every call, so a second pick writes over the files of the first.
    await writeText(name, '')
    await writeFile(at(name), JPEG)
  }
  picked.photos = names.map((place) => ({ place, width: 4, height: 3 }))
}

/**
 * Counts in the open edit, or in the story itself when nothing is being edited.
 */
const photosIn = (editor: Editor) =>
  (editor.getState().edit ?? editor.getState().story)?.blocks.filter(({ type }) => type === 'photo').length

test('photos go to the place that was chosen, or before the end when that has gone', async () => {
  const editor = await openEditor()
  await pick(1)
  // There is no file behind this one, so its upload fails while the first photo goes through.
  picked.photos.push({ place: 'gone.jpg', width: 4, height: 3 })
  editor.getState().begin()
  const uploading = editor.getState().insertPhotos(PARAGRAPH)
  // Removes the chosen paragraph while the upload is still running, so the photo has lost its
  // anchor by the time it arrives.
  editor.getState().change((editor.getState().edit?.blocks ?? []).filter(({ id }) => id !== PARAGRAPH))
  await uploading
  expect(
    editor
      .getState()
      .edit?.blocks.map(({ type }) => type)
      .slice(-2),
  ).toEqual(['photo', 'brand_end'])
  expect(editor.getState().notice?.text).toBe('1 张图片没传上去，可以再试一次。')
  await editor.getState().save()
  expect(editor.getState().story?.photos).toHaveLength(1)
})

/** Of the photos that are sent from now on only so many get an answer. */
function stallAfter(count: number): void {
  let left = count
  const held = () => {
    left -= 1
    // A promise that never settles, as on a network that neither answers nor fails. With a `count`
    // of 3, the fourth photo hangs.
    return left < 0 ? new Promise<void>(() => {}) : Promise.resolve()
  }
  moods.add({ kind: 'slow', method: 'POST', path: '/photos', held })
}

test('nine photos on a network that stalls: each enters the story as it arrives, and nobody has to wait', async () => {
  const editor = await openEditor()
  editor.getState().begin()
  await pick(9)
  stallAfter(3)
  const uploading = editor.getState().insertPhotos(PARAGRAPH)
  await vi.waitFor(() => expect(photosIn(editor)).toBe(3))

  // A kill now loses none of them.
  await editor.getState().keep()
  expect(photosIn(await openEditor())).toBe(3)

  // Stopping ends the wait for the stalled photo. It counts as missing together with the five that
  // were never sent: 9 less 3 makes 6.
  editor.getState().stopPhotos()
  await uploading
  expect(editor.getState()).toMatchObject({ busy: null, notice: { text: '6 张图片没传上去，可以再试一次。' } })
  moods.calm()
  await editor.getState().save()
  expect([editor.getState().edit, photosIn(editor)]).toEqual([null, 3])

  editor.getState().begin()
  await pick(6)
  // The one that stalled has arrived all the same; it must not be taken for the one whose answer is lost now.
  moods.loseAnswer({ method: 'POST', path: '/photos', times: 1 })
  await editor.getState().insertPhotos(PARAGRAPH)
  await editor.getState().save()
  // The three from before and all six new ones, including the one whose answer was lost and which
  // was found by looking at the story.
  expect(photosIn(editor)).toBe(9)
})

test('a photo that was refused is not taken for another that the story has from elsewhere', async () => {
  const editor = await openEditor()
  editor.getState().begin()
  await pick(1)
  // Sent past the editor, so the server has a photo that the edited blocks know nothing of.
  await uploadStoryPhoto(user().accessToken, editor.getState().story?.id ?? '', '0.jpg')
  for (const befalls of [
    () => moods.refuse(503, { method: 'POST', path: '/photos', times: 1 }),
    () => moods.unreachable({ method: 'POST', path: '/photos', times: 1 }),
  ]) {
    // Fails one upload. The story's extra photo was there before it began, so it must not be
    // passed off as the one that failed.
    befalls()
    await editor.getState().insertPhotos(PARAGRAPH)
    expect([photosIn(editor), editor.getState().notice?.text]).toEqual([0, '1 张图片没传上去，可以再试一次。'])
  }
})

test('who gives the changes up ends the uploads too', async () => {
  const editor = await openEditor()
  editor.getState().begin()
  await pick(2)
  // Not even the first photo gets an answer, so the second is still waiting its turn when the
  // changes are given up.
  stallAfter(0)
  const uploading = editor.getState().insertPhotos(PARAGRAPH)
  await vi.waitFor(() => expect(state.stories.list()[0]?.photos).toHaveLength(1))
  editor.getState().drop()
  await uploading
  editor.getState().begin()
  // One photo on the server shows that the second was never sent, and the stalled one doesn't slip
  // into the new edit.
  expect([editor.getState().busy, photosIn(editor), state.stories.list()[0]?.photos.length]).toEqual([null, 0, 1])
})

test('a server that had lost its way for a moment has deleted nothing', async () => {
  const editor = await openEditor()
  write(editor, '写了一小时')
  // Every request gets a 404, just as if the story had been deleted. The editor marks it as gone
  // but holds on to the text, and a later load that succeeds takes the mark away.
  moods.refuse(404)
  await editor.getState().save()
  expect(editor.getState().isGone).toBe(true)
  moods.calm()
  await editor.getState().load()
  expect(editor.getState().isGone).toBe(false)
  await editor.getState().save()
  expect(stored()).toBe('写了一小时')
})

test('a story that was deleted elsewhere leaves what was written here', async () => {
  const editor = await openEditor()
  write(editor, '写了一小时')
  await editor.getState().keep()
  const { userId, accessToken } = user()
  const storyId = state.stories.list()[0]?.id ?? ''
  await deleteStory(accessToken, storyId)
  await editor.getState().save()
  expect(editor.getState()).toMatchObject({ isGone: true, busy: null })
  await editor.getState().keep()

  // The server no longer has the story, so this list rests on the copy that was kept beside the
  // edit.
  expect((await storiesWithKeptEdits(userId)).map(({ id }) => id)).toEqual([storyId])
  const later = createStoryEditor(user(), storyId)
  // Loading fails for good here, but the text can still be read from the editor.
  await expect(later.getState().load()).rejects.toThrow()
  expect(storyPlainText(later.getState().edit?.blocks ?? [])).toContain('写了一小时')
  later.getState().drop()
  // `drop` does not wait for the file to be removed, so the check is repeated until it has gone.
  await vi.waitFor(async () => expect(await storiesWithKeptEdits(userId)).toEqual([]))
})
