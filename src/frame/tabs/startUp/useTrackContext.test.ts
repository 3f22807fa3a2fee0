// @vitest-environment happy-dom
import { cleanup, renderHook } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'
import { useWorkbenchStore } from '@/events/workbenchStore'
import { useAuthStore } from '@/session/authStore'
import { useTrackContext } from './useTrackContext'

const setTrackContext = vi.hoisted(() => vi.fn())
vi.mock('@/capture/ingestionStore', () => ({ useIngestionStore: { getState: () => ({ setTrackContext }) } }))

const USER = 'user-linyuan'
const ROADBOOK = { event: { eventId: 'dunes' }, stage: { id: 's1' }, currentVersion: { id: 'v1' } }

afterEach(cleanup)

test.each([
  ['dunes', 's1', { stageId: 's1', roadbookVersionId: 'v1' }],
  ['dunes', 's2', { stageId: null, roadbookVersionId: null }],
  ['rocks', 's1', { stageId: null, roadbookVersionId: null }],
])('a track under %s with stage %s selected', (selectedEventId, selectedStageId, expected) => {
  useAuthStore.setState({ session: { user: { id: USER } } as never })
  const stageRoadbookCache = { s1: ROADBOOK as never }
  useWorkbenchStore.setState({
    cacheHydrated: true,
    activeUserId: USER,
    selectedEventId,
    selectedStageId,
    stageRoadbookCache,
  })
  renderHook(() => useTrackContext(USER))
  expect(setTrackContext).toHaveBeenLastCalledWith({ userId: USER, eventId: selectedEventId, ...expected })
})
