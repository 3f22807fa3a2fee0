/*
 * Drives a simulated phone through random days and compares what it remembers with a model kept
 * beside it. Each step picks a weighted event, carries it out on the phone and lets some time go
 * by. The Day notes runs, passes and downloads with their times; after a kill or a power loss it
 * demands only what was old enough to be stored, and adopts the phone's state for the rest. At the
 * end everything is sent, and the server's passes are compared run by run. Deviations are gathered
 * as faults, so one day can report several.
 */
import { statSync } from 'node:fs'
import { expect } from 'vitest'
import { devServer } from '../../test/devServer'
import { CLOCK_ERRORS_MS, freshPhone } from '../../test/phone'
import { at } from '../../test/platform/files'
import { onRandomDays } from '../../test/randomDays'
import { randomNumbers } from '../../test/stageDrive'
import { StagePhone } from '../../test/stagePhone'

// Days with several stages, whose roadbooks are corrected meanwhile, on a phone that is killed and runs out of battery,
// also in the moment of a start or a finish. Whatever was half a minute old is there afterwards, under its own run.

const STEPS = 60
const LIN = 'user-linyuan'
const EVENT = 'event-yadan'
const STAGES = ['stage-yadan-1', 'stage-yadan-2']
/** What the system takes to bring it to the disk, and a second for the app. */
const SETTLED_MS = 31_000
/**
 * For a killed app: the system lives on, so only the app's own last second may be missing.
 */
const SAVED_MS = 1000

const server = devServer()
const phone = freshPhone()
const stage = new StagePhone(phone)

/**
 * What the test believes about one run. An entry stays in the list after a loss, because the same
 * track may be started again.
 */
interface Run {
  trackId: string
  startedAt: number
  endedAt: number | null
  /** The battery died with its start. */
  isLost: boolean
  passes: { seqNo: number; at: number; mayBeLost: boolean }[]
}

class Day {
  readonly faults: string[] = []
  readonly log: string[] = []
  readonly runs: Run[] = []
  /**
   * For each stage, the time from which a copy on the phone counts as downloaded. A missing entry
   * means that the next update is a first download.
   */
  private readonly downloaded = new Map<string, number>()
  private run: Run | null = null

  constructor(private readonly random: () => number) {}

  /**
   * Expects a non-empty list and a random number from 0 up to, but not including, 1.
   */
  private pick = <T>(choices: readonly T[]): T => choices[Math.floor(this.random() * choices.length)] as T

  /**
   * The two extra zeros make a correct clock more likely than any single error listed once.
   */
  private clockError = () => this.pick([0, 0, ...CLOCK_ERRORS_MS])

  async begin(): Promise<void> {
    await stage.enter(LIN)
    for (const stageId of STAGES) await this.update(stageId)
  }

  /**
   * A first download takes what the server has. Any later one publishes a new version beforehand,
   * so that there is something to correct.
   */
  private async update(stageId: string): Promise<void> {
    if (this.downloaded.has(stageId)) server.state.events.roadbooks.publish(EVENT, stageId, phone.rightNow)
    await stage.download(EVENT, stageId)
    // A new version within the first minute takes the place of one that has no copy yet.
    const settledFor = phone.rightNow - (this.downloaded.get(stageId) ?? phone.rightNow)
    // An unknown stage has an age of 0 and gets the present time. An update 40 seconds after the
    // noted time moves it forward, so the copy counts as young again; after 60 seconds or more the
    // old time stays, and some roadbook must survive from then on.
    if (settledFor < 60_000) this.downloaded.set(stageId, phone.rightNow)
  }

  /**
   * One event, then a pause. Which events are possible depends on whether a run is going on.
   */
  async step(): Promise<void> {
    const { moods } = server
    const whileDriving: [string, number, () => unknown][] = [
      ['a waypoint', 10, () => this.pass()],
      ['the finish', 6, () => this.finish()],
    ]
    const between: [string, number, () => unknown][] = [
      ['a corrected roadbook', 3, () => this.corrected()],
      ['a start', 10, () => this.start()],
    ]
    // The number is a weight. While driving they add up to 16 + 19 = 35, so a waypoint comes in 10
    // of 35 steps on average.
    const always: [string, number, () => unknown][] = [
      ['no network', 2, () => moods.unreachable()],
      ['all is well', 3, () => moods.calm()],
      ['killed', 3, () => this.killed()],
      ['the battery dies', 3, () => this.batteryDies()],
      ['the clock is set', 3, () => phone.setClockTo(this.clockError())],
      ['sent', 5, () => stage.sync()],
    ]
    const events = [...(this.run ? whileDriving : between), ...always]
    // Each event is repeated as often as its weight says, and one entry of that long list is
    // picked.
    const [name, , happen] = this.pick(events.flatMap((event) => Array.from({ length: event[1] }, () => event)))
    this.log.push(`${new Date(phone.rightNow).toISOString()} ${name}`)
    await happen()
    // The pauses lie on both sides of the 31 seconds that data needs to settle, so a power loss
    // meets both young and old data.
    const seconds = this.pick([1, 5, 20, 35, 50, 80])
    // Asked again after the event, which may itself have begun or ended the run.
    if (this.run) await stage.drive(seconds)
    else await phone.wait(seconds * 1000)
  }

  /**
   * The network is calmed first, since the download needs it, and stays calm until another event
   * disturbs it.
   */
  private async corrected(stageId = this.pick(STAGES)): Promise<void> {
    server.moods.calm()
    await this.update(stageId)
  }

  /**
   * The stage must have a roadbook before it is selected and checked. The wait in between varies
   * how old the check is when the start comes.
   */
  private async start(): Promise<void> {
    const stageId = this.pick(STAGES)
    const { selectStage, stageRoadbookCache } = stage.workbench.getState()
    // The battery may have died right after its first download.
    if (!stageRoadbookCache[stageId]) await this.corrected(stageId)
    selectStage(stageId)
    await stage.check()
    await phone.wait(this.pick([1, 40, 100]) * 1000)
    const trackId = await stage.start()
    // A start that went with the battery is made again, on the same track.
    const again = this.runs.find((run) => run.trackId === trackId)
    // A repeated start goes on with the same entry, so passes from before the loss still belong to
    // it and are not taken for foreign ones at the end.
    this.run = again ?? { trackId, startedAt: phone.rightNow, endedAt: null, isLost: false, passes: [] }
    if (again) Object.assign(again, { startedAt: phone.rightNow, endedAt: null, isLost: false })
    else this.runs.push(this.run)
  }

  /**
   * Takes the number after the last one noted, even if that pass may have been lost. After pass 3
   * comes 4, which needs an item at index 3; the first pass of a run is 1.
   */
  private pass(): void {
    const { passes = [] } = this.run ?? {}
    const seqNo = (passes.at(-1)?.seqNo ?? 0) + 1
    const { stageId = '' } = stage.run.execution.context ?? {}
    // A long drive comes to the end of its roadbook.
    if (!stage.workbench.getState().stageRoadbookCache[stageId]?.items[seqNo - 1]) return
    stage.pass(seqNo)
    passes.push({ seqNo, at: phone.rightNow, mayBeLost: false })
  }

  /**
   * The end is noted before the phone is asked to finish, and the entry stays in runs for the
   * later checks.
   */
  private async finish(): Promise<void> {
    if (!this.run) return
    this.run.endedAt = phone.rightNow
    this.run = null
    await stage.finish()
  }

  private async killed(): Promise<void> {
    await phone.kill()
    await this.comeBack(phone.rightNow - SAVED_MS)
  }

  private async batteryDies(): Promise<void> {
    await phone.losePower(this.clockError())
    await this.comeBack(phone.rightNow - SETTLED_MS)
  }

  /** What is older than this has to be there. */
  private async comeBack(safeUntil: number): Promise<void> {
    await phone.launch()
    await stage.enter(LIN)
    const { status, context } = stage.run.execution
    const isRunning = status === 'running' || status === 'finish_armed'
    const last = this.runs.at(-1)
    const fault = (text: string) =>
      void this.faults.push(`${new Date(phone.rightNow).toISOString()} ${text}: ${status} ${context?.trackId}`)
    // Has to come before checkDriven, which counts the unmarked passes. A mark is never taken
    // back, so a pass that was once in doubt is not demanded later.
    for (const run of this.runs) for (const pass of run.passes) pass.mayBeLost ||= pass.at > safeUntil
    // Only the latest run is judged, and only if its start is old enough. An old finish must not
    // be running again; a younger one may be either way.
    if (last && !last.isLost && last.startedAt <= safeUntil) {
      if (last.endedAt) {
        if (last.endedAt <= safeUntil && isRunning) fault('the finish is forgotten')
      } else this.checkDriven(last, isRunning, fault)
    }
    // An old download must be complete. A young one that is missing is forgotten, so that the next
    // start fetches it as a first download.
    for (const [stageId, time] of this.downloaded) {
      if (time <= safeUntil) this.checkRoadbook(stageId, fault)
      else if (!stage.workbench.getState().stageRoadbookCache[stageId]) this.downloaded.delete(stageId)
    }
    // From here on the phone's view counts, whether or not the last run came back.
    this.run = isRunning ? (this.runs.find(({ trackId }) => trackId === context?.trackId) ?? null) : null
    // If its finish went with the power, the run is open again and can be finished a second time.
    // A last run that is neither going on nor safely ended is marked as lost below, which keeps
    // later checks from asking for it.
    if (this.run) this.run.endedAt = null
    // A short one may have gone with its end.
    if (last && last !== this.run && !(last.endedAt && last.endedAt <= safeUntil)) last.isLost = true
    await stage.resume()
  }

  /** The run that was driven when the phone went off. */
  private checkDriven({ trackId, passes }: Run, isRunning: boolean, fault: (text: string) => void): void {
    // More passes than the sure ones are fine, because a doubtful one may have survived. With five
    // sure passes and four on the phone, the fault reads "passed 4 of 5".
    const { context, passedItemIds } = stage.run.execution
    if (context?.trackId !== trackId) fault(`the run ${trackId} is gone`)
    else if (!isRunning) fault('the start is forgotten')
    const sure = passes.filter(({ mayBeLost }) => !mayBeLost).length
    if (isRunning && passedItemIds.length < sure) fault(`passed ${passedItemIds.length} of ${sure}`)
  }

  private checkRoadbook(stageId: string, fault: (text: string) => void): void {
    const roadbook = stage.workbench.getState().stageRoadbookCache[stageId]
    if (!roadbook) return void fault(`no roadbook for ${stageId}`)
    // Items without a local picture are left out. For the others a missing file and an empty one
    // both count as gone.
    const pictures = roadbook.items.flatMap((item) => [item.tulipImageLocalUri, item.notesImageLocalUri])
    const missing = pictures.filter((place) => place && !(statSync(at(place), { throwIfNoEntry: false })?.size ?? 0))
    if (missing.length > 0) fault(`${missing.length} pictures of ${stageId} are gone`)
  }

  /**
   * Calms the network, finishes a run that is still open, then gives the phone four rounds of 15
   * minutes, each with a sync, before anything is compared.
   */
  async end(): Promise<void> {
    server.moods.calm()
    if (this.run) await this.finish()
    for (let pass = 0; pass < 4; pass += 1) {
      await phone.wait(900_000)
      await stage.sync()
    }
    for (const { trackId, passes, startedAt } of this.runs) {
      // Compared in both directions: each sure pass must have arrived, and nothing may arrive that
      // this run never noted. Doubtful passes may be there or not.
      const sent = server.state.nodePasses.of(trackId).map(({ seq_no }) => seq_no)
      const lost = passes.filter(({ seqNo, mayBeLost }) => !mayBeLost && !sent.includes(seqNo))
      const foreign = sent.filter((seqNo) => !passes.some((pass) => pass.seqNo === seqNo))
      const where = `${trackId}, begun ${new Date(startedAt).toISOString()}`
      if (lost.length > 0) this.faults.push(`${where} lacks ${JSON.stringify(lost)}`)
      if (foreign.length > 0) this.faults.push(`${where} has another run's ${foreign}`)
    }
    if (server.state.nodePasses.conflicts.length > 0) this.faults.push('conflicts')
  }
}

// Each seed gives its own sequence of random numbers. The failure message carries the seed and the
// log of events, and a day without a single start fails too, since it would have tested hardly
// anything.
onRandomDays([1, 2, 3, 20202], async (seed) => {
  server.state.accounts.lifetimes.access = 1e10
  const day = new Day(randomNumbers(seed * 7919))
  await day.begin()
  for (let step = 0; step < STEPS; step += 1) await day.step()
  await day.end()
  expect(day.faults, `seed ${seed}\n${day.log.join('\n')}`).toEqual([])
  expect(day.runs).not.toEqual([])
})
