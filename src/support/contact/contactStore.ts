import { isStageRunActive } from '@/execution/executionStore'
import type { FilePlace } from '@/platform/storage/byteFiles'
import { create } from '@/platform/store'
import { askAgain, type Question } from '@/server/answers'
import { errorText } from '@/server/apiRequest'
import { whenMade } from '@/server/confirmed'
import type { SignedInUser } from '@/session/authSession'
import { useAuthStore } from '@/session/authStore'
import { signedInUserId } from '@/session/signedInUser'
import { appAlert } from '@/ui/dialogs/dialogs'
import { fetchMyFeedback } from './contactApi'
import { type ContactTab, type FeedbackForm, type LeadForm, MAX_SCREENSHOTS } from './contactForms'

export interface ContactRequest {
  tab: ContactTab
  /** Where the sheet was opened; goes with what is sent. */
  source: string
  /** What the user came for, until they choose something else. */
  intent: 'host_event' | null
}

/** What was typed into a form; the rest follows who is signed in. It stays until it was sent. */
export interface Draft<Form> {
  typed: Partial<Form>
  isSending: boolean
  isDone: boolean
  error: string | null
}

interface Drafts {
  lead: Draft<LeadForm>
  feedback: Draft<FeedbackForm>
}

interface ContactState extends Drafts {
  /** The sheet is open while there is one. */
  request: ContactRequest | null
  /** Replies that the user hasn't seen, and whose they are. */
  unread: number
  unreadUserId: string | null
}

interface ContactStore extends ContactState {
  open: (request: ContactRequest) => void
  close: () => void
  showTab: (tab: ContactTab) => void
  /** Closes the sheet, which comes back with the next sign-in. */
  closeUntilSignIn: () => void
  type: <Tab extends ContactTab>(tab: Tab, changes: Drafts[Tab]['typed']) => void
  /** Also while the feedback is on its way: it waits for them. */
  addScreenshots: (places: readonly FilePlace[]) => void
  showError: (tab: ContactTab, error: string | null) => void
  /** Sends a form once. Its answer changes nothing but that form. */
  send: (tab: ContactTab, submission: () => Promise<void>) => Promise<void>
  setUnread: (userId: string, count: number) => void
}

const EMPTY = { typed: {}, isSending: false, isDone: false, error: null }

/** A form that was sent makes room for the next one. */
const withoutDone = <Form>(draft: Draft<Form>): Draft<Form> => (draft.isDone ? EMPTY : { ...draft, error: null })

export const unreadRepliesOf = ({ userId, accessToken }: SignedInUser): Question<number> => ({
  key: `unread-replies ${userId}`,
  load: async () => (await fetchMyFeedback(accessToken)).unreadCount,
  show: (count) => useContactStore.getState().setUnread(userId, count),
  everyMs: 120_000,
  restMs: 120_000,
})

export const useContactStore = create<ContactStore>()((set, get) => {
  /** Raised when the forms become another user's. */
  let generation = 0
  let lastUserId = signedInUserId()
  /** For each form the look for what became of a try that nobody answered. */
  const stopLooking = { lead: () => {}, feedback: () => {} }

  let afterSignIn: ContactRequest | null = null

  useAuthStore.subscribe(() => {
    const userId = signedInUserId()
    if (userId === lastUserId) return
    // What was written signed out belongs to whoever signs in next.
    if (lastUserId !== null) {
      generation += 1
      set({ lead: EMPTY, feedback: EMPTY })
    }
    lastUserId = userId
    if (afterSignIn) get().open(afterSignIn)
  })

  const change = (tab: ContactTab, changes: Partial<Draft<unknown>>) =>
    set({ [tab]: { ...get()[tab], ...changes } } as Partial<Drafts>)

  return {
    request: null,
    unread: 0,
    unreadUserId: null,
    lead: EMPTY,
    feedback: EMPTY,

    open(request) {
      afterSignIn = null
      const lead = withoutDone(get().lead)
      const { intent, ...others } = lead.typed
      const typed = request.intent && !lead.isSending ? others : lead.typed
      set({ request, lead: { ...lead, typed }, feedback: withoutDone(get().feedback) })
    },

    showTab(tab) {
      const { request, lead, feedback } = get()
      if (request) set({ request: { ...request, tab }, lead: withoutDone(lead), feedback: withoutDone(feedback) })
    },

    close: () => set({ request: null, lead: withoutDone(get().lead), feedback: withoutDone(get().feedback) }),

    closeUntilSignIn() {
      const { request, close } = get()
      close()
      afterSignIn = request
    },

    type(tab, changes) {
      const { typed, isSending } = get()[tab]
      // What is on its way is what stands in the form.
      if (isSending) return
      stopLooking[tab]()
      change(tab, { typed: { ...typed, ...changes } })
    },

    addScreenshots(places) {
      const { typed } = get().feedback
      const screenshots = [...(typed.screenshots ?? []), ...places].slice(0, MAX_SCREENSHOTS)
      change('feedback', { typed: { ...typed, screenshots } })
    },

    showError: (tab, error) => change(tab, { error }),

    async send(tab, submission) {
      if (get()[tab].isSending) return
      const own = generation
      const hasArrived = () => {
        if (own === generation) set({ [tab]: { ...EMPTY, isDone: get().request !== null } } as Partial<Drafts>)
      }
      stopLooking[tab]()
      change(tab, { isSending: true, error: null })
      try {
        await submission()
        hasArrived()
      } catch (failure) {
        if (own !== generation) return
        const error = errorText(failure, '提交没有成功，请稍后再试。')
        change(tab, { isSending: false, error })
        // Who closed the sheet takes it for sent.
        const isTold = !get().request && !isStageRunActive()
        const closeDialog = isTold ? appAlert('没有提交成功', `${error}\n写的内容还在，打开表单可以再提交。`) : () => {}
        stopLooking[tab] = whenMade(failure, () => {
          closeDialog()
          hasArrived()
        })
      } finally {
        // The list of what was sent may stand below the sheet.
        void askAgain()
      }
    },

    setUnread: (unreadUserId, unread) => set({ unreadUserId, unread }),
  }
})

export const openContact = (tab: ContactTab, source: string, intent: ContactRequest['intent'] = null): void =>
  useContactStore.getState().open({ tab, source, intent })

export const openHostEvent = (source: string): void => openContact('lead', source, 'host_event')

export const useUnreadReplies = (userId: string | undefined): number =>
  useContactStore(({ unread, unreadUserId }) => (userId !== undefined && unreadUserId === userId ? unread : 0))
