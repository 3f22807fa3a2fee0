/*
 * Lets the operator's side be played over HTTP: one route answers the latest feedback, the other
 * sets which app update is offered.
 */
import { Refusal } from '../wire/answers'
import { open } from '../wire/routes'
import { nullable, oneOf, record, text } from '../wire/rules'

const answer = record({
  reply: nullable(text),
  status: oneOf('new', 'confirmed', 'planned', 'done', 'declined'),
})

/** What the operator does, for the desk and for journeys. */
export const supportControls = [
  open('PUT /dev/feedback', { body: answer }, ({ state, body }) => {
    // New feedback is put at the front of the list, so the first entry is the latest, whoever
    // wrote it.
    const [latest] = state.feedback.all
    if (!latest) throw new Refusal(404, 'nobody has written anything')
    state.feedback.answer(latest, body)
    return {}
  }),
  open('PUT /dev/update', { body: record({ update: oneOf('none', 'remind', 'force') }) }, ({ state, body }) => {
    state.versions.offer(body.update)
    return body
  }),
]
