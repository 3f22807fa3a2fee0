/*
 * Lets the desk play the operator: it lists what waits for review, takes decisions, and causes
 * trouble with stories. Stories and routes come from two stores and are brought into one shape,
 * with ids as text. A decision is passed on by its kind.
 */
import type { DevState } from '../state'
import { open } from '../wire/routes'
import { nullable, oneOf, record, text } from '../wire/rules'
import { isOpen } from './contributions'

/** What waits for the operator, whose part the desk plays: stories for the website, and routes. */
export const waitingReviews = ({ siteSubmissions, contributions, accounts }: DevState) => {
  // An unknown user gives an empty name rather than an error.
  const driver = (userId: string) => accounts.byId(userId)?.displayName ?? ''
  return [
    ...siteSubmissions
      .list()
      .filter(({ status }) => status === 'pending')
      .map(({ id, userId, title }) => ({ kind: 'story', id: String(id), driver: driver(userId), name: title })),
    ...contributions
      .list()
      .filter((one) => isOpen(one) && one.status === 'pending')
      .map(({ id, userId, route }) => ({ kind: 'route', id, driver: driver(userId), name: route.name })),
  ]
}

const decision = record({
  kind: oneOf('story', 'route'),
  id: text,
  decision: oneOf('adopted', 'needs_info', 'rejected'),
})

export const reviewRoutes = [
  open('PUT /dev/reviews', { body: decision }, ({ state, body }) => {
    // A story is told only whether it was adopted, so needs_info and rejected come to the same for
    // it.
    if (body.kind === 'route') state.contributions.decide(body.id, body.decision)
    else state.siteSubmissions.decide(body.id, body.decision === 'adopted')
    // Answers with what still waits after the decision.
    return waitingReviews(state)
  }),
  open('PUT /dev/stories', { body: record({ failure: nullable(text) }) }, ({ state, body }) => {
    state.stories.nextFailure = body.failure
    return {}
  }),
  open('POST /dev/stories/edit', {}, ({ state }) => {
    state.stories.editElsewhere()
    return {}
  }),
]
