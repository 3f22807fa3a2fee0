/*
 * Plays random days on a simulated phone and checks that no fix is lost, doubled or filed under
 * the wrong track or user. A seed feeds the generator, from which Day draws weighted events and
 * their details. Day notes each fix that the app counted, with its track and user, and before the
 * app dies it marks those that may be missing. Its end calms everything so that waiting data goes
 * out; findFaults then compares the notes with the server and the vault. The calls must come in
 * that order: begin, the steps, end, findFaults.
 */
import { expect, vi } from 'vitest'
import { devServer } from '../../test/devServer'
import { CLOCK_ERRORS_MS, freshPhone } from '../../test/phone'
import { onRandomDays } from '../../test/randomDays'

// Days in the desert: driving while the network, the server, the disk, the drivers and the system do what they like.
// Afterwards every fix is with the server, under its own track and once, or in the vault under its owner.

const STEPS = 75
const FIXES_PER_SECOND = 5
const SAVED_EVERY_MS = 2000
/** What was written within this time before a power cut may be gone, see jsonFiles.ts. */
const LOST_WITH_POWER_MS = 150_000

const server = devServer()
const phone = freshPhone()
const USERS = ['user-linyuan', 'user-suhe']

/** A small generator of its own, so that a seed repeats its day. */
function randomFrom(seed: number) {
  let state = seed * 2654435761
  const next = () => {
    state = (state + 0x6d2b79f5) | 0
    let t = Math.imul(state ^ (state >>> 15), 1 | state)
    t = (t + Math.imul(t ^ (t >>> 7), 61 | t)) ^ t
    // The unsigned shift gives 0 to 2^32 - 1, so the quotient stays below 1 and upTo never reaches
    // its limit: upTo(15) gives 0 to 14.
    return ((t ^ (t >>> 14)) >>> 0) / 4294967296
  }
  return { chance: (share: number) => next() < share, upTo: (limit: number) => Math.floor(next() * limit) }
}

interface Fix {
  at: number
  trackId: string
  userId: string
  /**
   * Once set it stays set, because a fix that fell into the window of one death can't be demanded
   * after a later one.
   */
  mayBeLost: boolean
}

class Day {
  readonly fixes: Fix[] = []
  readonly log: string[] = []
  private user = USERS[0] as string
  private token = ''
  private stage = 1
  private diskFullSince: number | null = null
  /** When the disk was full before: what was driven then was written at its end. */
  private readonly wasFull: { since: number; until: number }[] = []

  constructor(private readonly random: ReturnType<typeof randomFrom>) {}

  async begin(): Promise<void> {
    await this.enter()
    await this.start()
  }

  /** What the app's frame does with a signed-in user: restore, bind the context, keep sending. */
  private async enter(): Promise<void> {
    const { user } = this
    this.token = phone.signIn(user)
    const restored = phone.state.hydrateOfflineQueue(user)
    // In half of the cases the context is bound while the restore is still running, so both orders
    // get tried. The second await waits for the restore either way.
    if (this.random.chance(0.5)) await restored
    this.bind()
    await restored
    // The token is read at each tick, so an interval from an earlier sign-in sends with the latest
    // token.
    setInterval(() => void phone.state.drainPendingJourneys({ accessToken: this.token }), 10_000)
  }

  private bind(): void {
    const { user, stage } = this
    const context = {
      eventId: `event-${user}`,
      userId: user,
      stageId: `stage-${stage}`,
      roadbookVersionId: `v${stage}`,
    }
    phone.state.setTrackContext(context)
  }

  private async start(): Promise<void> {
    const { startJourney } = phone.state
    // Awaited only after a second of simulated time: a start that waits for a timer couldn't
    // finish while the clock stands still. A start that fails, for want of a network for instance,
    // is part of the day.
    const started = startJourney({ accessToken: this.token, title: `赛段 ${this.stage}` }).catch(() => {})
    await phone.wait(1000)
    await started
  }

  private clockError = () => CLOCK_ERRORS_MS[this.random.upTo(CLOCK_ERRORS_MS.length)] ?? 0

  private fix = (): void => {
    for (let number = 0; number < FIXES_PER_SECOND; number += 1) {
      const { pointsReceived, trackId } = phone.state
      // The fixes of one burst share a clock reading, so each gets a millisecond of its own.
      // findFaults recognises a fix by this time.
      const at = phone.rightNow + number
      phone.fix({ device_time: at })
      // The app didn't count this fix, so it isn't expected anywhere, and the rest of the burst is
      // left out.
      if (phone.state.pointsReceived === pointsReceived) return
      this.fixes.push({ at, trackId, userId: this.user, mayBeLost: false })
    }
  }

  private drive = (seconds: number): Promise<void> => phone.wait(seconds * 1000, this.fix)

  async step(): Promise<void> {
    const { random } = this
    const { moods } = server
    const events: [name: string, share: number, happen: () => unknown][] = [
      ['no network', 8, () => moods.unreachable()],
      ['503', 5, () => moods.refuse(503, { path: '/points', times: 1 + random.upTo(4) })],
      ['server down', 3, () => moods.refuse(500)],
      ['an answer is lost', 8, () => moods.loseAnswer({ times: 1 + random.upTo(3) })],
      ['session refused', 2, () => moods.refuse(401, { times: 1 + random.upTo(5) })],
      ['track forgotten', 2, () => moods.refuse(404, { path: '/points', times: 1 })],
      ['refused for good', 2, () => moods.refuse(422, { path: '/points', times: 1 })],
      ['all refused for good', 2, () => moods.refuse(410, { path: '/points', times: 30 })],
      ['all is well', 18, () => moods.calm()],
      ['killed', 10, () => this.killed()],
      ['another driver', 3, () => this.handedOn()],
      ['signed out and in', 2, () => this.signedOut()],
      ['next stage', 4, () => this.nextStage()],
      ['finished', 4, () => this.finished()],
      ['uploads switched', 2, () => phone.state.toggleUploadEnabled()],
      ['GPS restarted', 2, () => phone.state.restartSource()],
      ['another receiver', 2, () => this.otherReceiver()],
      ['new track', 2, () => phone.state.startNewTrack()],
      ['back in the foreground', 5, () => void phone.state.flushQueue()],
      ['disk full', 2, () => this.diskFull()],
      ['disk emptied', 3, () => this.diskEmptied()],
      ['source stopped and started', 3, () => this.paused()],
      ['the clock is set', 3, () => phone.setClockTo(this.clockError())],
      ['satellites tell the time', 3, () => phone.hearSatellites()],
    ]
    // Each event is in the list as often as its share says. The shares add up to 100, so "killed"
    // with 10 comes in about one step of ten.
    const chances = events.flatMap((event) => Array.from({ length: event[1] }, () => event))
    const event = chances[random.upTo(chances.length)]
    if (event) {
      // Noted before the event runs, since the event may set the clock.
      this.log.push(`${new Date(phone.rightNow).toISOString()} ${event[0]}`)
      await event[2]()
    }
    await this.drive(random.chance(0.1) ? 90 : random.upTo(15))
  }

  private async killed(): Promise<void> {
    const busySince = phone.rightNow
    if (this.random.chance(0.7)) await this.getBusy()
    // Without a successful save, everything since the disk filled up is at risk, and one save
    // interval before that. With the disk full since second 100 and a kill at 160, fixes from
    // second 98 on may be lost.
    const safeUntil = Math.min(busySince, this.diskFullSince ?? busySince) - SAVED_EVERY_MS
    for (const fix of this.fixes) fix.mayBeLost ||= fix.at >= safeUntil
    if (this.random.chance(0.1)) {
      const settledUntil = this.settledUntil(safeUntil - LOST_WITH_POWER_MS)
      for (const fix of this.fixes) fix.mayBeLost ||= fix.at >= settledUntil
      await phone.losePower(this.random.chance(0.5) ? this.clockError() : undefined)
    } else await phone.kill()
    if (this.random.chance(0.5)) phone.diskFull = false
    // If the disk is still full, the span starts again here; the fixes of the span so far have
    // just been marked.
    this.diskFullSince = phone.diskFull ? phone.rightNow : null
    await phone.launch()
    while (this.random.chance(0.2)) await this.dieWhileStarting()
    await this.enter()
    if (this.random.chance(0.5)) await phone.state.resumeCollecting()
    else await this.start()
  }

  /** The last moment whose fixes were written down at `time`. */
  private settledUntil(time: number): number {
    // Say a power cut puts the limit at second 248. If the disk was full from 200 to 260, the
    // fixes of that span were written at its end, too late to count, so the limit moves back to
    // 198.
    const full = this.wasFull.find(({ since, until }) => since <= time && time <= until)
    return full ? full.since - SAVED_EVERY_MS : time
  }

  private async dieWhileStarting(): Promise<void> {
    phone.signIn(this.user)
    // Nothing here is awaited, so that the restart comes in the middle of restoring, binding or
    // resuming.
    void phone.state.hydrateOfflineQueue(this.user)
    if (this.random.chance(0.5)) this.bind()
    if (this.random.chance(0.5)) void phone.state.resumeCollecting()
    await this.someTurns()
    await phone.restart()
  }

  private async someTurns(): Promise<void> {
    // Gives the event loop 0 to 11 turns, so that work under way is cut off at varying points.
    for (let turns = this.random.upTo(12); turns > 0; turns -= 1) await new Promise(setImmediate)
  }

  /** Leaves writes and uploads halfway. */
  private async getBusy(): Promise<void> {
    this.fix()
    // The burst used up the next five milliseconds. The clock moves past them, or a later fix
    // could get the same time and the same key.
    vi.setSystemTime(Date.now() + FIXES_PER_SECOND)
    void phone.state.flushQueue()
    if (this.random.chance(0.2)) void phone.state.endJourney({ accessToken: this.token })
    if (this.random.chance(0.2)) phone.state.startNewTrack()
    await vi.advanceTimersByTimeAsync(this.random.upTo(2000))
    await this.someTurns()
  }

  private async handedOn(): Promise<void> {
    this.user = USERS.find((user) => user !== this.user) ?? this.user
    await this.enter()
    await this.start()
  }

  private async signedOut(): Promise<void> {
    phone.signIn(null)
    // Fixes that the app still counts while nobody is signed in are noted under the user who left
    // and comes back.
    await this.drive(this.random.upTo(12))
    await this.enter()
  }

  private async nextStage(): Promise<void> {
    this.stage += 1
    // The context of the new stage has to be bound before the journey that belongs to it starts.
    this.bind()
    await this.start()
  }

  private async finished(): Promise<void> {
    const ended = phone.state.endJourney({ accessToken: this.token, note: null })
    // Fixes go on arriving while the journey is being ended, which is why the end is awaited after
    // the drive.
    await this.drive(this.random.upTo(5))
    await ended
    await this.start()
  }

  private async otherReceiver(): Promise<void> {
    const { sourceMode, setSourceMode } = phone.state
    const changed = setSourceMode(sourceMode === 'nmea_direct' ? 'gps_connector_mock' : 'nmea_direct')
    await this.drive(2)
    await changed
  }

  private async paused(): Promise<void> {
    await phone.state.stop()
    await this.start()
  }

  private diskFull(): void {
    phone.diskFull = true
    // Keeps the first moment when the disk is already full, as the unsaved span began there.
    this.diskFullSince ??= phone.rightNow
  }

  private async diskEmptied(): Promise<void> {
    phone.diskFull = false
    // Until the next save.
    await this.drive(3)
    if (this.diskFullSince !== null) this.wasFull.push({ since: this.diskFullSince, until: phone.rightNow })
    this.diskFullSince = null
  }

  /** All is well again; the last journey ends, and everything that waits goes out. */
  async end(): Promise<void> {
    server.moods.calm()
    await this.diskEmptied()
    // The "uploads switched" event may have left uploads off, and then nothing would go out.
    if (!phone.state.uploadEnabled) phone.state.toggleUploadEnabled()
    await this.drive(10)
    await phone.state.endJourney({ accessToken: this.token })
    await phone.wait(60_000)
    // Brings in what a power cut has left to the vault's log.
    const { loadOfflineVault } = await import('./vault/vaultFile')
    await loadOfflineVault()
    await phone.settle()
  }
}

/**
 * The track and user are part of the key, so a fix that was filed wrongly shows up twice: as lost
 * and as foreign.
 */
const key = (userId: string, trackId: string, at: number) => `${userId} ${trackId} ${at}`

function findFaults(day: Day): string[] {
  const faults: string[] = []
  const kept = new Set<string>()
  for (const track of server.state.tracks.list()) {
    for (const point of track.points) kept.add(key(track.userId, track.id, point.device_time))
    if (track.conflicts.length > 0) faults.push(`${track.id} got numbers twice: ${track.conflicts}`)
    const times = track.points.map((point) => point.device_time)
    // Equal times are a fault too, so a fix that is stored twice in a row in one track is found
    // here.
    if (times.some((time, index) => time <= (times[index - 1] ?? 0))) faults.push(`${track.id} is out of order`)
  }
  for (const userId of USERS) {
    for (const { trackId, points } of phone.inVault(userId)) {
      for (const point of points) kept.add(key(userId, trackId, point.device_time))
    }
  }
  // Includes the fixes that may be lost: one that survived all the same must not pass for foreign.
  const driven = new Set(day.fixes.map((fix) => key(fix.userId, fix.trackId, fix.at)))
  const lost = day.fixes.filter((fix) => !fix.mayBeLost && !kept.has(key(fix.userId, fix.trackId, fix.at)))
  const foreign = [...kept].filter((one) => !driven.has(one))
  if (lost.length > 0) faults.push(`lost: ${lost.length}, first ${JSON.stringify(lost[0])}`)
  if (foreign.length > 0) faults.push(`under another track or user: ${foreign.length}, first ${foreign[0]}`)
  if (phone.state.collectUnsentJourneys().length > 0) faults.push('something still waits')
  return faults
}

onRandomDays([1, 2, 3, 4, 1052, 4207], async (seed) => {
  server.state.accounts.lifetimes.access = 1e10
  const day = new Day(randomFrom(seed))
  await day.begin()
  for (let step = 0; step < STEPS; step += 1) await day.step()
  await day.end()
  expect(findFaults(day), `seed ${seed}\n${day.log.join('\n')}`).toEqual([])
  // A day with hardly any fixes would have nothing to lose and would pass without proving much.
  expect(day.fixes.length).toBeGreaterThan(1000)
})
