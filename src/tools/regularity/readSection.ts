import { correctedNow } from '../clock/clockStore'
import { isToolFixFresh } from '../toolLocation'
import { useToolsStore } from '../toolsStore'
import { readRegularity } from './readings'
import { aheadM } from './sectionPath'

/** How far the car is beyond the measured distance, calibrated. */
export function carriedM(now: number): number {
  const { path, trip } = useToolsStore.getState()
  return aheadM(path, now) * trip.factor
}

/** How the section stands. Time runs on between two positions, so the distance has to as well. */
export function readSection(now: number = correctedNow()) {
  const { regularity, path } = useToolsStore.getState()
  return {
    ...readRegularity(regularity, now, carriedM(now)),
    /** Without exact positions the distance stands still, and the deviation says nothing about the driving. */
    isMeasured: isToolFixFresh(path.exact, now),
  }
}
