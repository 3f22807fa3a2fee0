import { correctedNow } from '../clock/clockStore'
import { isToolFixFresh } from '../toolLocation'
import { useToolsStore } from '../toolsStore'
import { readRegularity } from './readings'
import { aheadM } from './sectionPath'

/** How the section stands. Time runs on between two positions, so the distance has to as well. */
export function readSection(now: number = correctedNow()) {
  const { regularity, path, trip } = useToolsStore.getState()
  return {
    ...readRegularity(regularity, now, aheadM(path, now) * trip.factor),
    /** Else the distance stands still, and the deviation says nothing about the driving. */
    isMeasured: isToolFixFresh(path.exact, now),
  }
}
