import { useEffect } from 'react'
import { useIngestionStore } from '@/capture/ingestionStore'
import { stepOn } from '@/capture/whoseRun'
import { useWorkbenchStore } from '@/events/workbenchStore'
import { currentAccessToken } from '@/session/signedInUser'
import { warningFeedback } from '@/ui/cues'
import { appAlert } from '@/ui/dialogs/dialogs'
import { useExecutionStore } from '../executionStore'
import { newsOfTakeover, phaseOf } from '../handover/otherRun'
import { takeBackCheck } from '../handover/takeBackCheck'
import { partFromTrack } from '../run/runActions'
import { finishCurrentStage } from './finishStage'

/** What the server says about a track in its answer to the points. */
const REPORTS = {
  handedOverTrackId: {
    title: '已换到另一台设备',
    message: '这个赛段在另一台设备上接着跑了，这台已停止记录，剩下的数据会自动补传。',
  },
  organizerEndedTrackId: {
    title: '组织方已结束本赛段',
    message: '采集已停止，剩下的数据会自动补传。如有疑问请联系组织方。',
  },
}

const FIELDS = ['handedOverTrackId', 'organizerEndedTrackId'] as const

async function act(field: (typeof FIELDS)[number]): Promise<void> {
  const trackId = useIngestionStore.getState()[field]
  if (!trackId) return
  useIngestionStore.setState({ [field]: null })
  const news = field === 'handedOverTrackId' ? await newsOfTakeover(trackId) : 'ended'
  const step = stepOn(news, phaseOf(trackId))
  const { context } = useExecutionStore.getState().execution
  const accessToken = currentAccessToken()
  if (step === 'part') partFromTrack()
  if (news !== 'ended' && (step === 'end' || step === 'note')) useExecutionStore.getState().noteHandover()
  if (!accessToken || !context || !(step === 'end' || step === 'uncheck')) return
  const { title, message } = REPORTS[field]
  warningFeedback()
  // No longer only checked: what the server says of the stage is the other phone's drive.
  if (step === 'uncheck') useWorkbenchStore.getState().noteDrive(context, 'started')
  await (step === 'end' ? finishCurrentStage({ accessToken }) : takeBackCheck(context, title)).catch(() => {})
  appAlert(title, message)
}

/** Ends the run when the organiser has ended it, or when it goes on on another phone. Gives the function that stops this. */
export function watchTrackEnds(): () => void {
  const look = () => {
    for (const field of FIELDS) void act(field)
  }
  look()
  return useIngestionStore.subscribe(look)
}

export function OrganizerEndWatcher() {
  useEffect(watchTrackEnds, [])
  return null
}
