import { useAuthStore } from '@/session/authStore'
import { emptyFeedbackForm, emptyLeadForm, type FeedbackForm, type LeadForm, prefillPhone } from '../contactForms'
import { useContactStore } from '../contactStore'

/** The forms as they stand: what was typed, and for the rest what is known of the user. */
export function useContactForms() {
  const user = useAuthStore((state) => state.session?.user)
  const intent = useContactStore(({ request }) => request?.intent ?? null)
  const lead = useContactStore((state) => state.lead.typed)
  const feedback = useContactStore((state) => state.feedback.typed)
  const prefill = { name: user?.displayName ?? '', phone: prefillPhone(user?.identityType, user?.identityValue) }
  const leadForm: LeadForm = { ...emptyLeadForm(prefill, intent), ...lead }
  // A phone number that was typed into one form is meant for the other as well.
  const phone = prefill.phone || (lead.phone ?? '')
  const feedbackForm: FeedbackForm = { ...emptyFeedbackForm({ phone }), ...feedback }
  return { prefill, leadForm, feedbackForm }
}
