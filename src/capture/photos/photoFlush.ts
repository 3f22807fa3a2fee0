import { now } from '@/platform/clock'
import { monotonicNow } from '@/platform/monotonicClock'
import { connectionType } from '@/platform/network'
import { isOthersSession } from '@/session/signedInUser'
import { useIngestionStore } from '../ingestionStore'
import { phaseOfLiveTrack } from '../track/trackBinding'
import type { JourneyPhoto } from './journeyPhoto'
import { deleteJourneyPhotoOnServer, setJourneyPhotoStarredOnServer, uploadJourneyPhoto } from './photoApi'
import { addDeletion, changePhoto, changePhotos, findPhoto, photoState } from './photoState'
import { applyUploadOutcome, backoffMs, nextPhotoToUpload, type UploadConditions, uploadGate } from './photoUpload'
import { stageTracks } from './stageTracks'

/** The tracks that still have points or waypoints to send. */
function tracksWithPendingData(): string[] {
  const { pendingJourneyTrackIds, pointsQueued, trackId } = useIngestionStore.getState()
  return [...pendingJourneyTrackIds, ...(pointsQueued > 0 ? [trackId] : []), ...stageTracks.waiting]
}

const isConsentedTo = ({ status, consentAt }: JourneyPhoto) => status === 'ready' && consentAt !== null

let pass: Promise<void> | null = null

/** How long a yes to mobile data holds after its last photo: enough for another try, and for a tunnel. */
const ASKED_FOR_MS = 600_000
const NEVER = Number.NEGATIVE_INFINITY
let askedAt = NEVER

const conditions = async (): Promise<UploadConditions> => ({
  network: await connectionType().catch(() => 'unknown' as const),
  // Nothing else may use the network then.
  executingTrackId: phaseOfLiveTrack() === 'driven' ? useIngestionStore.getState().trackId : null,
  tracksWithPendingData: tracksWithPendingData(),
  wifiOnly: photoState.getState().wifiOnly,
  manual: monotonicNow() - askedAt < ASKED_FOR_MS,
})

const deletionRest = { failures: 0, until: 0 }

/** The user wants them gone, so this doesn't wait for a cheap network. */
async function deleteFromServer(accessToken: string, isTheirs: () => boolean): Promise<void> {
  while (isTheirs() && monotonicNow() >= deletionRest.until) {
    const [serverId] = photoState.getState().deletions
    if (serverId === undefined || !uploadGate({ ...(await conditions()), manual: true }).allowed) return
    const isGone = await deleteJourneyPhotoOnServer(accessToken, serverId)
    if (!isTheirs()) return
    deletionRest.failures = isGone ? 0 : deletionRest.failures + 1
    deletionRest.until = isGone ? 0 : monotonicNow() + backoffMs(deletionRest.failures)
    const others = photoState.getState().deletions.filter((id) => id !== serverId)
    // A deletion that the server keeps refusing must not hold up the others for ever.
    await changePhotos({ deletions: isGone ? others : [...others, serverId] })
  }
}

async function upload(accessToken: string, isTheirs: () => boolean): Promise<void> {
  for (;;) {
    const current = await conditions()
    if (!isTheirs()) return
    const photo = nextPhotoToUpload(photoState.getState().records, current, now())
    renewYes(current, photo)
    if (!photo) return
    photoState.setState({ uploading: true })
    const outcome = await uploadJourneyPhoto(accessToken, photo)
    // The answer belongs to somebody else's photos. The server knows the photo by its id and takes it only once.
    if (!isTheirs()) return
    if (outcome.kind === 'uploaded') await catchUp(accessToken, photo, outcome.serverId)
    await changePhoto(photo.id, (one) => applyUploadOutcome(one, outcome, now()))
    if (outcome.kind === 'retry') return
  }
}

/** The yes to mobile data holds for as long as there is a photo to send, or one that waits for its track. */
function renewYes({ network, manual, tracksWithPendingData: busy }: UploadConditions, next: JourneyPhoto | null): void {
  const isWaiting = (photo: JourneyPhoto) => isConsentedTo(photo) && busy.includes(photo.trackId)
  // On Wi-Fi the user has not been asked about mobile data.
  if (network === 'wifi') askedAt = NEVER
  else if (manual && (next || photoState.getState().records.some(isWaiting))) askedAt = monotonicNow()
}

/** Tells the server what the user has done with a photo that was on its way there. */
async function catchUp(accessToken: string, { id, starred }: JourneyPhoto, serverId: string): Promise<void> {
  const photo = findPhoto(id)
  if (!photo) await addDeletion(serverId)
  else if (photo.starred !== starred) void setJourneyPhotoStarredOnServer(accessToken, serverId, photo.starred)
}

/** Sends what may be sent now; a call during a pass joins it. `manual`: the user has just asked for it. */
export function flushUploads(by: { accessToken: string; manual?: boolean }): Promise<void> {
  const { accessToken, manual } = by
  const { userId } = photoState.getState()
  if (userId === null) return Promise.resolve()
  if (manual) askedAt = monotonicNow()
  const isTheirs = () => photoState.getState().userId === userId && !isOthersSession(userId)
  pass ??= upload(accessToken, isTheirs)
    .then(() => deleteFromServer(accessToken, isTheirs))
    .finally(() => {
      pass = null
      photoState.setState({ uploading: false })
    })
  return pass
}

/** For somebody who asks: every photo that waits, at once. One that fails makes way for the others. */
export async function flushAllPhotos(accessToken: string): Promise<void> {
  const { userId } = photoState.getState()
  const waiting = () => photoState.getState().records.filter(isConsentedTo)
  await pass?.catch(() => {})
  if (photoState.getState().userId !== userId) return
  if (waiting().some(({ nextAttemptAt }) => nextAttemptAt > 0)) {
    await changePhotos({ records: photoState.getState().records.map((photo) => ({ ...photo, nextAttemptAt: 0 })) })
  }
  let left = Number.POSITIVE_INFINITY
  for (let tries = 0; photoState.getState().userId === userId; tries += 1) {
    await flushUploads({ accessToken, manual: true })
    const { length } = waiting()
    // The first photo alone may have failed.
    if (length === 0 || (tries > 0 && length >= left)) return
    left = length
  }
}

/** Another user has asked for nothing, and their server hasn't refused anything yet. */
export function forgetFlush(): void {
  askedAt = NEVER
  Object.assign(deletionRest, { failures: 0, until: 0 })
}
