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

// Unmounts the hook of each row. One that stayed mounted would react to the store changes of the
// next row and call the shared mock as well.
afterEach(cleanup)

const NO_STAGE = { stageId: null, roadbookVersionId: null, isOpen: false }

// The cached roadbook is that of s1 under dunes. So s2 finds none, and s1 under rocks finds one of
// another event: both give no stage. The context is open only without a selected event while the
// events are loading.
test.each([
  ['dunes', 's1', 'loading', { stageId: 's1', roadbookVersionId: 'v1', isOpen: false }],
  ['dunes', 's2', 'ready', NO_STAGE],
  ['rocks', 's1', 'ready', NO_STAGE],
  // After the first sign-in the user's events are still on their way.
  [null, null, 'loading', { ...NO_STAGE, isOpen: true }],
  [null, null, 'ready', NO_STAGE],
] as const)(
  'a track under %s with stage %s selected, events %s',
  (selectedEventId, selectedStageId, eventsStatus, expected) => {
    useAuthStore.setState({ session: { user: { id: USER } } as never })
    const stageRoadbookCache = { s1: ROADBOOK as never }
    // The restored, cached and signed-in user must all be the same, or the effect returns before
    // it sets a context.
    useWorkbenchStore.setState({
      cacheHydrated: true,
      activeUserId: USER,
      selectedEventId,
      selectedStageId,
      eventsStatus,
      stageRoadbookCache,
    })
    renderHook(() => useTrackContext(USER))
    expect(setTrackContext).toHaveBeenLastCalledWith({ userId: USER, eventId: selectedEventId, ...expected })
  },
)
