import { useIngestionStore } from '@/capture/ingestionStore'
import { guardServerTrack } from '@/capture/track/remoteTrack'
import { isRunUnconfirmed, phaseOfLiveTrack } from '@/capture/track/trackBinding'
import { continuedTrackId } from '@/capture/track/trackContext'
import { type News, needsNews, type Phase, stepOn } from '@/capture/whoseRun'
import { useWorkbenchStore } from '@/events/workbenchStore'
import { monotonicNow } from '@/platform/monotonicClock'
import { create } from '@/platform/store'
import { isNetworkRequestError, NetworkRequestError } from '@/server/apiRequest'
import { currentAccessToken } from '@/session/signedInUser'
import { isDriveOver } from '../executionState'
import { runState } from '../run/runState'
import { fetchHandoverCandidate, type HandoverCandidate } from './handover'

// Whether the driver's run goes on elsewhere. A server track of this phone would tear it in two, so there is none before
// the server was asked and the driver has answered, at the latest with the end of the drive.

interface OtherRun {
  /** The track of this phone that the answer holds for. */
  trackId: string | null
  /** Not known yet; the driver is asked; the driver goes on with it, once the phone is fit; nothing is in the way. */
  answer: 'unknown' | 'offered' | 'accepted' | 'settled'
  /** What was found. */
  candidate: HandoverCandidate | null
}

const NEWS: Record<OtherRun['answer'], News> = {
  unknown: 'unknown',
  offered: 'elsewhere',
  accepted: 'elsewhere',
  settled: 'alone',
}

const UNKNOWN: OtherRun = { trackId: null, answer: 'unknown', candidate: null }

export const useOtherRun = create<OtherRun>()(() => UNKNOWN)

/** Forgets the answer: the next look may find something else. */
export const forgetOtherRun = (): void => useOtherRun.setState({ answer: 'unknown', candidate: null })

let question: { trackId: string; found: Promise<void> } | null = null

/** A run may begin or end elsewhere while this phone has no network, or its driver thinks. */
const FRESH_MS = 10_000
let askedAt = 0

/** Rejects when the server doesn't say. */
async function look(): Promise<HandoverCandidate | null> {
  const { context } = runState.getState().execution
  const accessToken = currentAccessToken()
  if (!context || !accessToken) throw new NetworkRequestError()
  const { eventId, stageId } = context
  const { deviceId } = useIngestionStore.getState()
  const isDriven = phaseOfLiveTrack() === 'driven'
  return fetchHandoverCandidate({ accessToken, eventId, stageId, deviceId, isDriven })
}

async function find(trackId: string): Promise<void> {
  // A refusal is an answer here: the check goes on, and the server's reason comes with the track.
  const candidate = await look().catch((error) => (isNetworkRequestError(error) ? undefined : null))
  const { trackId: askedFor, answer } = useOtherRun.getState()
  if (askedFor !== trackId || answer === 'accepted') return
  if (candidate === undefined) {
    if (answer === 'settled') forgetOtherRun()
    return
  }
  askedAt = monotonicNow()
  // The phone has forgotten that it had the track created, and perhaps its own name. Or its driver has answered.
  const isOwn = candidate?.trackId === trackId || candidate?.trackId === continuedTrackId()
  useOtherRun.setState(candidate && !isOwn ? { answer: 'offered', candidate } : { answer: 'settled', candidate: null })
}

function isKnown({ answer }: OtherRun): boolean {
  return answer === 'accepted' || (answer !== 'unknown' && monotonicNow() - askedAt < FRESH_MS)
}

/** Asks the server, unless the answer is known. */
export async function settleOtherRun(): Promise<void> {
  const { trackId } = useIngestionStore.getState()
  if (useOtherRun.getState().trackId !== trackId) useOtherRun.setState({ ...UNKNOWN, trackId })
  if (isKnown(useOtherRun.getState())) return
  if (question?.trackId !== trackId) question = { trackId, found: find(trackId) }
  await question.found
  question = null
}

/** What this track is to the run that is bound, also when another one is recorded by now. */
export function phaseOf(trackId: string): Phase {
  const { context, status } = runState.getState().execution
  if (context?.trackId !== trackId) return 'free'
  return isDriveOver(status) ? 'over' : phaseOfLiveTrack()
}

/** When the server got this phone's track. */
let createdAt = Number.NEGATIVE_INFINITY
useIngestionStore.subscribe(({ remoteTrackReady }, before) => {
  if (remoteTrackReady && !before.remoteTrackReady) createdAt = monotonicNow()
})

guardServerTrack(async ({ isRestored }) => {
  // Whether it was a stage shows in a moment.
  if (!runState.getState().isHydrated) return !isRestored
  const { trackId, remoteTrackReady } = useIngestionStore.getState()
  // Two phones that are back in the network at the same moment each hear of no other: both look again.
  if (remoteTrackReady && monotonicNow() - createdAt < FRESH_MS) return false
  if (needsNews(phaseOf(trackId))) await settleOtherRun()
  const phase = phaseOf(trackId)
  const known = useOtherRun.getState()
  const isClear = stepOn(known.trackId === trackId ? NEWS[known.answer] : 'unknown', phase) === 'create'
  const { context } = runState.getState().execution
  // From now on the server takes the stage for running. Nobody drives it, that is this phone's check.
  const isOnlyChecked = phase === 'checked' && continuedTrackId() === null
  if (isClear && isOnlyChecked && context) useWorkbenchStore.getState().noteDrive(context, 'checked')
  return isClear
})

/** Points are sent every few seconds; a phone in a dead zone is silent longer. */
const SILENT_AFTER_MS = 120_000

/** The last sign of the phone that has the run, as the server knew it first. */
let sign = { trackId: '', last: '', at: 0 }

/**
 * The server says that another phone has taken the run over. That may have been before the start on this one, and the
 * other one have died since: then it shows no further sign.
 */
export async function newsOfTakeover(trackId: string): Promise<News> {
  if (phaseOf(trackId) !== 'driven' || !isRunUnconfirmed()) return 'taken'
  const other = await look().catch(() => undefined)
  if (!other) return other === null ? 'taken' : 'unknown'
  const last = JSON.stringify([other.trackId, other.lastUploadAt])
  if (sign.trackId !== trackId) sign = { trackId, last, at: monotonicNow() }
  if (sign.last !== last) return 'taken'
  return monotonicNow() - sign.at < SILENT_AFTER_MS ? 'unknown' : 'abandoned'
}
