// @vitest-environment happy-dom
import { cleanup, render, screen } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'
import { useWorkbenchStore } from '@/events/workbenchStore'
import { useAuthStore } from '@/session/authStore'
import type { ExecutionStatus } from '../executionState'
import { useExecutionStore } from '../executionStore'
import { MissingRoadbook } from './MissingRoadbook'

// Empty objects take the place of the platform's permission and location modules, so that the
// imports below the component don't load native code in happy-dom.
vi.mock('@/platform/permissions', () => ({}))
vi.mock('@/platform/sensors/location', () => ({}))

afterEach(cleanup)

// Each row gives the status, the event of the context or null for no context, the title expected
// and the downloads expected.
test.each([
  ['running', 'event', '本赛段的路书不在手机上', [['token', 'event', 'stage']]],
  ['not_downloaded', null, '还没有本地路书', []],
] as const)('%s: the roadbook of a stage that is driven can be fetched here', (status, eventId, title, downloads) => {
  const downloadStageRoadbook = vi.fn(async () => {})
  const context = eventId && ({ eventId, stageId: 'stage' } as never)
  // Without a session the key would do nothing, as the download needs an access token.
  useAuthStore.setState({ session: { accessToken: 'token', user: { id: 'lin' } } as never })
  useWorkbenchStore.setState({ downloadStageRoadbook })
  useExecutionStore.setState(({ execution }) => ({
    execution: { ...execution, status: status as ExecutionStatus, context },
  }))
  render(<MissingRoadbook />)
  expect(screen.getByRole('heading').textContent).toBe(title)
  // queryByRole gives null where the key is absent, so the second row presses nothing and expects
  // no call.
  screen.queryByRole('button', { name: '马上下载' })?.click()
  expect(downloadStageRoadbook.mock.calls).toEqual(downloads)
})
