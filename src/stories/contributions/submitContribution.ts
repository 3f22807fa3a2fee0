import { isUnderReview } from './reviewState'
import type { RouteDraft } from './routeDraft'
import { fetchMySubmissions, submitDraft } from './submissionApi'

/**
 * Sends a draft so that one contribution comes of it, however often the answer is lost. `remember` keeps what tells a
 * later try that it arrived, and has to be done before it leaves.
 */
export async function submitContribution(
  accessToken: string,
  draft: RouteDraft,
  remember: (sent: RouteDraft['sent']) => Promise<void>,
): Promise<void> {
  if (draft.submissionId) {
    await submitDraft(accessToken, draft)
    return
  }
  const { items } = await fetchMySubmissions(accessToken)
  const { sent } = draft
  const arrived =
    sent &&
    items.find(
      ({ id, name, status }) =>
        sent.names.includes(name) &&
        !sent.knownIds.includes(id) &&
        // What came to nothing may be offered again.
        status !== 'withdrawn' &&
        status !== 'rejected',
    )
  if (arrived) {
    // What was written since goes nowhere any more, so the draft stays.
    if (!isUnderReview(arrived)) throw new Error('这条路线之前已经提交成功，并且采纳了。草稿不需要的话可以删掉。')
    await submitDraft(accessToken, { ...draft, submissionId: arrived.id })
    return
  }
  await remember({
    names: [...(sent?.names ?? []), draft.name.trim()],
    knownIds: sent?.knownIds ?? items.map(({ id }) => id),
  })
  await submitDraft(accessToken, draft)
}
