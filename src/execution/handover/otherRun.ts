import { useIngestionStore } from '@/capture/ingestionStore'
import { guardServerTrack } from '@/capture/track/remoteTrack'
import { trackBeganAt } from '@/capture/track/runTrack'
import { isRunUnconfirmed, phaseOfLiveTrack } from '@/capture/track/trackBinding'
import { apartFromTrackId, continuedTrackId } from '@/capture/track/trackContext'
import { type News, needsNews, type Phase, stepOn } from '@/capture/whoseRun'
import { offsetToNow } from '@/events/serverClock'
import type { StageTask } from '@/events/stageTasks'
import { stageTasksOf } from '@/events/workbench/lists'
import { stageTaskOf } from '@/events/workbench/workbenchState'
import { useWorkbenchStore } from '@/events/workbenchStore'
import { monotonicNow } from '@/platform/monotonicClock'
import { create } from '@/platform/store'
import { askOnce } from '@/server/answers'
import { isNetworkRequestError, NetworkRequestError } from '@/server/apiRequest'
import { isUnjudged } from '@/server/meaning'
import { currentAccessToken } from '@/session/signedInUser'
import { isDriveOver } from '../executionState'
import { runState } from '../run/runState'
import { fetchHandoverCandidate, type HandoverCandidate, inQueueTime } from './handover'
import { ENDED_ELSEWHERE, takeBackCheck } from './takeBackCheck'

// Whether the driver's run goes on elsewhere. A server track of this phone would tear it in two, so there is none before
// the server was asked and the driver has answered, at the latest with the end of the drive.

interface OtherRun {
  /** The track of this phone that the answer holds for. */
  trackId: string | null
  /**
   * Not known yet; the driver is asked; the driver goes on with it, once the phone is fit; the driver begins anew beside
   * it; it has ended since this phone was checked; nothing is in the way.
   */
  answer: 'unknown' | 'offered' | 'accepted' | 'apart' | 'finished' | 'settled'
  /** What was found. */
  candidate: HandoverCandidate | null
}

type Found = Pick<OtherRun, 'answer' | 'candidate'>

const SETTLED: Found = { answer: 'settled', candidate: null }

const NEWS: Record<OtherRun['answer'], News> = {
  unknown: 'unknown',
  offered: 'elsewhere',
  accepted: 'elsewhere',
  apart: 'apart',
  finished: 'finished',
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

/** Whether the stage was driven to its end after this phone's track had begun, as the server tells it. */
export function isFinishedSince({ stage, myProgress, clockOffsetMs }: StageTask, trackId: string): boolean {
  const { trackStatus, completedAt, rerunFrom } = myProgress
  if (trackStatus !== 'completed') return false
  const beganAt = trackBeganAt(trackId)
  const { lastCompletedRun: own } = runState.getState().execution
  // An end without its time may be this phone's own, and the next run be allowed from a later hour on.
  if (!completedAt && own?.context.stageId === stage.id && !own.isHandedOver) return own.completedAt > beganAt
  // A stage that nobody may drive again was checked before its end.
  const endedAt = Date.parse(completedAt ?? rerunFrom ?? '') || Number.POSITIVE_INFINITY
  return endedAt > beganAt + offsetToNow(clockOffsetMs)
}

/** The driver has begun the stage anew on this track: what becomes of the other run is nothing to it. */
const isBegunApart = (): boolean => phaseOfLiveTrack() === 'driven' && apartFromTrackId() !== null

/** Of a server that has no list for anybody, the organiser still has to see who drives. */
function goOnWithout(failure: unknown): null {
  if (isNetworkRequestError(failure)) throw failure
  return null
}

/** No other phone has the run. One may have ended it while this one had no network, or its driver thought. */
async function findEnd(trackId: string): Promise<Found> {
  const { context } = runState.getState().execution
  const accessToken = currentAccessToken()
  const phase = phaseOf(trackId)
  const isHeard = useIngestionStore.getState().remoteTrackReady
  if (!context || !accessToken || isBegunApart() || isHeard || !needsNews(phase)) return SETTLED
  const listed = askOnce(stageTasksOf(accessToken, context.eventId))
  const list = await (phase === 'driven' ? listed.catch(goOnWithout) : inQueueTime(listed))
  const task = list?.tasks.find(({ stage }) => stage.id === context.stageId)
  return task && isFinishedSince(task, trackId) ? { answer: 'finished', candidate: null } : SETTLED
}

/** Whether the driver's answer covers this run. Older ones are checks that were left before it. */
const isAnswered = ({ trackId }: HandoverCandidate, answeredFor: string | null): boolean =>
  answeredFor !== null && trackBeganAt(trackId) <= trackBeganAt(answeredFor)

async function lookFor(trackId: string): Promise<Found> {
  const candidate = await look()
  if (!candidate) return findEnd(trackId)
  if (isAnswered(candidate, apartFromTrackId())) return { answer: 'apart', candidate }
  // The phone has forgotten that it had the track created, and perhaps its own name.
  const isOwn = candidate.trackId === trackId
  return isOwn || isAnswered(candidate, continuedTrackId()) ? SETTLED : { answer: 'offered', candidate }
}

async function find(trackId: string): Promise<void> {
  // A refusal is an answer here: the check goes on, and the server's reason comes with the track.
  const found = await lookFor(trackId).catch((error) => (isUnjudged(error) ? null : SETTLED))
  const { trackId: askedFor, answer } = useOtherRun.getState()
  if (askedFor !== trackId || answer === 'accepted') return
  if (found) {
    askedAt = monotonicNow()
    useOtherRun.setState(found)
  } else if (answer === 'settled') forgetOtherRun()
}

function isKnown({ answer }: OtherRun): boolean {
  if (answer === 'finished') return !isBegunApart()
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

/**
 * Whether another phone has ended the stage that is driven by this one, which may only have been taken along. Of a track
 * that the server has only its list tells.
 */
export function isEndedElsewhere(): boolean {
  const { context } = runState.getState().execution
  if (!context || phaseOf(context.trackId) !== 'driven') return false
  const { trackId, answer } = useOtherRun.getState()
  const task = stageTaskOf(useWorkbenchStore.getState(), context.eventId, context.stageId)
  return (
    (answer === 'finished' && trackId === context.trackId) || (task !== null && isFinishedSince(task, context.trackId))
  )
}

/** When the server got this phone's track. */
let createdAt = Number.NEGATIVE_INFINITY
useIngestionStore.subscribe(({ remoteTrackReady }, before) => {
  if (remoteTrackReady && !before.remoteTrackReady) createdAt = monotonicNow()
})

let isAtStart = false

/** While the page before the start is open its check stays, whatever is heard. Gives the function that ends this. */
export function keepCheck(): () => void {
  isAtStart = true
  return () => {
    isAtStart = false
  }
}

/** The track whose check is being taken back. */
let takenBack: string | null = null

guardServerTrack(async ({ isRestored }) => {
  // Whether it was a stage shows in a moment.
  if (!runState.getState().isHydrated) return !isRestored
  const { trackId, remoteTrackReady } = useIngestionStore.getState()
  // Two phones that are back in the network at the same moment each hear of no other: both look again.
  if (remoteTrackReady && monotonicNow() - createdAt < FRESH_MS) return false
  if (needsNews(phaseOf(trackId))) await settleOtherRun()
  const phase = phaseOf(trackId)
  const known = useOtherRun.getState()
  const step = stepOn(known.trackId === trackId ? NEWS[known.answer] : 'unknown', phase)
  const isClear = step === 'create'
  const { context } = runState.getState().execution
  if (step === 'uncheck' && context && !isAtStart && takenBack !== trackId) {
    takenBack = trackId
    // What is being sent waits for this answer, and the end of the recording for what is being sent.
    void takeBackCheck(context, ENDED_ELSEWHERE).catch(() => {})
  }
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
