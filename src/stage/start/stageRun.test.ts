// @vitest-environment happy-dom
import { expect, test } from 'vitest'
import { useIngestionStore } from '@/capture/ingestionStore'
import { useExecutionStore } from '@/execution/executionStore'
import { beginOwnTrack } from './stageRun'

const trackId = () => useIngestionStore.getState().trackId

/** The track for a check by this roadbook version, which then is on the server. */
function checkBy(version: string): string {
  beginOwnTrack(version)
  useIngestionStore.setState({ remoteTrackReady: true })
  return trackId()
}

test('a stage has a track of its own, and another one after its roadbook was replaced', () => {
  useExecutionStore.getState().dispatch({ type: 'roadbook_downloaded' })
  useIngestionStore.setState({ remoteTrackReady: true })
  const wayThere = trackId()
  const first = checkBy('v1')
  expect(first).not.toBe(wayThere)
  expect(checkBy('v1')).toBe(first)
  expect(checkBy('v2')).not.toBe(first)
})
