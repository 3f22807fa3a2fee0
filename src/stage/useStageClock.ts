import { useContext, useEffect, useState } from 'react'
import { stageNow } from '@/events/serverClock'
import { onAppStateChange } from '@/platform/appState'
import { now, onTimeSet } from '@/platform/clock'
import { InFront } from '@/platform/store'

const FAST_MS = 1000
const SLOW_MS = 30_000

/**
 * The time for a page that counts down to a start: every second while it matters, else twice a minute. `momentOf` names
 * the moment that must not fall between two ticks. Stages' offsets to the server's clock are added to this time.
 */
export const useStageClock = (
  isFast: (time: number) => boolean,
  momentOf: (time: number) => number | null = () => null,
): number => useTicks(stageNow, isFast, momentOf)

/** The phone's own time, for the day and the hour. */
export const usePhoneClock = (): number => useTicks(now, never, noMoment)

const never = () => false
const noMoment = () => null

function useTicks(
  read: () => number,
  isFast: (time: number) => boolean,
  momentOf: (time: number) => number | null,
): number {
  const [time, setTime] = useState(read)
  const period = isFast(time) ? FAST_MS : SLOW_MS
  const moment = momentOf(time)
  const isInFront = useContext(InFront)
  useEffect(() => {
    if (!isInFront) return
    const tick = () => setTime(read())
    tick()
    const timer = setInterval(tick, period)
    // In the background no timer runs.
    const stopWatching = onAppStateChange((state) => state === 'active' && tick())
    const stopListening = onTimeSet(tick)
    return () => {
      clearInterval(timer)
      stopWatching()
      stopListening()
    }
  }, [read, period, isInFront])
  // biome-ignore lint/correctness/useExhaustiveDependencies: with each tick anew, since the clock may be set right meanwhile.
  useEffect(() => {
    if (moment === null || !isInFront) return
    const timer = setTimeout(() => setTime(moment), Math.max(0, moment - read()))
    return () => clearTimeout(timer)
  }, [read, moment, isInFront, time])
  return time
}
