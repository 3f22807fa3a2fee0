import { phaseOfLiveTrack, runOfLiveTrack } from '@/capture/track/trackBinding'
import { growingWaits } from '@/platform/growingWaits'
import { currentAccessToken } from '@/session/signedInUser'
import { askedDownload, type Download, ownDownload, whileAsked } from '../roadbook/downloadOrder'
import { completeRoadbook } from '../roadbook/roadbookCache'
import type { RoadbookDocument } from '../roadbook/roadbookDocument'
import { countMissingPictures } from '../roadbook/roadbookPictures'
import { downloadStageRoadbook } from './downloads'
import { isOver } from './eventRoadbooks'
import { cacheOwner, showStored } from './hydration'
import { nextVersionOf, workbenchState } from './workbenchState'

// On a weak network a roadbook arrives without some of its pictures. One can drive by it, and the pictures follow by
// themselves. So does a whole roadbook that the phone has lost while its stage is driven: the driver has no hand free.

/** Fetches the pictures that the roadbook lacks. Resolves to whether some have come. */
async function complete(roadbook: RoadbookDocument, order: Download): Promise<boolean> {
  const { stage, event } = roadbook
  const userId = workbenchState.getState().activeUserId
  if (userId === null) return false
  const stored = await completeRoadbook(roadbook, userId, { order, nextVersion: () => nextVersionOf(roadbook) })
  if (stage) await showStored('stageRoadbookCache', stage.id, stored, userId)
  else await showStored('roadbookCache', event.eventId, stored, userId)
  return countMissingPictures(stored) < countMissingPictures(roadbook)
}

/** For a user who asks for them, also after a full disk. */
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

/** The chosen stage's roadbook comes first: that stage may start now. */
function nextDue(): RoadbookDocument | undefined {
  const { stageRoadbookCache, roadbookCache, selectedStageId } = workbenchState.getState()
  const chosen = stageRoadbookCache[selectedStageId ?? '']
  const all = [...Object.values(stageRoadbookCache), ...Object.values(roadbookCache)]
  return chosen && isDue(chosen) ? chosen : all.find(isDue)
}

async function bringDriven(): Promise<void> {
  const run = phaseOfLiveTrack() === 'driven' ? runOfLiveTrack() : null
  const accessToken = currentAccessToken()
  const isThere = (stageId: string) => stageId in workbenchState.getState().stageRoadbookCache
  if (!run || !accessToken || isThere(run.stageId) || !waits.isOver(run.stageId)) return
  await downloadStageRoadbook(accessToken, run.eventId, run.stageId)
  if (!isThere(run.stageId)) waits.failed(run.stageId)
}

async function bringAll(): Promise<void> {
  // Until the files are read nobody knows what is missing.
  if (!(await cacheOwner())) return
  await bringDriven()
  for (;;) {
    const roadbook = nextDue()
    if (!roadbook) return
    // A stage that begins meanwhile needs the network, and its own pictures first.
    const order = ownDownload(false, () => nextDue() === roadbook)
    const hasMore = await complete(roadbook, order).catch(() => false)
    if (hasMore) waits.succeeded(keyOf(roadbook))
    // Each roadbook has one try in a pass, whatever came of it.
    waits.failed(keyOf(roadbook))
  }
}

let pass: Promise<void> | null = null

/** Brings one roadbook after another. `isTimed`: nobody asks but the clock, so what has failed before may wait longer. */
export function bringWhatIsMissing({ isTimed = false } = {}): Promise<void> {
  if (!isTimed) waits.beginAnew()
  pass ??= bringAll().finally(() => {
    pass = null
  })
  return pass
}
