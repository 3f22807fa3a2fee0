import { useEffect, useState } from 'react'
import { useIngestionStore } from '@/capture/ingestionStore'
import { useWorkbenchStore } from '@/events/workbenchStore'
import { shouldKeepCollecting } from '../executionState'
import { useExecutionStore } from '../executionStore'
import { selectDrivenRoadbook } from './drivenRoadbook'
import { NO_READINGS, type Readings, SampleLoop } from './sampleLoop'

const SILENCE_CHECK_MS = 2000

/** The GPS stops with a sign-out, but the run goes on when its driver is back. After a cold start the resume sees to it. */
function resumeRecording(): void {
  const { execution, isHydrated } = useExecutionStore.getState()
  const { trackId, resumeCollecting } = useIngestionStore.getState()
  const isOwn = execution.context?.trackId === trackId
  if (isHydrated && isOwn && shouldKeepCollecting(execution.status)) void resumeCollecting()
}

/** Drives the stage on with every fix, for as long as the screen that asks is open. */
export function useReadings(): Readings {
  const [readings, setReadings] = useState(NO_READINGS)
  useEffect(() => {
    const loop = new SampleLoop(setReadings)
    const take = () => {
      const { execution, isHydrated } = useExecutionStore.getState()
      // A page that was loaded anew stands here before its run is back.
      if (!isHydrated) return
      loop.take(useIngestionStore.getState().lastPoint, selectDrivenRoadbook(useWorkbenchStore.getState(), execution))
    }
    take()
    loop.checkSilence()
    resumeRecording()
    const stop = useIngestionStore.subscribe((state, before) => {
      if (state.lastPoint !== before.lastPoint) take()
    })
    const timer = setInterval(() => loop.checkSilence(), SILENCE_CHECK_MS)
    return () => {
      stop()
      clearInterval(timer)
    }
  }, [])
  return readings
}
