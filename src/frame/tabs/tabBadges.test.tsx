// @vitest-environment happy-dom
import { render, screen } from '@testing-library/react'
import { expect, onTestFinished, test, vi } from 'vitest'
import { unreadOf } from '@/messaging/notifications/notificationStore'
import { forgetAnswers, outcomeOf, watch } from '@/server/answers'
import { LINYUAN, signIn } from '../../../test/accounts'
import { devServer } from '../../../test/devServer'
import { location } from '../../../test/expoRouter'
import { NotificationBootstrap } from '../workers/NotificationBootstrap'
import { useNewResult, useUnreadNotices } from './tabBadges'

const Dot = () => <p>{useNewResult() && '有新成绩'}</p>
const Badge = () => <p role="status">{useUnreadNotices()}</p>

test('what the organiser writes is counted while the tabs stay in front, and what it may be about asked for', async () => {
  // The fake clock also runs on with real time, so that findByText and waitFor can poll without
  // being advanced by hand.
  vi.useFakeTimers({ shouldAdvanceTime: true })
  onTestFinished(() => void vi.useRealTimers())
  await signIn(LINYUAN)
  location.pathname = '/trips'
  render(<Badge />)
  render(<NotificationBootstrap />)
  await screen.findByText('2')
  const load = vi.fn(async () => {})
  // Stands for whatever else is in sight. Its own interval is ten minutes and the test advances
  // two, so a second load has to come from the higher count.
  watch({ key: 'results', whose: null, load, everyMs: 600_000 }, () => {})
  await vi.advanceTimersByTimeAsync(60_000)
  // Its answer takes real time, which the clock of the test must not overtake.
  await vi.waitFor(() => expect(outcomeOf(unreadOf('')).isAsked).toBe(false))
  // The step from 0 to the first count of 2 must not ask for everything again: keepCounted ignores
  // rises until its question has been answered once.
  expect(load).toHaveBeenCalledOnce()

  // Raises the count from 2 to 3, which the next asking finds.
  devServer().state.notices.broadcast('成绩已公布', 'SS1 的成绩可以看了。')
  await vi.advanceTimersByTimeAsync(60_000)
  await screen.findByText('3')
  await vi.waitFor(() => expect(load).toHaveBeenCalledTimes(2))
})

// Two is one request on mounting and one when the network returns. On the roadbook page neither
// question is watched, so both stay at 0.
test.each([
  ['/trips', 2],
  ['/stage-complete', 2],
  ['/roadbook-mode', 0],
])('results and notices are asked for on %s when the network returns %i times', async (path, times) => {
  const { state } = devServer()
  await signIn(LINYUAN)
  state.requests = []
  location.pathname = path
  render(<Dot />)
  render(<NotificationBootstrap />)
  const asked = () => ['/results/overview', '/notifications/unread-count'].map((one) => state.requestsTo(one).length)
  // The code for both has to come first.
  await vi.dynamicImportSettled()
  // The first answers are asked for before the network returns, so that the two rounds can be told
  // apart.
  await vi.waitFor(() => expect(asked()).toEqual(times === 0 ? [0, 0] : [1, 1]))
  window.dispatchEvent(new Event('online'))
  // A fixed wait, since for 0 there is no request to wait for, and a surplus one would have time
  // to show.
  await new Promise((go) => setTimeout(go, 500))
  expect(asked()).toEqual([times, times])
})

test('who comes back to the tabs from a stage loads the notices anew, and the long list of results not', async () => {
  const { state } = devServer()
  await signIn(LINYUAN)
  forgetAnswers()
  state.requests = []
  const visit = async (path: string) => {
    location.pathname = path
    // The new key mounts the component afresh, which ends the old watches and starts those of the
    // new path.
    page.rerender(<NotificationBootstrap key={path} />)
    await new Promise((go) => setTimeout(go, 300))
  }
  const page = render(<NotificationBootstrap />)
  for (const path of ['/trips', '/roadbook-mode', '/trips']) await visit(path)
  const asked = ['/results/overview', '/notifications/unread-count'].map((one) => state.requestsTo(one).length)
  // Both are asked for on the first visit and neither on the stage. On the way back only the count
  // is: the results rest for their whole interval.
  expect(asked).toEqual([1, 2])
})
