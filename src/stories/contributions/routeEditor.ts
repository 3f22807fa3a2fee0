import { createStore } from 'zustand'
import { now } from '@/platform/clock'
import { type Photo, pickPhotos } from '@/platform/pictures/photoPicker'
import { smallerJpeg } from '@/platform/pictures/smallerJpeg'
import { keepFile } from '@/platform/storage/byteFiles'
import { deleteFile } from '@/platform/storage/files'
import { untilSaved } from '@/platform/storage/unsaved'
import { keepsInMemory } from '@/platform/withoutReload'
import { askAgain } from '@/server/answers'
import { errorText } from '@/server/apiRequest'
import { sentAgain, whenMade } from '@/server/confirmed'
import type { SignedInUser } from '@/session/authSession'
import { hasSessionEnded, hasSignedOut } from '@/session/signedInUser'
import { askWhoseStays } from '../askWhoseStays'
import { firstInvalidStep, MAX_PHOTOS, STEPS, stepError } from './draftChecks'
import { draftPhotoFolder, readDraft, writeDraft } from './draftFile'
import { type ChangesHere, mergedRoute } from './mergedRoute'
import { isUnderReview } from './reviewState'
import { draftHasContent, emptyDraft, type RouteDraft, type RouteDraftPhoto } from './routeDraft'
import { draftFromDetail } from './routeSubmission'
import { fetchSubmission, submitDraft, uploadSubmissionPhoto, withdrawSubmission } from './submissionApi'
import { submitContribution } from './submitContribution'

export interface RouteEditor {
  /** Null until it is loaded. */
  draft: RouteDraft | null
  /** The contribution was decided about, so that it can't be changed any more. */
  isDecided: boolean
  /** What the reviewer wants to be added. */
  reviewNote: string | null
  /** Index into `STEPS`. */
  step: number
  error: string | null
  busy: 'submit' | 'photo' | 'withdraw' | null
  /** The user has changed something. */
  isChanged: boolean
  /** How the editing ended. Nothing is kept after that. */
  end: 'sent' | 'withdrawn' | 'given up' | null
  /** Rejects with words to show. */
  open(): Promise<RouteDraft>
  change(fields: Partial<RouteDraft>): void
  goTo(step: number): void
  /** To the next step, or from the last one to the server, if this one is done. */
  next(): Promise<void>
  /** Signs the route with a name of the user's, unless they have typed another one, or none. */
  propose(authorName: string): void
  /** Called before a line is asked for. Gives what finds the draft for it later; null when it isn't wanted any more. */
  awaitLine(): () => RouteDraft | null
  addPhotos(): Promise<void>
  removePhoto(photo: RouteDraftPhoto): void
  /** `submit` and `withdraw` lead to the end, at once or when it turns out that the server has made the change. */
  submit(): Promise<void>
  withdraw(): Promise<void>
  /** True when the phone has it. */
  saveDraft(): Promise<boolean>
  discard(): Promise<void>
  /** Writes what is still to be kept on the phone. */
  keep(): Promise<void>
  /** The page is left. Changes of what is under review are given up, unless the user has to sign in again. */
  leave(): void
}

const JPEG_QUALITY = 0.85

const editors = new Map<string, ReturnType<typeof createRouteEditor>>()
keepsInMemory('正在上传的路线照片', () => [...editors.values()].some((editor) => editor.getState().busy === 'photo'))

/**
 * The one editor of the new contribution, or of one that is under review. What is on its way finds it, whichever page is
 * open.
 */
export function routeEditorOf(user: SignedInUser, submissionId: string | null) {
  const place = `${user.userId} ${submissionId}`
  const known = editors.get(place)
  const editor = known && known.getState().end === null ? known : createRouteEditor(user, submissionId)
  editors.set(place, editor)
  return editor
}

/** A new contribution, which the phone keeps, or one that is under review. */
export function createRouteEditor({ userId, accessToken }: SignedInUser, submissionId: string | null) {
  let lineNumber = 0
  const saving = untilSaved()
  /** Something of this draft is stored on the phone. */
  let isStored = false
  let isOver = false
  const changes: ChangesHere = { before: emptyDraft(), fields: new Set(), tries: [] }
  let isAuthorTyped = false
  let stopLooking = () => {}

  return createStore<RouteEditor>()((set, get) => {
    async function loadStored(): Promise<RouteDraft> {
      const stored = await readDraft(userId)
      isStored = draftHasContent(stored)
      return stored && isStored ? stored : emptyDraft(now())
    }

    async function loadSubmission(id: string): Promise<RouteDraft> {
      const detail = await fetchSubmission(accessToken, id)
      if (!isUnderReview(detail)) {
        set({ isDecided: true })
        throw new Error('这条投稿已经审完，不能再改了。')
      }
      if (detail.status === 'needs_info') set({ reviewNote: detail.reviewNote })
      return draftFromDetail(detail, now())
    }

    /** Leads to the first step that lacks something, and says what. */
    function findLack(draft: RouteDraft): string | null {
      const invalid = firstInvalidStep(draft)
      if (invalid) get().goTo(invalid.step)
      return invalid?.message ?? null
    }

    /** The route may have been changed on another device since it was opened here. */
    async function submitOver(id: string): Promise<void> {
      const latest = await loadSubmission(id)
      const { draft } = get()
      if (!draft) return
      const { route, before, disputed, names } = mergedRoute(draft, latest, changes)
      changes.before = before
      set({ draft: route })
      if (disputed.length > 0) {
        askAbout(latest, disputed, names)
        throw new Error('还没有提交：这条投稿在别处也改过。')
      }
      const lack = findLack(route)
      if (lack) throw new Error(lack)
      changes.tries.push(route)
      await sentAgain(() => submitDraft(accessToken, route))
    }

    function askAbout(latest: RouteDraft, disputed: (keyof RouteDraft)[], names: string[]): void {
      if (hasSignedOut(userId) || get().end) return
      askWhoseStays({
        what: '这条投稿',
        elsewhere: `也改了${names.map((name) => `「${name}」`).join('')}`,
        keepMine: () => {
          changes.before = latest
          void get().submit()
        },
        takeTheirs: () => {
          for (const field of disputed) changes.fields.delete(field)
          void get().submit()
        },
      })
    }

    async function write(): Promise<void> {
      const { draft } = get()
      if (!draft || draft.submissionId || isOver) return
      if (draftHasContent(draft)) {
        isStored = true
        await writeDraft(userId, draft)
      } else if (isStored) {
        // The user took everything out of it.
        isStored = false
        await writeDraft(userId, null)
      }
    }

    /** Runs one task at a time. `done` may come later, when the server has made a change that nobody answered. */
    async function run(
      busy: NonNullable<RouteEditor['busy']>,
      fallback: string,
      task: () => Promise<void>,
      done: () => unknown,
    ): Promise<void> {
      if (get().busy) return
      stopLooking()
      set({ busy, error: null })
      try {
        await task()
        await done()
      } catch (failure) {
        set({ error: errorText(failure, fallback) })
        stopLooking = whenMade(failure, () => {
          set({ error: null })
          void done()
        })
      } finally {
        set({ busy: null })
      }
    }

    async function sendPhoto(photo: Photo): Promise<RouteDraftPhoto> {
      const { place } = await smallerJpeg(photo, JPEG_QUALITY)
      const sent = await uploadSubmissionPhoto(accessToken, place)
      // Kept where the system doesn't clear it: the draft may be finished tomorrow.
      const kept = `${draftPhotoFolder(userId)}/${sent.key.replace(/[^A-Za-z0-9_-]/g, '-')}.jpg`
      const localUri = await keepFile(place, kept).then(
        () => kept,
        () => place,
      )
      return { ...sent, localUri }
    }

    async function end(how: NonNullable<RouteEditor['end']>): Promise<void> {
      // A page that is left just now would write the draft anew.
      isOver = true
      if (!submissionId) await writeDraft(userId, null).catch(() => {})
      set({ end: how })
      void askAgain()
    }

    return {
      draft: null,
      isDecided: false,
      reviewNote: null,
      step: 0,
      error: null,
      busy: null,
      isChanged: false,
      end: null,

      open: async () => {
        isAuthorTyped = false
        const known = get().draft
        if (known) get().goTo(0)
        const draft = known ?? (await (submissionId ? loadSubmission(submissionId) : loadStored()))
        if (!known) changes.before = draft
        set({ draft })
        return draft
      },

      change: (fields) => {
        const { draft } = get()
        if (!draft) return
        stopLooking()
        if (fields.line) lineNumber += 1
        for (const field of Object.keys(fields)) changes.fields.add(field as keyof RouteDraft)
        if (fields.authorName !== undefined) isAuthorTyped = true
        set({ draft: { ...draft, ...fields, updatedAt: now() }, error: null, isChanged: true })
        saving.soon(get().keep)
      },

      goTo: (step) => set({ step, error: null }),

      next: async () => {
        const { draft, step, goTo, submit } = get()
        const error = draft && stepError(draft, step)
        if (!draft || error) return set({ error })
        if (step === STEPS.length - 1) return submit()
        goTo(step + 1)
      },

      propose: (authorName) => {
        const { draft } = get()
        if (draft?.authorName === '' && !isAuthorTyped) set({ draft: { ...draft, authorName } })
      },

      awaitLine: () => {
        lineNumber += 1
        const own = lineNumber
        return () => (own === lineNumber ? get().draft : null)
      },

      addPhotos: async () => {
        const room = MAX_PHOTOS - (get().draft?.photos.length ?? MAX_PHOTOS)
        if (room <= 0) return
        let failed = 0
        const addAll = async () => {
          for (const photo of await pickPhotos(room)) {
            try {
              const sent = await sendPhoto(photo)
              get().change({ photos: [...(get().draft?.photos ?? []), sent].slice(0, MAX_PHOTOS) })
            } catch {
              failed += 1
            }
          }
        }
        await run('photo', '图片打不开，请再试一次。', addAll, () => {
          if (failed > 0) set({ error: `有 ${failed} 张没传上去，可以再选一次。` })
        })
      },

      removePhoto: ({ key, localUri }) => {
        get().change({ photos: (get().draft?.photos ?? []).filter((photo) => photo.key !== key) })
        if (localUri) void deleteFile(localUri).catch(() => {})
      },

      submit: async () => {
        const { draft } = get()
        if (!draft) return
        const lack = findLack(draft)
        if (lack) return set({ error: lack })
        const send = () =>
          submissionId
            ? submitOver(submissionId)
            : submitContribution(accessToken, draft, async (sent) => {
                get().change({ sent })
                await write().catch(() => {})
              })
        await run('submit', '提交没有成功，请稍后再试。', send, () => end('sent'))
      },

      withdraw: () =>
        run(
          'withdraw',
          '撤回没有成功，请稍后再试。',
          () => withdrawSubmission(accessToken, submissionId ?? ''),
          () => end('withdrawn'),
        ),

      // Also while photos are on their way: they come in later.
      saveDraft: () =>
        write().then(
          () => true,
          () => {
            set({ error: '草稿没有存上，手机可能满了。' })
            return false
          },
        ),

      discard: () => end('given up'),

      keep: () => saving.save(write),

      leave: () => {
        void get().keep()
        if (submissionId && !hasSessionEnded()) set({ end: 'given up' })
      },
    }
  })
}
