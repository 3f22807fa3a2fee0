import { useStore } from 'zustand'
import { useAuthStore } from '@/session/authStore'
import { emptyFeedbackForm, emptyLeadForm, type FeedbackForm, type LeadForm, prefillPhone } from '../contactForms'
import { feedbackForm, leadForm, useContactStore } from '../contactStore'

/** The forms as they stand: what was typed, and for the rest what is known of the user. */
export function useContactForms() {
  const user = useAuthStore((state) => state.session?.user)
  const intent = useContactStore(({ request }) => request?.intent ?? null)
  const { typed } = useStore(leadForm)
  const prefill = { name: user?.displayName ?? '', phone: prefillPhone(user?.identityType, user?.identityValue) }
  const lead: LeadForm = { ...emptyLeadForm(prefill, intent), ...typed }
  // A phone number that was typed into one form is meant for the other as well.
  const phone = prefill.phone || (typed.phone ?? '')
  const feedback: FeedbackForm = { ...emptyFeedbackForm({ phone }), ...useStore(feedbackForm).typed }
  return { prefill, lead, feedback }
}
