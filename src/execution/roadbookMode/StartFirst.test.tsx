// @vitest-environment happy-dom
import { cleanup, render } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'
import { ingestionRuntime, newLiveTrack } from '@/capture/track/ingestionRuntime'
import { useWorkbenchStore } from '@/events/workbenchStore'
import { router } from '../../../test/expoRouter'
import type { ExecutionStatus } from '../executionState'
import { useExecutionStore } from '../executionStore'
import { RoadbookModeScreen } from './RoadbookModeScreen'

// A plain text in place of the driving page, so the test can tell by the text alone which page was
// drawn.
vi.mock('./LiveRoadbook', () => ({ LiveRoadbook: () => 'driving' }))
// The runtime is one object shared by all rows, so a track left in it would decide the next row
// too.
afterEach(() => {
  cleanup()
  Object.assign(ingestionRuntime, { track: newLiveTrack(), currentSource: null })
})

const CHECKED = { awaitsStartOf: 'v1' }

// A ready stage is sent to its start page while the track carries the mark, also when it continues
// another track. Without the mark, or once running, the roadbook is shown.
test.each<[ExecutionStatus, string, Partial<typeof ingestionRuntime.track>]>([
  ['ready', '', CHECKED],
  ['ready', '', { ...CHECKED, continuesTrackId: 'track-of-another-phone' }],
  ['ready', 'driving', {}],
  ['running', 'driving', {}],
])('who comes to the roadbook of a stage that is %s finds “%s” while %o is recorded', (status, shown, track) => {
  router.replace.mockClear()
  Object.assign(ingestionRuntime, { track: { ...newLiveTrack(), ...track }, currentSource: {} })
  // Another event and stage than those of the context below, so the test sees whether the
  // selection was moved.
  useWorkbenchStore.setState({ selectedEventId: 'rocks', selectedStageId: 'rocks-1' })
  useExecutionStore.setState(({ execution }) => ({
    execution: { ...execution, status, context: { eventId: 'dunes', stageId: 'dunes-1' } as never },
  }))
  const { container } = render(<RoadbookModeScreen preview={false} />)
  expect(container.textContent).toBe(shown)
  // A stage starts on its own page, whichever is selected.
  const isSentThere = shown === ''
  // Exactly one redirect, or none at all.
  expect(router.replace.mock.calls).toEqual(isSentThere ? [['/stage-start']] : [])
  expect(useWorkbenchStore.getState().selectedStageId).toBe(isSentThere ? 'dunes-1' : 'rocks-1')
})
