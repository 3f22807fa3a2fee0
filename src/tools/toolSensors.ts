import { acquireSystemGnss, fixToLocation, pickLocationOrigin } from '@/capture/sources/systemGnss'
import { monotonicNow } from '@/platform/monotonicClock'
import { watchPosition } from '@/platform/sensors/location'
import { acquireClock } from './clock/clockStore'
import { createShared } from './shared'
import { useToolsStore } from './toolsStore'

/** Watches positions and the right time until the returned function is called. */
function start(): () => void {
  const { onLocation } = useToolsStore.getState()
  const startedAt = monotonicNow()
  let lastFusedAt: number | null = null
  let isOver = false
  const releaseClock = acquireClock()
  // The receiver's own fixes fill the silence of the system's service.
  const releaseGnss = acquireSystemGnss((event) => {
    if (event.kind !== 'fix' || pickLocationOrigin({ startedAt, lastFusedAt, now: monotonicNow() }) !== 'system') return
    const position = fixToLocation(event)
    if (position) onLocation(position, 'system')
  })
  const watching = watchPosition(
    (position) => {
      if (isOver) return
      lastFusedAt = monotonicNow()
      onLocation(position)
    },
    () => {},
  ).catch(() => null)
  return () => {
    isOver = true
    void watching.then((stop) => stop?.())
    releaseGnss()
    releaseClock()
  }
}

/** One watch for all tools: it runs until every holder has called the function that it got. */
export const acquireToolSensors = createShared(start).acquire
