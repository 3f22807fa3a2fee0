import { vi } from 'vitest'
import type { FinishNote } from '@/capture/trackApi'
import type { Phone } from './phone'

// The stage side of a phone that is killed at any moment: roadbooks, runs, waypoints.

type Execution = typeof import('@/execution/executionStore').useExecutionStore
type Workbench = typeof import('@/events/workbenchStore').useWorkbenchStore

const LATER = 60_000

/** A waypoint, passed here and now. */
export const passOf = (seqNo: number, roadbookItemId: number, at = Date.now()) => ({
  roadbookItemId,
  seqNo,
  waypointType: 'WPM',
  passDeviceTime: at,
  lat: 40,
  lng: 94,
  accuracyM: 4,
  distanceM: 12,
  matchSource: 'mobile_waypoint_v1',
  clientCreatedAt: new Date(at).toISOString(),
})

export class StagePhone {
  execution!: Execution
  workbench!: Workbench
  accessToken = ''

  constructor(private readonly phone: Phone) {}

  get run() {
    return this.execution.getState()
  }

  /** What the frame does for a user, in its order: the track, the roadbooks, the run, the context. */
  async enter(userId: string): Promise<void> {
    this.execution = (await import('@/execution/executionStore')).useExecutionStore
    this.workbench = (await import('@/events/workbenchStore')).useWorkbenchStore
    const { restoreUserData } = await import('@/execution/run/restoreUserData')
    this.accessToken = this.phone.signIn(userId)
    await this.phone.state.hydrateOfflineQueue(userId)
    const restored = restoreUserData(userId)
    // It reads one document after another, with a pause between them.
    await vi.advanceTimersByTimeAsync(0)
    await this.untilDone(restored)
    const { stageRoadbookCache, selectedEventId, selectedStageId } = this.workbench.getState()
    const version = stageRoadbookCache[selectedStageId ?? '']?.currentVersion
    this.phone.state.setTrackContext({
      userId,
      eventId: selectedEventId,
      stageId: selectedStageId,
      roadbookVersionId: version?.id ?? null,
    })
    await this.phone.settle()
  }

  /** What the frame does after that with a run that the end of the app has interrupted. */
  async resume(): Promise<void> {
    const { resumeRun } = await import('@/execution/run/resumeRun')
    await this.untilDone(resumeRun())
  }

  /** The phone has this stage's roadbook, in its latest version, and the stage is selected. */
  async download(eventId: string, stageId: string): Promise<void> {
    const { downloadStageRoadbook, selectEvent, selectStage } = this.workbench.getState()
    await this.untilDone(downloadStageRoadbook(this.accessToken, eventId, stageId))
    const { roadbookError } = this.workbench.getState()
    if (roadbookError) throw new Error(roadbookError)
    selectEvent(eventId)
    selectStage(stageId)
  }

  /** The check before the start, which the driver passes. */
  async check(): Promise<void> {
    const { beginOwnTrack, bindSelectedStage, selectedStage, startTrack } = await import('@/stage/start/stageRun')
    const { phone } = this
    const stage = selectedStage()
    if (!stage) throw new Error('No stage is selected')
    this.run.leaveFinishedRun(stage.run)
    bindSelectedStage()
    beginOwnTrack(stage.run.roadbookVersionId)
    bindSelectedStage()
    const { eventId, stageId, roadbookVersionId, userId } = stage.run
    phone.state.setTrackContext({ eventId, stageId, roadbookVersionId, userId })
    const started = startTrack(stage.run, { accessToken: this.accessToken, title: null })
    await phone.settle()
    await started
    this.run.dispatch({ type: 'precheck_passed' })
    await phone.settle()
  }

  /** The first metre. Gives the run's track. */
  async start(): Promise<string> {
    const { startRun } = await import('@/stage/start/stageRun')
    startRun()
    await this.phone.settle()
    return this.phone.state.trackId
  }

  /** One fix a second, at 72 km/h. */
  drive(seconds: number): Promise<void> {
    return this.phone.wait(seconds * 1000, () => {
      this.phone.hearSatellites()
      const {
        lat,
        lng,
        device_time: deviceTime,
      } = this.phone.fix({ lat: 40 + ((this.phone.rightNow / 1000) % 1e4) * 1.8e-4 })
      this.run.advanceOdometer({ lat, lng, accuracyM: 4, speedMps: 20, deviceTime })
    })
  }

  /** The car passes the waypoint of this box. */
  pass(seqNo: number): void {
    const { stageRoadbookCache } = this.workbench.getState()
    const stageId = this.run.execution.context?.stageId ?? ''
    const item = stageRoadbookCache[stageId]?.items[seqNo - 1]
    const id = item?.id ?? seqNo
    this.run.enqueuePass(passOf(seqNo, id, this.phone.rightNow))
    this.run.markNodePassed(String(id), seqNo - 1)
  }

  async finish(note: FinishNote | null = null): Promise<void> {
    const { finishCurrentStage } = await import('@/execution/finish/finishStage')
    await this.untilDone(finishCurrentStage({ accessToken: this.accessToken, remoteTrack: { title: null }, note }))
  }

  /** What the frame does every ten seconds. */
  async sync(): Promise<void> {
    await this.untilDone(this.run.flushNodePasses(this.accessToken))
    await this.untilDone(this.phone.state.drainPendingJourneys({ accessToken: this.accessToken }))
    this.run.settleFinishedRun()
    await this.phone.settle()
  }

  /** For what waits for timers in between. */
  async untilDone<T>(work: Promise<T>): Promise<T> {
    let isDone = false
    const done = work.finally(() => {
      isDone = true
    })
    for (let waited = 0; !isDone && waited < LATER; waited += 10) {
      await this.phone.settle()
      if (!isDone) await vi.advanceTimersByTimeAsync(10)
    }
    return done
  }
}
