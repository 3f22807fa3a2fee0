import { expect, test } from 'vitest'
import { devServer } from '../../../test/devServer'
import { randomNumbers } from '../../../test/stageDrive'
import { type OneOfTwo, twoPhones } from '../../../test/twoPhones'

// Days of a driver with two phones, of which either may be dead, without network, or in use for something else. Whatever
// happens, the car is recorded, by one phone as the run, and there is a key that leads on.

/** SEEDS=4,5,6 tries other days. */
const SEEDS = process.env.SEEDS?.split(',').map(Number) ?? [4, 9, 10]
const STEPS = 40
const LIN = 'user-linyuan'
const [EVENT, FIRST, SECOND] = ['event-yadan', 'stage-yadan-1', 'stage-yadan-2']
/** What a kill may take. */
const SAVED_MS = 4000
/** So long after both have network the phones know which of them it is: two minutes, and the wait of a drain. */
const KNOWN_AFTER_MS = 150_000

const PHONES = twoPhones()
const { state: server, moods } = devServer()

type Step = [name: string, weight: number, happen: () => unknown]

/** A fix or a waypoint of the stage. */
interface Part {
  phone: OneOfTwo
  at: number
  mayBeLost: boolean
}

const statusOf = (phone: OneOfTwo) => phone.stage.run.execution.status
const answerOf = (phone: OneOfTwo) => phone.stage.app.useOtherRun.getState().answer
const otherOf = (phone: OneOfTwo) => PHONES.find((each) => each !== phone) as OneOfTwo

class Day {
  readonly faults: string[] = []
  readonly log: string[] = []
  private readonly off = new Set<OneOfTwo>()
  private readonly fixes: Part[] = []
  private readonly passes: Part[] = []
  /** Tracks on which the stage was started. */
  private readonly started = new Set<string>()
  private readonly startedAt = new Map<OneOfTwo, number>()
  /** When the driver has gone on with this phone's run on the other one. */
  private readonly takenAt = new Map<OneOfTwo, number>()
  /** The car is on the stage, as its driver sees it. */
  private isOnStage = false
  private calmSince = 0

  constructor(private readonly random: () => number) {}

  private pick = <T>(choices: readonly T[]): T => choices[Math.floor(this.random() * choices.length)] as T
  private say = (text: string) => this.log.push(`${new Date().toISOString()} ${text}`)
  private fault(text: string): void {
    this.say(text)
    this.faults.push(text)
  }

  private isDriven = (phone: OneOfTwo) => !this.off.has(phone) && ['running', 'finish_armed'].includes(statusOf(phone))
  private isRecording = (phone: OneOfTwo) => this.isDriven(phone) && phone.state.sourceStatus.started

  async begin(): Promise<void> {
    for (const phone of PHONES) {
      await phone.hold(async () => {
        await this.enter(phone)
        await phone.stage.download(EVENT, SECOND)
        await phone.stage.download(EVENT, FIRST)
        await phone.stage.choose(FIRST)
      })
    }
    this.watchServer()
  }

  private async enter({ stage }: OneOfTwo): Promise<void> {
    await stage.enter(LIN)
    stage.app.watchTrackEnds()
    await stage.resume()
  }

  /** No stage begins anew beside a run that could be continued, and none is taken over by a phone that was put away. */
  private watchServer(): void {
    const { tracks } = server
    const create = tracks.create.bind(tracks)
    tracks.create = (wanted) => {
      if (tracks.get(wanted.id) || wanted.stageId !== FIRST) return create(wanted)
      const phone = PHONES.find(({ state }) => state.deviceId === wanted.deviceId) as OneOfTwo
      const status = phone.state.trackId === wanted.id ? statusOf(phone) : 'left'
      const what = `${phone.folder} (${status})`
      this.say(`  ${what} creates ${wanted.id}${wanted.continuesTrackId ? `, after ${wanted.continuesTrackId}` : ''}`)
      const last = tracks.list().findLast((track) => track.stageId === FIRST && !track.handedOver)
      const isOpen = last && !last.finished && !last.endedByOrganizer && last.deviceId !== wanted.deviceId
      if (wanted.continuesTrackId) {
        this.takenAt.set(otherOf(phone), Date.now())
        if (status === 'left' && !this.started.has(wanted.id))
          this.fault(`${what} takes the run over without its driver`)
      } else if (isOpen && !['syncing', 'sync_failed', 'completed'].includes(status) && !this.started.has(wanted.id)) {
        this.fault(`${what} begins the stage anew`)
      }
      return create(wanted)
    }
  }

  async step(): Promise<void> {
    const phone = this.pick(PHONES)
    const network = (...states: OneOfTwo['network'][]) => this.setNetwork(phone, this.pick(states))
    const always: Step[] = [
      ['has network', 5, () => network('there')],
      ['has none', 4, () => network('gone', 'gone', 'loses answers')],
      ['has network, and so has the other', 4, () => PHONES.map((each) => this.setNetwork(each, 'there'))],
      ['has none, nor has the other', 2, () => PHONES.map((each) => this.setNetwork(each, 'gone'))],
    ]
    const whileOn: Step[] = [
      ['is killed', 2, () => this.kill(phone).then(() => this.switchOn(phone))],
      ['dies', 5, () => this.kill(phone)],
    ]
    const onStage: Step[] = [
      ['passes a waypoint', 4, () => this.pass(phone)],
      ['is asked', 4, () => this.answer(phone)],
      ['ends the stage', 1, () => this.finish()],
      ['hears the organiser', 1, () => this.organiserEnds()],
    ]
    const inHand: Step[] = [
      ['drives', this.isOnStage ? 2 : 12, () => this.drive(phone)],
      ['is checked and put away', 5, () => this.check(phone)],
      ['is to take over, and is given up', 6, () => this.check(phone, { accepts: true, networkGoes: true })],
      ['is used for another stage', 5, () => phone.hold(() => phone.stage.choose(SECOND))],
    ]
    const steps = this.off.has(phone)
      ? [...always, ['is switched on', 12, () => this.switchOn(phone)] satisfies Step]
      : [...always, ...whileOn, ...(this.isDriven(phone) ? onStage : inHand)]
    const [name, , happen] = this.pick(steps.flatMap((one) => Array.from({ length: one[1] }, () => one))) as Step
    this.say(`${phone.folder} ${name}`)
    await happen()
    await this.wait(this.pick([2, 10, 40, 90, 160]))
    await this.look()
  }

  private setNetwork(phone: OneOfTwo, network: OneOfTwo['network']): void {
    if (phone.network !== network) this.calmSince = Date.now()
    phone.network = network
  }

  private async kill(phone: OneOfTwo): Promise<void> {
    await phone.kill()
    this.off.add(phone)
    for (const part of [...this.fixes, ...this.passes]) {
      part.mayBeLost ||= part.phone === phone && part.at > Date.now() - SAVED_MS
    }
  }

  private async switchOn(phone: OneOfTwo): Promise<void> {
    this.off.delete(phone)
    this.calmSince = Date.now()
    await phone.hold(async () => {
      await phone.launch()
      await this.enter(phone)
    })
  }

  /** Gives whether the phone is ready for the start. */
  private async check(phone: OneOfTwo, { accepts = false, networkGoes = false } = {}): Promise<boolean> {
    this.calmSince = Date.now()
    return phone.hold(async () => {
      const { stage } = phone
      await stage.choose(FIRST)
      await stage.pressCheck()
      if (accepts && answerOf(phone) === 'offered') {
        if (networkGoes) this.setNetwork(phone, 'gone')
        stage.app.useOtherRun.setState({ answer: 'accepted' })
        await stage.pressCheck()
      }
      this.say(`  ${statusOf(phone)}, ${answerOf(phone)}`)
      return statusOf(phone) === 'ready'
    })
  }

  /** The driver wants to drive by this phone, and presses what leads there. */
  private async drive(phone: OneOfTwo): Promise<void> {
    const { context } = phone.stage.run.execution
    const wasChecked = statusOf(phone) === 'ready' && context?.trackId === phone.state.trackId
    const isReady = (wasChecked && context.stageId === FIRST) || (await this.check(phone, { accepts: true }))
    // What the server says meanwhile may take the first check back.
    if (!isReady && !(await this.check(phone, { accepts: true }))) return this.fault(`${phone.folder} can't start`)
    this.started.add(await phone.hold(() => phone.stage.start()))
    this.startedAt.set(phone, Date.now())
    this.isOnStage = true
    if (!this.isRecording(phone)) this.fault(`${phone.folder} doesn't record after its start`)
  }

  private pass(phone: OneOfTwo): void {
    phone.hold(() => phone.stage.pass(phone.stage.run.execution.passedItemIds.length + 1))
    this.passes.push({ phone, at: Date.now(), mayBeLost: false })
  }

  private async answer(phone: OneOfTwo): Promise<void> {
    if (answerOf(phone) !== 'offered') return
    this.calmSince = Date.now()
    await phone.hold(() => phone.stage.untilDone(phone.stage.app.goOnWithOtherRun()))
  }

  /** Whoever ends the stage on one phone doesn't drive on with the other. */
  private async finish(): Promise<void> {
    this.isOnStage = false
    for (const phone of PHONES) if (this.isDriven(phone)) await phone.hold(() => phone.stage.finish())
  }

  private organiserEnds(): void {
    this.calmSince = Date.now()
    for (const track of server.tracks.list()) track.endedByOrganizer ||= track.stageId === FIRST && !track.finished
  }

  private wait(seconds: number): Promise<void> {
    let second = 0
    return PHONES[0].wait(seconds * 1000, () => {
      second += 1
      for (const phone of PHONES) if (!this.off.has(phone)) phone.hold(() => this.passSecond(phone, second % 10 === 0))
    })
  }

  private passSecond(phone: OneOfTwo, isFrameDue: boolean): void {
    const { run, accessToken } = phone.stage
    // Beside a silent phone the run goes on under another track.
    if (this.isDriven(phone)) this.started.add(phone.state.trackId)
    if (this.isRecording(phone)) this.fixes.push({ phone, at: Date.now(), mayBeLost: false })
    phone.fix()
    if (!isFrameDue) return
    void run.flushNodePasses(accessToken)
    void phone.state.drainPendingJourneys({ accessToken, isTimed: true })
    void run.settleFinishedRun()
  }

  /** What the driver sees on the phones, and does about it. */
  private async look(): Promise<void> {
    const on = PHONES.filter((phone) => !this.off.has(phone))
    for (const phone of on) {
      for (const title of phone.stage.dialogs) {
        this.say(`${phone.folder} says ${title}`)
        if (title === '组织方已结束本赛段') this.isOnStage = false
        if (title === '已换到另一台设备') this.judgeStop(phone)
        await phone.hold(() => phone.stage.press())
      }
    }
    if (this.isOnStage && on.length > 0 && !on.some(this.isRecording)) await this.drive(this.pick(on))
    const isCalm = on.every(({ network }) => network === 'there') && Date.now() - this.calmSince > KNOWN_AFTER_MS
    const haveRun = on.filter((phone) => {
      const track = server.tracks.get(phone.state.trackId)
      // A phone that asks its driver, and so sends nothing, may have had its track created before it died.
      return this.isDriven(phone) && answerOf(phone) !== 'offered' && track && !track.handedOver && !track.finished
    })
    if (isCalm && haveRun.length > 1) this.fault('two phones record the run')
  }

  /** Only who has the other phone ready or drives with it, or went on there since the start here, wants this one to stop. */
  private judgeStop(phone: OneOfTwo): void {
    const wasTaken = (this.takenAt.get(phone) ?? 0) > (this.startedAt.get(phone) ?? 0)
    const other = otherOf(phone)
    const isSilent = this.off.has(other) || !other.state.sourceStatus.started
    if (this.isOnStage && !wasTaken && isSilent) this.fault(`${phone.folder} stops for nobody`)
  }

  async end(): Promise<void> {
    moods.calm()
    for (const phone of PHONES) {
      this.setNetwork(phone, 'there')
      if (this.off.has(phone)) await this.switchOn(phone)
    }
    await this.wait(200)
    await this.look()
    await this.finish()
    for (let round = 0; round < 3; round += 1) {
      await this.wait(60)
      for (const phone of PHONES) await phone.hold(() => phone.stage.sync())
    }
    this.lookForLost('fixes', this.fixes, (id) => server.tracks.get(id)?.points.map((point) => point.device_time) ?? [])
    this.lookForLost('waypoints', this.passes, (id) => server.nodePasses.of(id).map((pass) => pass.pass_device_time))
    const conflicts = server.tracks.list().flatMap((track) => track.conflicts)
    if (conflicts.length + server.nodePasses.conflicts.length > 0) this.fault('numbers were given twice')
  }

  /** Everything of the stage is under a track that this phone had for it. */
  private lookForLost(what: string, parts: Part[], timesOf: (trackId: string) => number[]): void {
    for (const phone of PHONES) {
      const own = server.tracks
        .list()
        .filter((track) => track.deviceId === phone.state.deviceId && track.stageId === FIRST)
      const times = new Set(own.flatMap(({ id }) => timesOf(id)))
      const lost = parts.filter((part) => part.phone === phone && !part.mayBeLost && !times.has(part.at))
      if (lost[0]) this.fault(`${phone.folder} lost ${lost.length} ${what}, from ${new Date(lost[0].at).toISOString()}`)
    }
  }
}

test.each(SEEDS)('day %i', async (seed) => {
  server.accounts.lifetimes.access = 1e9
  const day = new Day(randomNumbers(seed * 7919))
  await day.begin()
  for (let step = 0; step < STEPS; step += 1) await day.step()
  await day.end()
  expect(day.faults, `seed ${seed}\n${day.log.slice(-80).join('\n')}`).toEqual([])
})
