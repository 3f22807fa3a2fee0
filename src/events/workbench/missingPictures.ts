import { phaseOfLiveTrack, runOfLiveTrack } from '@/capture/track/trackBinding'
import { growingWaits } from '@/platform/growingWaits'
import { askedDownload, type Download, ownDownload, whileAsked } from '../roadbook/downloadOrder'
import { completeRoadbook } from '../roadbook/roadbookCache'
import type { RoadbookDocument } from '../roadbook/roadbookDocument'
import { countMissingPictures } from '../roadbook/roadbookPictures'
import { isOver } from './eventRoadbooks'
import { showStored } from './hydration'
import { nextVersionOf, workbenchState } from './workbenchState'

// A weak network leaves roadbooks without some of their pictures. They can be driven by, and the rest follows.

/** Resolves to whether it has more of them now. */
async function complete(roadbook: RoadbookDocument, order: Download): Promise<boolean> {
  const { stage, event } = roadbook
  const userId = workbenchState.getState().activeUserId
  // While the files are being read it is nobody's.
  if (userId === null) return false
  const stored = await completeRoadbook(roadbook, userId, { order, nextVersion: () => nextVersionOf(roadbook) })
  if (stage) await showStored('stageRoadbookCache', stage.id, stored, userId)
  else await showStored('roadbookCache', event.eventId, stored, userId)
  return countMissingPictures(stored) < countMissingPictures(roadbook)
}

/** For somebody who asks, also after a full disk. */
export const fetchMissingPictures = (roadbook: RoadbookDocument): Promise<boolean> =>
  whileAsked(() => complete(roadbook, askedDownload())).catch(() => false)

const waits = growingWaits()
const keyOf = ({ stage, event }: RoadbookDocument) => stage?.id ?? event.eventId

/** A stage that is being driven has the network for itself, and what is over needs none. */
const isItsTurn = ({ stage, event }: RoadbookDocument) =>
  phaseOfLiveTrack() === 'driven' ? runOfLiveTrack()?.stageId === stage?.id : !isOver(event)

/** After a full disk nothing comes by itself. */
const isDue = (roadbook: RoadbookDocument) =>
  countMissingPictures(roadbook) > 0 && !roadbook.isDiskFull && isItsTurn(roadbook) && waits.isOver(keyOf(roadbook))

async function bringAll(): Promise<void> {
  for (;;) {
    const { stageRoadbookCache, roadbookCache } = workbenchState.getState()
    const roadbook = [...Object.values(stageRoadbookCache), ...Object.values(roadbookCache)].find(isDue)
    if (!roadbook) return
    const hasMore = await complete(roadbook, ownDownload(false)).catch(() => false)
    if (!hasMore) waits.failed(keyOf(roadbook))
  }
}

let pass: Promise<void> | null = null

/** One roadbook after another. `isTimed`: only the clock asks for it, so that what has failed may wait longer than that. */
export function bringMissingPictures({ isTimed = false } = {}): Promise<void> {
  if (!isTimed) waits.beginAnew()
  pass ??= bringAll().finally(() => {
    pass = null
  })
  return pass
}
