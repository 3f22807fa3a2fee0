import { vi } from 'vitest'
import type { FinishNote } from '@/capture/trackApi'
import type { PrecheckRun } from '@/stage/start/phoneCheck'
import type { Phone } from './phone'

// The stage side of a phone that is killed at any moment: roadbooks, runs, waypoints.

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

/** Of this run of the app: another phone may start its own at any time. */
async function loadApp() {
  const parts = await Promise.all([
    import('@/execution/executionStore'),
    import('@/events/workbenchStore'),
    import('@/capture/track/trackContext'),
    import('@/events/selection'),
    import('@/events/workbench/missingRoadbooks'),
    import('@/execution/finish/finishStage'),
    import('@/execution/finish/OrganizerEndWatcher'),
    import('@/execution/handover/handover'),
    import('@/execution/handover/otherRun'),
    import('@/execution/handover/takeBackCheck'),
    import('@/execution/handover/takeOver'),
    import('@/execution/run/restoreUserData'),
    import('@/execution/run/resumeRun'),
    import('@/stage/hub/useStageFlows'),
    import('@/stage/start/phoneCheck'),
    import('@/stage/start/selectedStage'),
    import('@/ui/dialogs/dialogs'),
  ])
  return Object.assign({}, ...parts) as Together<typeof parts>
}

type Together<Parts> = Parts extends [infer First, ...infer Rest] ? First & Together<Rest> : unknown

export class StagePhone {
  app!: Awaited<ReturnType<typeof loadApp>>
  private launched: unknown = null
  accessToken = ''

  constructor(private readonly phone: Phone) {}

  get run() {
    return this.execution.getState()
  }

  get execution() {
    return this.app.useExecutionStore
  }

  get workbench() {
    return this.app.useWorkbenchStore
  }

  async load(): Promise<void> {
    if (this.launched === this.phone.store) return
    this.launched = this.phone.store
    this.app = await loadApp()
  }

  /** What the frame does for a user, in its order: the track, the roadbooks, the run, the context. */
  async enter(userId: string): Promise<void> {
    await this.load()
    this.accessToken = this.phone.signIn(userId)
    await this.phone.state.hydrateOfflineQueue(userId)
    const restored = this.app.restoreUserData(userId)
    // It reads one document after another, with a pause between them.
    await vi.advanceTimersByTimeAsync(0)
    await this.untilDone(restored)
    this.followSelection()
    await this.phone.settle()
  }

  /** What the frame does whenever another stage is selected. */
  private followSelection(): void {
    const { activeUserId, stageRoadbookCache, selectedEventId, selectedStageId } = this.workbench.getState()
    this.phone.state.setTrackContext({
      userId: activeUserId,
      eventId: selectedEventId,
      stageId: selectedStageId,
      roadbookVersionId: stageRoadbookCache[selectedStageId ?? '']?.currentVersion.id ?? null,
    })
  }

  /** The driver opens another stage, whatever that ends. */
  async choose(stageId: string): Promise<void> {
    const chosen = this.app.chooseStage(stageId)
    if (this.dialogs.length > 0) await this.press('结束并切换')
    await chosen
    this.followSelection()
    await this.phone.settle()
  }

  /** What the frame does after that with a run that the end of the app has interrupted. */
  async resume(): Promise<void> {
    await this.untilDone(this.app.resumeRun())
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
    const { beginOwnTrack, bindSelectedStage, selectedStage, startTrack } = this.app
    const { phone } = this
    const stage = selectedStage()
    if (!stage) throw new Error('No stage is selected')
    this.run.leaveFinishedRun(stage.run)
    bindSelectedStage()
    beginOwnTrack(stage.run.roadbookVersionId)
    bindSelectedStage()
    const { eventId, stageId, roadbookVersionId, userId } = stage.run
    phone.state.setTrackContext({ eventId, stageId, roadbookVersionId, userId })
    await this.untilDone(startTrack(stage.run, this.accessToken))
    this.run.dispatch({ type: 'precheck_passed' })
    await phone.settle()
  }

  /** The check as its page makes it, in a car that stands in the queue. Gives what the page shows then. */
  async pressCheck(): Promise<Partial<PrecheckRun>> {
    const run: Partial<PrecheckRun> = {}
    const show = (changes: Partial<PrecheckRun>) => void Object.assign(run, changes)
    const checked = this.app.checkPhone({ accessToken: this.accessToken, isOpen: () => true, show })
    await this.untilDone(
      checked.catch((error) => show({ state: 'error', error: String(error) })),
      () => this.phone.fix(),
    )
    return run
  }

  /** The first metre. Gives the run's track. */
  async start(): Promise<string> {
    this.app.startRun()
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
    await this.untilDone(
      this.app.finishCurrentStage({ accessToken: this.accessToken, remoteTrack: { title: null }, note }),
    )
  }

  /** What the app tells and asks at the moment. */
  get dialogs(): string[] {
    return this.app.useDialogStore.getState().queue.map(({ title }) => title)
  }

  /** Presses this button of the dialog in front; without one it is closed. */
  async press(label?: string): Promise<void> {
    const { queue, close } = this.app.useDialogStore.getState()
    const button = queue[0]?.buttons?.find(({ text }) => text === label)
    if (label && !button) throw new Error(`There is no ${label}`)
    close()
    button?.onPress?.()
    await this.phone.settle()
  }

  /** What the frame does every ten seconds. */
  async sync(): Promise<void> {
    await this.untilDone(this.run.flushNodePasses(this.accessToken))
    await this.untilDone(this.phone.state.drainPendingJourneys({ accessToken: this.accessToken }))
    await this.untilDone(this.app.bringWhatIsMissing())
    await this.untilDone(this.run.repeatFinish({ accessToken: this.accessToken, isTimed: false }))
    this.run.settleFinishedRun()
    await this.phone.settle()
  }

  /** For what waits for timers in between. */
  async untilDone<T>(work: Promise<T>, eachSecond: () => unknown = () => {}): Promise<T> {
    let isDone = false
    const done = work.finally(() => {
      isDone = true
    })
    // Who called hears of a failure, once the loop has seen it.
    done.catch(() => {})
    for (let waited = 0; !isDone && waited < LATER; waited += 10) {
      if (waited % 1000 === 0) eachSecond()
      await this.phone.settle()
      if (!isDone) await vi.advanceTimersByTimeAsync(10)
    }
    return done
  }
}
