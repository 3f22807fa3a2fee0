import { expect, vi } from 'vitest'
import { devServer } from '../../../test/devServer'
import { onRandomDays } from '../../../test/randomDays'
import { randomNumbers } from '../../../test/stageDrive'
import { type OneOfTwo, twoPhones } from '../../../test/twoPhones'

// Days of a driver with two phones, of which either may be dead, without network, or in use for something else, while the
// organiser corrects the roadbook. Whatever happens, the car is recorded, by one phone as the run, and there is a key that
// leads on. In the evening the stage is finished, once, unless the driver wanted more.

const STEPS = 40
const LIN = 'user-linyuan'
const [EVENT, FIRST, SECOND] = ['event-yadan', 'stage-yadan-1', 'stage-yadan-2']
/** What a kill may take. */
const SAVED_MS = 4000
const NIGHT_MS = 9 * 3_600_000
/** A car that has left the start is no longer in its zone. */
const AT_THE_LINE_MS = 30_000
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
const isAtStart = (phone: OneOfTwo) => ['ready', 'waiting_start'].includes(statusOf(phone))
const otherOf = (phone: OneOfTwo) => PHONES.find((each) => each !== phone) as OneOfTwo

class Day {
  readonly faults: string[] = []
  readonly log: string[] = []
  private readonly off = new Set<OneOfTwo>()
  private readonly fixes: Part[] = []
  private readonly passes: Part[] = []
  /** What a phone has recorded between its check and the start. */
  private readonly ways: Part[] = []
  /** Tracks on which the stage was started. */
  private readonly started = new Set<string>()
  private readonly startedAt = new Map<OneOfTwo, number>()
  /** When the driver has gone on with this phone's run on the other one. */
  private readonly takenAt = new Map<OneOfTwo, number>()
  /** The car is on the stage, as its driver sees it. */
  private isOnStage = false
  private onStageSince = 0
  /** What closes the page before the start, where it was left open. */
  private readonly pages = new Map<OneOfTwo, () => void>()
  /** When the stage starts by itself on phones with that page. */
  private startsAt = 0
  /** Phones that have started by themselves beside the one that the driver looks at. */
  private readonly unnoticed = new Set<OneOfTwo>()
  /** Otherwise the stage only starts by itself, or goes by with a phone that was checked. */
  private pressesStart = true
  private drivesAgain = false
  /** On half of the days one phone is only taken along: it is checked and never used. */
  private spare: OneOfTwo | null = null
  /** Phones whose run was none, as their driver said at its end. */
  private readonly leftOut = new Set<OneOfTwo>()
  private hasEnded = false
  /** The driver wants to drive the stage again, or has ended it without saying that two phones were one run. */
  private wantsMore = false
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
    this.startsAt = Date.now() + this.random() * 1_200_000
    this.spare = this.pick([...PHONES, null, null])
    this.drivesAgain = !this.spare && this.random() < 0.3
    this.pressesStart = this.random() < 0.85
    if (this.random() < 0.3) await this.passEvening()
  }

  /** Careful crews check their phones the evening before, and organisers correct roadbooks overnight. */
  private async passEvening(): Promise<void> {
    this.say('the evening before')
    for (const phone of PHONES) {
      this.setNetwork(phone, this.pick(['there', 'gone']))
      if (this.random() < 0.6) await this.check(phone)
    }
    await this.wait(20)
    for (const phone of PHONES) await this.kill(phone)
    await vi.advanceTimersByTimeAsync(NIGHT_MS)
    this.startsAt += NIGHT_MS
    if (this.random() < 0.6) this.correctRoadbook()
    for (const phone of PHONES) {
      this.setNetwork(phone, 'there')
      await this.switchOn(phone)
    }
  }

  private correctRoadbook(): void {
    this.say('the roadbook is corrected')
    server.events.publishRoadbook(EVENT, FIRST)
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
      ['may hear of a correction', 1, () => this.correctRoadbook()],
    ]
    const isSpare = phone === this.spare
    const isOnlyOne = this.spare !== null && !isSpare
    const whileOn: Step[] = [
      ['is killed', 2, () => this.kill(phone).then(() => this.switchOn(phone))],
      ['dies', isOnlyOne ? 0 : 5, () => this.kill(phone)],
    ]
    const onStage: Step[] = [
      ['passes a waypoint', isSpare ? 0 : 4, () => this.pass(phone)],
      ['is asked', isSpare ? 0 : 4, () => this.answer(phone)],
      ['ends the stage', isSpare ? 0 : 1, () => this.finish()],
      ['hears the organiser', this.spare ? 0 : 1, () => this.organiserEnds()],
    ]
    const inHand: Step[] = [
      ['drives', isSpare || !this.pressesStart ? 0 : this.isOnStage ? 2 : 12, () => this.drive(phone)],
      ['is checked and put away', 5, () => this.check(phone)],
      ['is checked and waits for the start', 5, () => this.waitForStart(phone)],
      [
        'is to take over, and is given up',
        this.spare ? 0 : 6,
        () => this.check(phone, { accepts: true, networkGoes: true }),
      ],
      ['is used for another stage', 5, () => this.openOther(phone)],
    ]
    const goesHome = this.hasEnded && !this.drivesAgain && !this.isOnStage
    const steps = this.off.has(phone)
      ? [...always, ['is switched on', 12, () => this.switchOn(phone)] satisfies Step]
      : [...always, ...whileOn, ...(goesHome ? [] : this.isDriven(phone) ? onStage : inHand)]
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
    this.pages.delete(phone)
    for (const part of [...this.fixes, ...this.ways, ...this.passes]) {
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

  private closePage(phone: OneOfTwo): void {
    this.pages.get(phone)?.()
    this.pages.delete(phone)
  }

  private async openOther(phone: OneOfTwo): Promise<void> {
    this.closePage(phone)
    await phone.hold(() => phone.stage.choose(SECOND))
  }

  /** The driver presses 开始赛事, which opens the page before the start. */
  private async openPage(phone: OneOfTwo): Promise<void> {
    const { stage } = phone
    this.closePage(phone)
    this.wantsMore ||= this.hasEnded
    await stage.choose(FIRST)
    await stage.untilDone(stage.workbench.getState().loadStageTasks(stage.accessToken, EVENT))
    const task = stage.workbench.getState().stageTasksByEvent[EVENT]?.find((one) => one.stage.id === FIRST)
    if (task) await stage.untilDone(stage.app.ensureRoadbook(task, { isStart: true }))
    // The track follows the roadbook.
    await stage.choose(FIRST)
    this.pages.set(phone, stage.app.keepCheck())
  }

  /** Gives whether the phone is ready for the start. */
  private async check(phone: OneOfTwo, options = {}): Promise<boolean> {
    const isReady = await this.waitForStart(phone, options)
    this.closePage(phone)
    return isReady
  }

  /** The same, with the page left open. */
  private async waitForStart(phone: OneOfTwo, { accepts = false, networkGoes = false } = {}): Promise<boolean> {
    this.calmSince = Date.now()
    return phone.hold(async () => {
      const { stage } = phone
      await this.openPage(phone)
      await stage.pressCheck()
      if (accepts && answerOf(phone) === 'offered') {
        if (networkGoes) this.setNetwork(phone, 'gone')
        // Who leaves the run to a phone and then doesn't use it may end the stage on the other one.
        this.wantsMore ||= networkGoes
        this.say(`  ${this.answerOnPage(phone)}`)
        await stage.pressCheck()
      }
      this.say(`  ${statusOf(phone)}, ${answerOf(phone)}`)
      return statusOf(phone) === 'ready'
    })
  }

  /** By the same roadbook the run goes on; otherwise there is only the key that begins anew. */
  private answerOnPage({ stage }: OneOfTwo): string {
    const { useOtherRun, beginApart, canContinue } = stage.app
    const { candidate } = useOtherRun.getState()
    const version = stage.workbench.getState().stageRoadbookCache[FIRST]?.currentVersion.id ?? ''
    if (candidate && !canContinue(candidate, version)) {
      beginApart()
      this.wantsMore = true
      return '用这台重新开始'
    }
    useOtherRun.setState({ answer: 'accepted' })
    return '接着跑'
  }

  /** The driver wants to drive by this phone, and presses what leads there. */
  private async drive(phone: OneOfTwo): Promise<void> {
    const { context } = phone.stage.run.execution
    const wasChecked = statusOf(phone) === 'ready' && context?.trackId === phone.state.trackId
    const isReady = (wasChecked && context.stageId === FIRST) || (await this.check(phone, { accepts: true }))
    // What the server says meanwhile may take the first check back.
    if (!isReady && !(await this.check(phone, { accepts: true }))) return this.fault(`${phone.folder} can't start`)
    await phone.hold(() => phone.stage.start())
    this.noteStart(phone)
    if (!this.isRecording(phone)) this.fault(`${phone.folder} doesn't record after its start`)
  }

  private noteStart(phone: OneOfTwo): void {
    this.started.add(phone.state.trackId)
    this.startedAt.set(phone, Date.now())
    this.unnoticed.delete(phone)
    if (!this.isOnStage) this.onStageSince = Date.now()
    this.isOnStage = true
  }

  /** What the page before the start does by itself, in a car that stands at the line. */
  private startByItself(phone: OneOfTwo): void {
    const { stage } = phone
    const hasOtherRun = answerOf(phone) === 'accepted' || stage.app.continuedTrackId() !== null
    const mayComeBack = !this.hasEnded || this.drivesAgain
    const isAtLine = this.isOnStage ? Date.now() - this.onStageSince < AT_THE_LINE_MS : mayComeBack
    if (Date.now() < this.startsAt || hasOtherRun || !isAtStart(phone) || !isAtLine) return
    this.say(`${phone.folder} starts by itself`)
    stage.app.startRun()
    this.started.add(phone.state.trackId)
    // Beside the phone that the driver looks at, or in a bag.
    if (this.isOnStage || phone === this.spare) this.unnoticed.add(phone)
    else this.noteStart(phone)
  }

  private pass(phone: OneOfTwo): void {
    phone.hold(() => phone.stage.pass(phone.stage.run.execution.passedItemIds.length + 1))
    this.passes.push({ phone, at: Date.now(), mayBeLost: false })
  }

  private async answer(phone: OneOfTwo): Promise<void> {
    if (answerOf(phone) !== 'offered') return
    this.calmSince = Date.now()
    const { stage } = phone
    const { candidate } = stage.app.useOtherRun.getState()
    const isSame = candidate && stage.app.canContinue(candidate, stage.run.execution.context?.roadbookVersionId ?? '')
    this.unnoticed.delete(phone)
    this.wantsMore ||= !isSame
    await phone.hold(() => (isSame ? stage.untilDone(stage.app.goOnWithOtherRun()) : stage.app.beginApart()))
  }

  /** Whoever ends the stage on one phone doesn't drive on with the other. One that has started unnoticed goes on. */
  private async finish(): Promise<void> {
    this.isOnStage = false
    this.hasEnded = true
    const driven = PHONES.filter(this.isDriven)
    const inUse = driven.filter((phone) => !this.unnoticed.has(phone))
    for (const phone of inUse.length > 0 ? inUse : driven) await this.endOn(phone)
  }

  /** Where another phone has ended the stage, its driver is asked whether this one counts as well. */
  private async endOn(phone: OneOfTwo): Promise<void> {
    const { accessToken, workbench } = phone.stage
    const { isEndedElsewhere, takeBackRun } = phone.stage.app
    await phone.hold(() => phone.stage.untilDone(workbench.getState().loadStageTasks(accessToken, EVENT)))
    if (phone.hold(isEndedElsewhere)) {
      this.say(`  ${phone.folder} doesn't count`)
      this.leftOut.add(phone)
      await phone.hold(() => phone.stage.untilDone(takeBackRun()))
      return
    }
    // Who leaves it open whether two phones are one run ends two.
    this.wantsMore ||= answerOf(phone) === 'offered' || (this.startedAt.size > 1 && answerOf(phone) !== 'settled')
    await phone.hold(() => phone.stage.finish())
  }

  private organiserEnds(): void {
    this.calmSince = Date.now()
    this.hasEnded = true
    // Who drives on with the other phone does so on purpose.
    this.wantsMore = true
    for (const track of server.tracks.list()) track.endedByOrganizer ||= track.stageId === FIRST && !track.finished
  }

  private wait(seconds: number): Promise<void> {
    let second = 0
    return PHONES[0].wait(seconds * 1000, () => {
      second += 1
      for (const phone of PHONES) if (!this.off.has(phone)) phone.hold(() => this.passSecond(phone, second % 10 === 0))
      for (const phone of this.pages.keys()) phone.hold(() => this.startByItself(phone))
    })
  }

  private passSecond(phone: OneOfTwo, isFrameDue: boolean): void {
    const { run, accessToken } = phone.stage
    // Beside a silent phone the run goes on under another track.
    if (this.isDriven(phone)) this.started.add(phone.state.trackId)
    const part = { phone, at: Date.now(), mayBeLost: false }
    if (this.isRecording(phone)) this.fixes.push(part)
    else if (isAtStart(phone) && phone.state.sourceStatus.started) this.ways.push(part)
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
    const usable = on.filter((phone) => phone !== this.spare)
    if (this.isOnStage && usable.length > 0 && !usable.some(this.isRecording)) await this.drive(this.pick(usable))
    const isCalm = on.every(({ network }) => network === 'there') && Date.now() - this.calmSince > KNOWN_AFTER_MS
    const haveRun = on.filter((phone) => {
      const track = server.tracks.get(phone.state.trackId)
      // A phone that asks its driver, and so sends nothing, may have had its track created before it died.
      return this.isDriven(phone) && answerOf(phone) !== 'offered' && track && !track.handedOver && !track.finished
    })
    if (isCalm && haveRun.length > 1 && !this.wantsMore) this.fault('two phones record the run')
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
    const isStillToCome = !this.hasEnded && !this.isOnStage && this.pressesStart
    if (isStillToCome) await this.drive(this.pick(PHONES.filter((phone) => phone !== this.spare)))
    await this.wait(40)
    for (const phone of PHONES) if (this.isDriven(phone) && !this.unnoticed.has(phone)) await this.answer(phone)
    await this.wait(40)
    await this.look()
    if (this.isOnStage) await this.finish()
    for (const phone of PHONES) this.closePage(phone)
    await this.send()
    this.lookAtResult()
    // What was never a drive of this stage goes out with the next one.
    for (const phone of PHONES) {
      if (this.isDriven(phone)) await this.endOn(phone)
      await this.openOther(phone)
    }
    await this.send()
    if (!this.wantsMore) this.lookAtResult()
    const pointsOf = (id: string) => server.tracks.get(id)?.points.map((point) => point.device_time) ?? []
    this.lookForLost('fixes', this.fixes, pointsOf)
    this.lookForLost('fixes before the start', this.ways, pointsOf, { isOfStage: false })
    this.lookForLost('waypoints', this.passes, (id) => server.nodePasses.of(id).map((pass) => pass.pass_device_time))
    const conflicts = server.tracks.list().flatMap((track) => track.conflicts)
    if (conflicts.length + server.nodePasses.conflicts.length > 0) this.fault('numbers were given twice')
  }

  private async send(): Promise<void> {
    for (let round = 0; round < 3; round += 1) {
      await this.wait(60)
      for (const phone of PHONES) await phone.hold(() => phone.stage.sync())
    }
  }

  /** What the organiser and the driver's stage list see in the evening. */
  private lookAtResult(): void {
    const runs = server.tracks.list().filter((track) => track.stageId === FIRST && !track.handedOver)
    const finished = runs.filter((track) => track.finished)
    const told = () =>
      runs.map(({ id, finished: isFinished }) => `${id} ${isFinished ? 'finished' : 'open'}`).join(', ')
    if (!this.hasEnded || (this.wantsMore && !this.spare)) return
    if (finished.length !== 1) this.fault(`there are ${finished.length} finished runs: ${told()}`)
    if (!runs.at(-1)?.finished) this.fault(`the finished stage reads as unfinished: ${told()}`)
  }

  /** Everything of the stage is under a track that this phone had for it; what came before may be the way there. */
  private lookForLost(
    what: string,
    parts: Part[],
    timesOf: (trackId: string) => number[],
    { isOfStage = true } = {},
  ): void {
    for (const phone of PHONES) {
      const own = server.tracks
        .list()
        .filter(
          (track) =>
            track.deviceId === phone.state.deviceId &&
            (track.stageId === FIRST || !isOfStage || this.leftOut.has(phone)),
        )
      const times = new Set(own.flatMap(({ id }) => timesOf(id)))
      const lost = parts.filter((part) => part.phone === phone && !part.mayBeLost && !times.has(part.at))
      if (lost[0]) this.fault(`${phone.folder} lost ${lost.length} ${what}, from ${new Date(lost[0].at).toISOString()}`)
    }
  }
}

onRandomDays([2, 5, 16], async (seed) => {
  server.accounts.lifetimes.access = 1e9
  const day = new Day(randomNumbers(seed * 7919))
  await day.begin()
  for (let step = 0; step < STEPS; step += 1) await day.step()
  await day.end()
  expect(day.faults, `seed ${seed}\n${day.log.slice(-80).join('\n')}`).toEqual([])
})
