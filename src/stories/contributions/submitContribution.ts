import { confirmed, sentAgain } from '@/server/confirmed'
import { isUnderReview } from './reviewState'
import type { RouteDraft } from './routeDraft'
import type { RouteSubmission } from './routeSubmission'
import { fetchMySubmissions, submitDraft } from './submissionApi'

/** The contribution that came of a draft. A route that was withdrawn or rejected may be offered again. */
const arrivedFrom = ({ names, knownIds }: NonNullable<RouteDraft['sent']>, items: RouteSubmission[]) =>
  items.find(
    ({ id, name, status }) =>
      names.includes(name) && !knownIds.includes(id) && status !== 'withdrawn' && status !== 'rejected',
  )

/**
 * Sends a new draft so that one contribution comes of it, however often the answer is lost. `remember` keeps what tells a
 * later try that it arrived, and has to be done before it leaves.
 */
export async function submitContribution(
  accessToken: string,
  draft: RouteDraft,
  remember: (sent: RouteDraft['sent']) => Promise<void>,
): Promise<void> {
  const { items } = await fetchMySubmissions(accessToken)
  const arrived = draft.sent && arrivedFrom(draft.sent, items)
  if (arrived) {
    // The server takes no more changes of the route, so what was written since stays on the phone.
    if (!isUnderReview(arrived)) throw new Error('这条路线之前已经提交成功，并且采纳了。草稿不需要的话可以删掉。')
    await sentAgain(() => submitDraft(accessToken, { ...draft, submissionId: arrived.id }))
    return
  }
  const sent = {
    names: [...(draft.sent?.names ?? []), draft.name.trim()],
    knownIds: draft.sent?.knownIds ?? items.map(({ id }) => id),
  }
  await remember(sent)
  await confirmed(
    async () => (await submitDraft(accessToken, draft)).id,
    async () => arrivedFrom(sent, (await fetchMySubmissions(accessToken)).items)?.id ?? null,
  )
}
