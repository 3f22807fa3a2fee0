import { createStore } from 'zustand'
import { copyText } from '@/platform/otherApps/clipboard'
import { pickPhotos } from '@/platform/pictures/photoPicker'
import { untilSaved } from '@/platform/storage/unsaved'
import { errorText, isNetworkRequestError } from '@/server/apiRequest'
import { confirmed, whenMade } from '@/server/confirmed'
import { isGone } from '@/server/meaning'
import type { SignedInUser } from '@/session/authSession'
import { hasSignedOut } from '@/session/signedInUser'
import { askWhoseStays } from '../askWhoseStays'
import type { StoryBlock } from './blocks/storyBlocks'
import {
  blocksEqual,
  insertSafely,
  isAsSent,
  MAX_STORY_PHOTOS,
  newBlockId,
  photoCount,
  validateBlocks,
  withoutEmptyTexts,
} from './blocks/storyEditing'
import { keptEdit, type StoryEdit } from './keptEdit'
import { uploadPhotos } from './photoUploads'
import { fetchStory, type RestoreTarget, restoreStory, saveStory } from './storyApi'
import type { Story, StoryPhoto } from './storyRecords'

export interface EditorNotice {
  tone: 'ok' | 'warn'
  text: string
}

export interface StoryEditor {
  /** The latest that the server told. */
  story: Story | null
  /** Null while the story is read. */
  edit: StoryEdit | null
  /** The story was deleted, perhaps on another phone: there is nothing left to save to. */
  isGone: boolean
  busy: 'save' | 'photo' | 'restore' | 'export' | null
  notice: EditorNotice | null
  /** Rejects with words to show. */
  load(): Promise<Story>
  begin(): void
  change(blocks: StoryBlock[]): void
  save(): Promise<void>
  /** Each photo enters the story as it arrives. */
  insertPhotos(anchorId: string): Promise<void>
  /** Photos that haven't arrived yet stay out of the story. */
  stopPhotos(): void
  /** The page is left; its next opening goes on with what is changed. */
  leave(): void
  /** The user gives the changes up. */
  drop(): void
  /** Writes what is still to be kept on the phone. */
  keep(): Promise<void>
  restore(target: RestoreTarget): Promise<void>
  /** Runs one longer task at a time; its failure becomes the notice. */
  run(busy: NonNullable<StoryEditor['busy']>, fallback: string, task: () => Promise<void>): Promise<void>
  say(notice: EditorNotice | null): void
  copy(text: string, done: string): Promise<void>
}

const MOST_PICKED = 9

export const hasChanges = ({ edit }: Pick<StoryEditor, 'edit'>): boolean =>
  edit !== null && !blocksEqual(edit.blocks, edit.before)

/** What a page shows around the text, which alone changes at every key. */
export const aroundTheText = ({ edit, ...state }: StoryEditor) => ({
  ...state,
  isEditing: edit !== null && !state.isGone,
  isDirty: hasChanges({ edit }),
  /** What the user had made of a story that is gone. */
  lost: state.isGone ? (edit?.blocks ?? null) : null,
})

export type AroundTheText = ReturnType<typeof aroundTheText>

const warning = (text: string): EditorNotice => ({ tone: 'warn', text })
const RESUMED: EditorNotice = { tone: 'ok', text: '接着上次没保存的修改。' }
const RESTORED = {
  ai: '已恢复成 AI 原稿。你的修改还留着，可以再恢复回来。',
  backup: '已恢复成你修改的那一份。',
}

const editors = new Map<string, ReturnType<typeof createStoryEditor>>()

/** The one editor of a story: it outlives its pages, with all that is on its way. */
export function storyEditorOf(user: SignedInUser, storyId: string) {
  const place = `${user.userId} ${storyId}`
  const editor = editors.get(place) ?? createStoryEditor(user, storyId)
  editors.set(place, editor)
  return editor
}

/** What the server has of a story, and what the user makes of it. */
export function createStoryEditor({ userId, accessToken }: SignedInUser, storyId: string) {
  const file = keptEdit(userId, storyId)
  const saving = untilSaved()
  // Requests are numbered: an answer that was overtaken by a later one says nothing new.
  let asked = 0
  let shown = 0
  /** Until the phone's changes were read nothing is written over them. */
  let hasResumed = false
  /** Ends the search for what became of a change that nobody answered. */
  let stopLooking = () => {}
  let stopPhotos = new AbortController()

  return createStore<StoryEditor>()((set, get) => {
    const say = (notice: EditorNotice | null) => set({ notice })
    /** What is gone stays gone when the next try doesn't reach the server. */
    const hear = (trouble: unknown) => isGone(trouble) && set({ isGone: true })

    function take(story: Story): void {
      asked += 1
      shown = asked
      set({ story })
    }

    function changeEdit(changes: Partial<StoryEdit>): void {
      const { edit } = get()
      if (!edit) return
      set({ edit: { ...edit, ...changes } })
      saving.soon(get().keep)
    }

    function endEdit(): void {
      stopLooking()
      stopPhotos.abort()
      set({ edit: null, notice: null })
      void get().keep()
    }

    /** What was typed while it was being saved stays, on top of what the server has now. */
    function hasSaved(story: Story, blocks: StoryBlock[]): void {
      take(story)
      const { edit } = get()
      if (!edit) return
      const isWhole = blocksEqual(edit.blocks, blocks)
      if (isWhole) endEdit()
      else changeEdit({ version: story.version, before: story.blocks, unconfirmed: [] })
      say({ tone: 'ok', text: isWhole ? '已保存。' : '已保存。刚才新写的还没有保存。' })
    }

    async function send(blocks: StoryBlock[], isSecondTry = false): Promise<void> {
      const { edit } = get()
      if (!edit) return
      const sent = withoutEmptyTexts(blocks)
      // Before it is sent: after a kill in between, the phone still has to know this version as its own.
      changeEdit({ unconfirmed: [...edit.unconfirmed, sent] })
      await get().keep()
      let held = null as Story | null
      const look = async () => {
        held = await fetchStory(accessToken, storyId).catch((trouble) => {
          hear(trouble)
          throw trouble
        })
        return isAsSent(held.blocks, sent) ? held : null
      }
      try {
        hasSaved(await confirmed(() => saveStory(accessToken, storyId, edit.version, sent), look), blocks)
      } catch (failure) {
        if (get().isGone) return
        stopLooking = whenMade<Story>(failure, (story) => hasSaved(story, blocks))
        if (!held || !get().edit || held.version === edit.version) throw failure
        const { version, blocks: found } = held
        const isOwn = edit.unconfirmed.some((earlier) => isAsSent(found, earlier))
        if (!isOwn || isSecondTry) return askAbout(held)
        changeEdit({ version })
        await send(blocks, true)
      }
    }

    /**
     * Goes on with what the phone has kept: on the story that the server told, or, where there is no network or the story
     * is gone, on the story as it was last seen.
     */
    async function resume(told: Story | null): Promise<void> {
      if (hasResumed || (told && told.status !== 'ready')) return
      const kept = await file.load()
      if (hasResumed || !(told ?? kept?.story)) return
      hasResumed = true
      // A save that nobody answered may have arrived since.
      const isSaved = kept && told && isAsSent(told.blocks, withoutEmptyTexts(kept.edit.blocks))
      if (isSaved) void get().keep()
      else if (kept) set({ edit: kept.edit, story: told ?? kept.story, notice: RESUMED })
    }

    function askAbout(story: Story): void {
      if (hasSignedOut(userId)) return
      askWhoseStays({
        what: '这篇故事',
        elsewhere: '保存了修改',
        keepMine: () => {
          changeEdit({ version: story.version, before: story.blocks, unconfirmed: [] })
          void get().save()
        },
        takeTheirs: () => {
          take(story)
          endEdit()
        },
      })
      say(warning('还没有保存：这篇故事在别处也改过。'))
    }

    return {
      story: null,
      edit: null,
      isGone: false,
      busy: null,
      notice: null,
      say,

      load: async () => {
        asked += 1
        const own = asked
        const story = await fetchStory(accessToken, storyId).catch(async (error) => {
          if (isGone(error) || isNetworkRequestError(error)) await resume(null)
          hear(error)
          throw error
        })
        // Before the story is shown: who begins to edit at once would begin anew.
        await resume(story)
        if (own > shown) {
          shown = own
          set({ story, isGone: false })
        }
        return story
      },

      begin: () => {
        const { story, edit } = get()
        if (!story || edit) return
        set({
          edit: { version: story.version, before: story.blocks, blocks: story.blocks, unconfirmed: [] },
          notice: null,
        })
      },

      change: (blocks) => changeEdit({ blocks }),

      save: async () => {
        const { edit, run } = get()
        if (!edit) return
        stopLooking()
        const problem = validateBlocks(edit.blocks)
        if (problem) return say(warning(problem))
        await run('save', '保存失败，请稍后再试。', () => send(edit.blocks))
      },

      insertPhotos: async (anchorId) => {
        const { edit, busy, run } = get()
        if (!edit || busy) return
        const room = MAX_STORY_PHOTOS - photoCount(edit.blocks)
        if (room <= 0) return say(warning(`一篇最多 ${MAX_STORY_PHOTOS} 张图片。`))
        const failed = '图片打不开，请再试一次。'
        const picked = await pickPhotos(Math.min(MOST_PICKED, room)).catch((trouble) => {
          say(warning(errorText(trouble, failed)))
          return []
        })
        if (picked.length === 0 || !get().edit) return
        await run('photo', failed, async () => {
          stopPhotos = new AbortController()
          const { signal } = stopPhotos
          let last = anchorId
          const arrived = (photo: StoryPhoto) => {
            const { story, edit } = get()
            const blocks = edit?.blocks ?? []
            const added: StoryBlock = { id: newBlockId(), type: 'photo', photoId: photo.id, caption: '' }
            const anchor = blocks.some(({ id }) => id === last) ? last : anchorId
            last = added.id
            if (story) take({ ...story, photos: [...story.photos, photo] })
            changeEdit({ blocks: insertSafely(blocks, anchor, [added]) })
          }
          const missing = await uploadPhotos(picked, { accessToken, storyId, signal, arrived })
          if (missing > 0 && get().edit) say(warning(`${missing} 张图片没传上去，可以再试一次。`))
        })
      },

      stopPhotos: () => stopPhotos.abort(),

      leave: () => {
        stopPhotos.abort()
        const { busy, keep } = get()
        if (hasChanges(get())) say(RESUMED)
        else if (!busy) endEdit()
        void keep()
      },

      drop: endEdit,

      keep: async () => {
        if (!hasResumed) return
        const { edit, story } = get()
        if (edit && hasChanges(get())) {
          return saving.save(() => file.save({ edit, story }))
        }
        saving.giveUp()
        await file.remove().catch(() => {})
      },

      restore: (target) =>
        get().run('restore', '恢复失败，请稍后再试。', async () => {
          stopLooking()
          const before = get().story?.version
          const isRestored = ({ version, edited }: Story) => version !== before && edited === (target === 'backup')
          const done = (story: Story) => {
            take(story)
            say({ tone: 'ok', text: RESTORED[target] })
          }
          try {
            // After a lost answer a second try would write over what can be had back.
            const look = async () => fetchStory(accessToken, storyId).then((held) => (isRestored(held) ? held : null))
            done(await confirmed(() => restoreStory(accessToken, storyId, target), look))
          } catch (failure) {
            stopLooking = whenMade(failure, done)
            throw failure
          }
        }),

      copy: async (text, done) => {
        // The same words a second time are told again.
        say(null)
        await copyText(text).then(
          () => say({ tone: 'ok', text: done }),
          () => say(warning('没能复制，请再试一次。')),
        )
      },

      run: async (busy, fallback, task) => {
        if (get().busy) return
        set({ busy, notice: null })
        try {
          await task()
        } catch (error) {
          say(warning(errorText(error, fallback)))
        } finally {
          set({ busy: null })
        }
      },
    }
  })
}
