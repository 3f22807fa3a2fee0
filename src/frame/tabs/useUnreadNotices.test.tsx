// @vitest-environment happy-dom
import { render, screen } from '@testing-library/react'
import { onTestFinished, test, vi } from 'vitest'
import { LINYUAN, signIn } from '../../../test/accounts'
import { devServer } from '../../../test/devServer'
import { useUnreadNotices } from './useUnreadNotices'

const Badge = () => <p role="status">{useUnreadNotices()}</p>

test('what the organiser writes is counted while the tabs stay in front', async () => {
  vi.useFakeTimers({ shouldAdvanceTime: true })
  onTestFinished(() => void vi.useRealTimers())
  await signIn(LINYUAN)
  render(<Badge />)
  await screen.findByText('2')
  devServer().state.notices.broadcast('SS2 推迟', '大风，请先回营地。')
  await vi.advanceTimersByTimeAsync(60_000)
  await screen.findByText('3')
})
