// @vitest-environment happy-dom
import { render, screen } from '@testing-library/react'
import { expect, onTestFinished, test, vi } from 'vitest'
import { unreadOf } from '@/messaging/notifications/notificationStore'
import { outcomeOf, watch } from '@/server/answers'
import { LINYUAN, signIn } from '../../../test/accounts'
import { devServer } from '../../../test/devServer'
import { useUnreadNotices } from './useUnreadNotices'

const Badge = () => <p role="status">{useUnreadNotices()}</p>

test('what the organiser writes is counted while the tabs stay in front, and what it may be about asked for', async () => {
  vi.useFakeTimers({ shouldAdvanceTime: true })
  onTestFinished(() => void vi.useRealTimers())
  await signIn(LINYUAN)
  render(<Badge />)
  await screen.findByText('2')
  const load = vi.fn(async () => {})
  // Watched without an interval of its own. The first call comes from watching; the second is
  // expected only after the new notice.
  watch({ key: 'results everybody', load }, () => {})
  await vi.advanceTimersByTimeAsync(60_000)
  // Its answer takes real time, which the clock of the test must not overtake.
  await vi.waitFor(() => expect(outcomeOf(unreadOf('').key).isAsked).toBe(false))
  // Checked before the broadcast: the notices that were there from the start must not have caused
  // another load.
  expect(load).toHaveBeenCalledOnce()

  devServer().state.notices.broadcast('成绩已公布', 'SS1 的成绩可以看了。')
  // Another minute on the fake clock gives the count time to be asked for again, from 2 to 3.
  await vi.advanceTimersByTimeAsync(60_000)
  await screen.findByText('3')
  await vi.waitFor(() => expect(load).toHaveBeenCalledTimes(2))
})
