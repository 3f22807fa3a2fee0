// @vitest-environment happy-dom
import { act, fireEvent, render, screen } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import { lostByReload } from '@/platform/withoutReload'
import { useLiveJourney } from '../../liveJourney'
import { normalizeTrip } from '../../trip/exploreTrip'
import { AnswerSheet } from './AnswerSheet'

// Follows a draft through its life: typed, kept while no sheet is mounted, and dropped with the
// trip.
test('an answer that was begun is there again after a tap beside the sheet, until the trip is over', () => {
  const { points } = normalizeTrip({ points: [{ point_key: 'p', task: { task_type: 'answer', name: '几艘船？' } }] })
  const [point] = points
  if (!point?.task) throw new Error('No task')
  const onSkip = vi.fn()
  // Each call mounts a new sheet, so the second can know the text only from the store outside the
  // component.
  const open = () => render(<AnswerSheet point={point as never} onSubmit={() => {}} onSkip={onSkip} />)
  const sheet = open()
  fireEvent.change(screen.getByLabelText('几艘船？', { selector: 'textarea' }), { target: { value: '七艘' } })
  fireEvent.click(screen.getByLabelText('关闭'))
  expect(onSkip).toHaveBeenCalled()
  sheet.unmount()
  open()
  expect(screen.getByDisplayValue('七艘')).toBeTruthy()
  expect(lostByReload()).not.toBe('')

  // With `live` at null the subscription in the sheet's module drops the drafts, and a reload has
  // nothing left to lose.
  act(() => useLiveJourney.setState({ live: null }))
  expect(lostByReload()).toBe('')
})
