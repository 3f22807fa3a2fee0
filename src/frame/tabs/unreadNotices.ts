import { unreadOf, useNotificationStore } from '@/messaging/notifications/notificationStore'
import { resultsOverviewOf } from '@/results/resultsSeenStore'
import { askAgain, outcomeOf, watch } from '@/server/answers'
import type { SignedInUser } from '@/session/authSession'

/** Tells how many notices the user hasn't read. Gives the function that ends it. */
export function watchUnread(onChange: (unread: number) => void): () => void {
  const tell = () => onChange(useNotificationStore.getState().unread)
  const stop = useNotificationStore.subscribe(tell)
  tell()
  return stop
}

/**
 * Keeps the number of unread notices fresh: without push nobody else tells a crew that the organiser has written. A new
 * notice mostly says that something has changed, such as a result that is out, so all that is in sight is asked for with
 * it: also the results, of which the tabs mark the new ones.
 */
export function keepCounted(user: SignedInUser): () => void {
  const question = unreadOf(user.accessToken)
  let isCounted = false
  const stopListening = useNotificationStore.subscribe(({ unread }, before) => {
    if (isCounted && unread > before.unread) void askAgain()
  })
  const stopAsking = watch(question, () => {
    isCounted ||= !outcomeOf(question).isAsked
  })
  const results = resultsOverviewOf(user)
  // The results are a long list, which isn't loaded anew at each return to the tabs.
  const stopResults = watch({ ...results, restMs: results.everyMs }, () => {})
  return () => {
    stopListening()
    stopAsking()
    stopResults()
  }
}
