import { useIngestionStore } from '@/capture/ingestionStore'
import { isTryOut } from '@/capture/recordedDrive'
import { guardCreation } from '@/capture/track/remoteTrack'
import { continuedTrackId } from '@/capture/track/trackContext'
import { useWorkbenchStore } from '@/events/workbenchStore'
import { create } from '@/platform/store'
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

const UNKNOWN: OtherRun = { trackId: null, answer: 'unknown', candidate: null }

export const useOtherRun = create<OtherRun>()(() => UNKNOWN)

/** For the next look, which may find something else by then. */
export const forgetOtherRun = (): void => useOtherRun.setState({ answer: 'unknown', candidate: null })

let question: { trackId: string; found: Promise<void> } | null = null

async function find(trackId: string): Promise<void> {
  const { context } = runState.getState().execution
  const accessToken = currentAccessToken()
  if (!context || !accessToken) return
  const { eventId, stageId } = context
  const { deviceId } = useIngestionStore.getState()
  const candidate = await fetchHandoverCandidate({ accessToken, eventId, stageId, deviceId }).catch(() => undefined)
  if (candidate === undefined || useOtherRun.getState().trackId !== trackId) return
  // The phone has forgotten that it had the track created, and perhaps its own name.
  const isOwn = candidate?.trackId === trackId
  useOtherRun.setState(candidate && !isOwn ? { answer: 'offered', candidate } : { answer: 'settled', candidate: null })
}

/** Asks unless it is known. Resolves to whether nothing is in the way of a server track. */
export async function settleOtherRun(): Promise<boolean> {
  const { trackId } = useIngestionStore.getState()
  if (useOtherRun.getState().trackId !== trackId) useOtherRun.setState({ ...UNKNOWN, trackId })
  if (useOtherRun.getState().answer === 'unknown') {
    if (question?.trackId !== trackId) question = { trackId, found: find(trackId) }
    await question.found
    question = null
  }
  const known = useOtherRun.getState()
  return known.trackId === trackId && known.answer === 'settled'
}

guardCreation(async ({ isRestored }) => {
  const { execution, isHydrated } = runState.getState()
  // Whether it was a stage shows in a moment.
  if (!isHydrated) return !isRestored
  const { trackId } = useIngestionStore.getState()
  const { context, status } = execution
  if (context?.trackId !== trackId || continuedTrackId() !== null || isDriveOver(status)) return true
  // Somebody has only looked at the stage while another drive is recorded.
  const isLookedAt = status === 'downloaded' && useOtherRun.getState().trackId !== trackId
  const isClear = isLookedAt || (await settleOtherRun())
  // From now on the server takes the stage for running. Nobody else drives it, so that is this phone's check.
  const isChecked = isClear && isTryOut() && useIngestionStore.getState().trackId === trackId
  if (isChecked) useWorkbenchStore.getState().noteDrive(context, 'checked')
  return isClear
})
