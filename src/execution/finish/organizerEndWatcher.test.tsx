// @vitest-environment happy-dom
import { act, cleanup, render } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'
import { useIngestionStore } from '@/capture/ingestionStore'
import { useExecutionStore } from '../executionStore'
import { OrganizerEndWatcher } from './OrganizerEndWatcher'

vi.mock('@/ui/cues', () => ({ warningFeedback: () => {} }))

afterEach(cleanup)

// The second case names a track other than the bound one, so the run stays unmarked; the notice is
// used up in both.
test.each([
  ['track-1', true],
  ['track-of-before', undefined],
])('a run that was just being ended here and goes on elsewhere is known as such: %s', async (trackId, isHandedOver) => {
  // The store outlives a case, so the mark of the first is taken out here; otherwise the second
  // would find it already true.
  useExecutionStore.setState(({ execution: { isHandedOver: _, ...execution } }) => ({
    execution: { ...execution, status: 'syncing', context: { trackId: 'track-1' } as never },
  }))
  render(<OrganizerEndWatcher />)
  await act(async () => useIngestionStore.setState({ handedOverTrackId: trackId }))
  expect(useExecutionStore.getState().execution).toMatchObject({ status: 'syncing' })
  expect(useExecutionStore.getState().execution.isHandedOver).toBe(isHandedOver)
  expect(useIngestionStore.getState().handedOverTrackId).toBeNull()
})
