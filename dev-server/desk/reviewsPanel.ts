import { byId, element, tell } from './controls'

export interface WaitingReview {
  kind: 'story' | 'route'
  id: string
  driver: string
  name: string
}

function decision(label: string, { kind, id, name }: WaitingReview, decided: string): HTMLButtonElement {
  const button = document.createElement('button')
  button.type = 'button'
  button.className = 'plain'
  button.textContent = label
  button.title = name
  button.addEventListener('click', () => void tell('PUT', 'reviews', { kind, id, decision: decided }))
  return button
}

/** The desk decides in the operator's place what is published. */
export function drawReviews(reviews: WaitingReview[]): void {
  byId('reviews').replaceChildren(
    ...reviews.map((review) => {
      const row = document.createElement('li')
      row.append(element('span', `${review.driver} · ${review.name}`), decision('通过', review, 'adopted'))
      if (review.kind === 'route') row.append(decision('要补充', review, 'needs_info'))
      row.append(decision('拒绝', review, 'rejected'))
      return row
    }),
  )
  if (reviews.length === 0) byId('reviews').append(element('li', '没有等待审核的投稿。'))
}

/** What may happen to a story while somebody works on it. */
export function storyButtons(): void {
  byId('edit-story').addEventListener('click', () => void tell('POST', 'stories/edit'))
  byId('fail-story').addEventListener('click', () => {
    void tell('PUT', 'stories', { failure: '这一程的记录太少，写不成故事。' })
  })
}
