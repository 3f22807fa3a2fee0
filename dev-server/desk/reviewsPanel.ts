/*
 * Draws the contributions that wait for a decision and sends each decision to the server. A press
 * changes nothing in the list itself: the row goes once serverPanel reads a state without it and
 * calls drawReviews again. storyButtons attaches its handlers on each call, so a second call would
 * send every press twice.
 */
import { button, byId, element, tell } from './controls'
import type { Words } from './words'

export interface WaitingReview {
  kind: 'story' | 'route'
  id: string
  driver: string
  name: string
}

const decision = (label: Words, { kind, id }: WaitingReview, decided: string) =>
  button(label, () => void tell('PUT', 'reviews', { kind, id, decision: decided }))

/** The desk decides in the operator's place what is published. */
export function drawReviews(reviews: WaitingReview[]): void {
  byId('reviews').replaceChildren(
    ...reviews.map((review) => {
      const row = document.createElement('li')
      row.append(element('span', `${review.driver} · ${review.name}`), decision(['通过', 'Accept'], review, 'adopted'))
      // A story is either taken or refused; only a route can be sent back with needs_info.
      if (review.kind === 'route') row.append(decision(['要补充', 'Ask for more'], review, 'needs_info'))
      row.append(decision(['拒绝', 'Refuse'], review, 'rejected'))
      return row
    }),
  )
  if (reviews.length === 0)
    byId('reviews').append(element('li', ['没有等待审核的投稿。', 'Nothing waits for a review.']))
}

/** What may happen to a story while somebody works on it. */
export function storyButtons(): void {
  byId('edit-story').addEventListener('click', () => void tell('POST', 'stories/edit'))
  byId('fail-story').addEventListener('click', () => {
    void tell('PUT', 'stories', { failure: '这一程的记录太少，写不成故事。' })
  })
}
