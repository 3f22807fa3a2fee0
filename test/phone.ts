import { afterEach, beforeEach, vi } from 'vitest'
import type { PendingJourney } from '@/capture/parked/pendingJourney'
import type { SourcePoint } from '@/capture/trackPoint'
import type { OfflineVault } from '@/capture/vault/offlineVault'
import type { AuthSession } from '@/session/authSession'
import { devServer } from './devServer'
import * as bytes from './platform/byteFiles'
import * as disk from './platform/files'
import { phoneInHand } from './platform/phoneInHand'
import { PowerCuts } from './powerCuts'

// A phone for tests of what must survive: it drives, it is killed at any moment, and it starts again over the same
// files. Time is the test's; the files and the server are real.

type Store = typeof import('@/capture/ingestionStore').useIngestionStore

export const START = Date.UTC(2026, 4, 1, 2, 0, 0)
export const FAKE = ['setTimeout', 'clearTimeout', 'setInterval', 'clearInterval', 'Date'] as const

const HOUR_MS = 3_600_000
/** By how much a phone's clock is wrong. An empty battery may bring it back to 1970. */
export const CLOCK_ERRORS_MS = [HOUR_MS, -HOUR_MS, 5 * 24 * HOUR_MS, -5 * 24 * HOUR_MS, HOUR_MS - START] as const
export const realFetch = globalThis.fetch

/** One run of the app. A killed one gets no answer any more, from nobody, so it can't do anything either. */
interface Run {
  alive: boolean
  /** Steps that are with the disk or the server. */
  pending: number
  emit: (point: SourcePoint) => void
}

function during<A extends unknown[], R>(run: Run, step: (...args: A) => Promise<R>) {
  return (...args: A) =>
    new Promise<R>((resolve, reject) => {
      if (!run.alive) return
      run.pending += 1
      const settle =
        <T>(then: (value: T) => void) =>
        (value: T) => {
          run.pending -= 1
          if (run.alive) then(value)
        }
      step(...args).then(settle(resolve), settle(reject))
    })
}

/** For a test file: before each test the phone is as new and the server knows nothing. */
export function freshPhone(): Phone {
  const phone = new Phone()
  beforeEach(async () => {
    for (const name of await disk.listFiles('')) await disk.deleteFile(name)
    phone.bytesWritten = 0
    devServer().state.reset()
    devServer().moods.calm()
    await phone.switchOn()
  })
  afterEach(() => phone.switchOff())
  return phone
}

export class Phone {
  store!: Store
  diskFull = false
  bytesWritten = 0
  private powerCuts = new PowerCuts(() => this.rightNow)
  private clockErrorMs = 0
  private boots = 1
  private switchedOnAt = START - 3_600_000
  private setTime!: typeof import('@/platform/clock').setTime
  /** Not in a browser. */
  countsSleep = true
  /** What a starting source meets: the location services switched off, no permission, or a driver who still reads why. */
  locationIs: 'on' | 'off' | 'refused' | 'asked' = 'on'
  /** How often the driver was asked for the location without an answer. */
  openQuestions = 0
  /** No outside receiver answers. */
  receiverIsMissing = false
  fetch = realFetch
  /** How a request gets to the server. */
  protected reach = realFetch
  protected run: Run | null = null
  private sessions = new Map<string, Pick<AuthSession, 'accessToken' | 'refreshToken'>>()
  private auth!: typeof import('@/session/authStore').useAuthStore

  /** At a time of its own, which passes only when told to. */
  async switchOn(): Promise<void> {
    vi.useFakeTimers({ toFake: [...FAKE], now: START })
    this.isNew()
    await this.launch()
  }

  protected isNew(): void {
    this.sessions.clear()
    this.diskFull = false
    this.receiverIsMissing = false
    this.locationIs = 'on'
    this.openQuestions = 0
    this.clockErrorMs = 0
    this.boots += 1
    this.switchedOnAt = START - 3_600_000
    this.countsSleep = true
  }

  /** Time and network are the machine's again. */
  async switchOff(): Promise<void> {
    await this.kill()
    vi.useRealTimers()
    globalThis.fetch = realFetch
  }

  /** Starts the app as it is after its installation or after a kill. */
  async launch(): Promise<void> {
    const run: Run = { alive: true, pending: 0, emit: () => {} }
    this.run = run
    vi.resetModules()
    const writeText: typeof disk.writeText = async (path, text) => {
      const fits = text === '' || !this.diskFull
      await disk.writeText(path, fits ? text : '')
      this.powerCuts.written(path)
      if (!fits) throw new Error('no space left')
      this.bytesWritten += typeof text === 'string' ? text.length : text.reduce((sum, part) => sum + part.length, 0)
    }
    const appendText: typeof disk.appendText = async (path, text) => {
      if (this.diskFull) throw new Error('no space left')
      await disk.appendText(path, text)
      this.powerCuts.appended(path, text)
      this.bytesWritten += text.length
    }
    const moveFile: typeof disk.moveFile = async (from, to) => {
      await disk.moveFile(from, to)
      this.powerCuts.moved(from, to)
    }
    vi.doMock('./platform/files', () => ({
      ...disk,
      readText: during(run, disk.readText),
      listFiles: during(run, disk.listFiles),
      writtenAt: during(run, disk.writtenAt),
      writeText: during(run, writeText),
      appendText: during(run, appendText),
      moveFile: during(run, moveFile),
      deleteFile: during(run, disk.deleteFile),
      writeTextNow: (path: string, text: string) => {
        if (!run.alive) return
        disk.writeTextNow(path, text)
        this.powerCuts.written(path)
      },
    }))
    vi.doMock('@/platform/monotonicClock', () => ({
      monotonicNow: () => this.rightNow - this.switchedOnAt,
      bootCount: () => (this.countsSleep ? this.boots : null),
      countsSleep: this.countsSleep,
    }))
    const arriving =
      <A extends unknown[], R>(step: (...args: A) => Promise<R>, placeOf: (...args: A) => string) =>
      async (...args: A) => {
        const result = await step(...args)
        this.powerCuts.written(placeOf(...args))
        return result
      }
    vi.doMock('./platform/byteFiles', () => ({
      ...bytes,
      downloadFile: during(
        run,
        arriving(bytes.downloadFile, (_, to) => to),
      ),
      copyFile: during(
        run,
        arriving(bytes.copyFile, (_, to) => to),
      ),
      keepFile: during(run, async (from: string, to: string) => {
        await bytes.keepFile(from, to)
        this.powerCuts.moved(from, to)
      }),
    }))
    vi.doMock('@/platform/permissions', () => ({ locationPermission: { check: async () => ({ granted: true }) } }))
    vi.doMock('@/capture/sources/systemLocationSource', () => ({
      createMockLocationGpsSource: () => fakeSource(run, this),
    }))
    vi.doMock('@/capture/sources/rawStreamSource', () => ({
      createRawDirectGpsSource: () => fakeSource(run, this, 'nmea_direct'),
    }))
    this.fetch = during(run, async (...request: Parameters<typeof fetch>) => {
      const answer = await this.reach(...request)
      // One without content takes none, not even an empty one.
      return new Response(answer.status === 204 ? null : await answer.arrayBuffer(), answer)
    })
    globalThis.fetch = (...request) => (phoneInHand.getStore() ?? this).fetch(...request)
    this.setTime = (await import('@/platform/clock')).setTime
    this.store = (await import('@/capture/ingestionStore')).useIngestionStore
    this.auth = (await import('@/session/authStore')).useAuthStore
  }

  /** What a right clock says. */
  get rightNow(): number {
    return Date.now() - this.clockErrorMs
  }

  /** The satellites tell the time, as they do with each fix of a receiver of the phone's own. */
  hearSatellites(): void {
    this.setTime(this.rightNow)
  }

  /** Somebody sets the phone's clock, by so much, or the network sets it right. */
  setClock(ms: number): void {
    this.clockErrorMs += ms
    vi.setSystemTime(Date.now() + ms)
  }

  /** The phone's clock is so much ahead from now on. */
  setClockTo(errorMs: number): void {
    this.setClock(errorMs - this.clockErrorMs)
  }

  /** From one moment to the next, like the system does it. What the disk was doing is done. */
  async kill(): Promise<void> {
    const { run } = this
    if (!run) return
    run.alive = false
    this.stopTimers()
    while (run.pending > 0) await new Promise(setImmediate)
  }

  protected stopTimers(): void {
    const time = Date.now()
    vi.clearAllTimers()
    vi.setSystemTime(time)
  }

  /**
   * The battery dies: what the system has not brought to the disk yet is gone as well. The phone's clock may be wrong
   * afterwards, by so much.
   */
  async losePower(clockErrorMs = this.clockErrorMs): Promise<void> {
    await this.kill()
    this.powerCuts.happen()
    this.boots += 1
    this.switchedOnAt = this.rightNow
    this.setClockTo(clockErrorMs)
  }

  get state() {
    return this.store.getState()
  }

  /** The session store holds this user's session; nobody else is told. */
  signIn(userId: string | null): string {
    const account = devServer().state.accounts.byId(userId ?? '')
    if (!account) {
      this.auth.setState({ session: null, isHydrated: true })
      return ''
    }
    const issue = () => {
      const { access_token: accessToken, refresh_token: refreshToken } = devServer().state.accounts.issueTokens(account)
      return { accessToken, refreshToken }
    }
    const session = this.sessions.get(account.id) ?? issue()
    this.sessions.set(account.id, session)
    this.auth.setState({ session: { ...session, user: { id: account.id } } as never, isHydrated: true })
    return session.accessToken
  }

  /** What the vault's file holds of a user. */
  inVault(userId: string): PendingJourney[] {
    const text = disk.readTextNow('ranvik-offline-vault.json')
    const { owners }: OfflineVault = text ? JSON.parse(text) : { owners: [] }
    return owners.filter((owner) => owner.userId === userId).flatMap((owner) => owner.journeys)
  }

  /** What the app's frame does for a signed-in user. Gives the user's token. */
  async enter(userId: string, context: { eventId?: string; stageId?: string } = {}): Promise<string> {
    const token = this.signIn(userId)
    await this.state.hydrateOfflineQueue(userId)
    const { eventId = 'event-dunes', stageId = null } = context
    this.state.setTrackContext({ eventId, userId, stageId, roadbookVersionId: stageId && 'v1' })
    await this.settle()
    return token
  }

  async restart(): Promise<void> {
    await this.kill()
    await this.launch()
  }

  /** A fix arrives, here and now. Its time is the satellites'. */
  fix(point: Partial<SourcePoint> = {}): SourcePoint {
    const at = this.rightNow
    const moved = (at - START) / 1e9
    const fix: SourcePoint = {
      device_time: at,
      lat: 40 + moved,
      lng: 94 + moved,
      provider: 'gps',
      source: 'system_location',
      ...point,
    }
    this.run?.emit(fix)
    return fix
  }

  /** Something is with the disk or the server. */
  get isBusy(): boolean {
    return (this.run?.pending ?? 0) > 0
  }

  /** Lets the disk and the server finish what they were asked for. */
  async settle(): Promise<void> {
    for (let quiet = 0; quiet < 4; quiet += 1) {
      await new Promise(setImmediate)
      if (this.isBusy) quiet = -1
    }
  }

  /** Lets time pass; `each` runs once a second. */
  async wait(ms: number, each = () => {}): Promise<void> {
    for (let left = ms; left > 0; left -= 1000) {
      each()
      await this.settle()
      await vi.advanceTimersByTimeAsync(Math.min(left, 1000))
      await this.settle()
    }
  }
}

function fakeSource(run: Run, phone: Phone, mode: 'gps_connector_mock' | 'nmea_direct' = 'gps_connector_mock') {
  const listeners = new Set<(point: SourcePoint) => void>()
  let started = false
  let failed = false
  const status = () => ({
    mode,
    state: started ? 'running' : failed ? 'error' : 'stopped',
    started,
    providerHint: 'gps',
    connectionHint: 'system-location',
    lastError: null,
  })
  return {
    mode,
    async start() {
      if (mode === 'nmea_direct' && phone.receiverIsMissing) throw new Error('没有找到外部设备')
      if (phone.locationIs === 'asked') {
        phone.openQuestions += 1
        await new Promise(() => {})
      }
      failed = phone.locationIs !== 'on'
      started = !failed
      run.emit = (point) => {
        for (const listener of started ? listeners : []) listener(point)
      }
    },
    async stop() {
      started = false
    },
    getStatus: async () => status(),
    startsQuietly: async () => phone.locationIs !== 'refused' && phone.locationIs !== 'asked',
    subscribe(listener: (point: SourcePoint) => void) {
      listeners.add(listener)
      return () => listeners.delete(listener)
    },
  }
}
