import { create } from '@/platform/store'
import type { Question } from '@/server/answers'
import type { SignedInUser } from '@/session/authSession'
import { type AuthState, useAuthStore } from '@/session/authStore'
import { hasSessionEnded } from '@/session/signedInUser'
import { formAt } from '@/ui/form/useForm'
import { fetchMyFeedback } from './contactApi'
import type { ContactTab, FeedbackForm, LeadForm } from './contactForms'

export interface ContactRequest {
  tab: ContactTab
  /** Where the sheet was opened; goes with what is sent. */
  source: string
  /** What the user came for, until they choose something else. */
  intent: 'host_event' | null
}

export const leadForm = formAt<LeadForm>('lead', true)
export const feedbackForm = formAt<FeedbackForm>('feedback', true)

interface ContactState {
  /** The sheet is open while there is one. */
  request: ContactRequest | null
  /** The form was sent, and the sheet says so in its place. */
  isDone: boolean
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
  /** A form was sent; the user may look at the other one by now. */
  noteArrival: (tab: ContactTab) => void
  setUnread: (userId: string, count: number) => void
}

export const unreadRepliesOf = ({ userId, accessToken }: SignedInUser): Question<number> => ({
  key: 'unread-replies',
  whose: userId,
  load: async () => (await fetchMyFeedback(accessToken)).unreadCount,
  show: (count) => useContactStore.getState().setUnread(userId, count),
  everyMs: 120_000,
  restMs: 120_000,
})

export const useContactStore = create<ContactStore>()((set, get) => {
  let afterSignIn: ContactRequest | null = null

  const mayWrite = (state: AuthState) => state.session !== null && !hasSessionEnded(state)
  useAuthStore.subscribe((now, before) => {
    if (afterSignIn && mayWrite(now) && !mayWrite(before)) get().open(afterSignIn)
  })

  return {
    request: null,
    isDone: false,
    unread: 0,
    unreadUserId: null,

    open(request) {
      afterSignIn = null
      const { typed, busy } = leadForm.getState()
      const { intent, ...others } = typed
      if (request.intent && !busy) leadForm.setState({ typed: others })
      set({ request, isDone: false })
    },

    showTab(tab) {
      const { request } = get()
      if (request) set({ request: { ...request, tab }, isDone: false })
    },

    close: () => set({ request: null }),

    closeUntilSignIn() {
      const { request, close } = get()
      close()
      afterSignIn = request
    },

    noteArrival(tab) {
      if (get().request?.tab === tab) set({ isDone: true })
    },

    setUnread: (unreadUserId, unread) => set({ unreadUserId, unread }),
  }
})

export const openContact = (tab: ContactTab, source: string, intent: ContactRequest['intent'] = null): void =>
  useContactStore.getState().open({ tab, source, intent })

export const openHostEvent = (source: string): void => openContact('lead', source, 'host_event')

export const useUnreadReplies = (userId: string | undefined): number =>
  useContactStore(({ unread, unreadUserId }) => (userId !== undefined && unreadUserId === userId ? unread : 0))
