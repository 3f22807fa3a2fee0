import { batchSizeFor, judgeRefusal, noteAccepted } from '@/capture/badPointSearch'
import { buildSettings } from '@/platform/buildSettings'
import { monotonicNow } from '@/platform/monotonicClock'
import { fileSize } from '@/platform/storage/byteFiles'
import { meaningOf } from '@/server/meaning'
import { CLOCKS_AGREE_MS } from '../location/tripFix'
import type { ServerJourney } from '../trip/serverJourney'
import * as server from '../trip/tripApi'
import { verdictOn } from './journeyActions'
import { fullySynced, isUnsent, readyToFinish, scopeOf, sentPartsOf, waitingOnMedia } from './journeyCounts'
import { type JourneyInSync, JourneyLeft, journeyOf } from './journeyInSync'
import type { LocalCheckin, LocalJourney, LocalMedia, LocalTaskResult } from './localJourney'
import { Troubles } from './troubles'

// One pass over a journey: everything the server lacks, what matters most first. What it refuses for good is marked and
// left behind; whatever else goes wrong waits for the next pass. What fails while the server does all else doesn't hold up
// what comes after it; only the finish waits for all but the photos.

const POINTS_PER_REQUEST = 500

/** By how much the clock was set since the start that the server has: that may be of a request whose answer was lost. */
function clockMovedSince(start: string | null, { startedAt, clockMovedMs }: LocalJourney): number {
  return Math.abs(Date.parse(start ?? '') - (startedAt - clockMovedMs)) < CLOCKS_AGREE_MS ? clockMovedMs : 0
}

const LOOK_EVERY_MS = 60_000
/** When the server last told how a journey stands, by the journey's id. */
const looks = new Map<string, number>()

/** Whether to ask the server if a journey still goes on: another phone may have ended it. */
export const isLookDue = ({ clientJourneyId, serverId, status }: LocalJourney): boolean =>
  serverId !== null &&
  status !== 'finished' &&
  monotonicNow() - (looks.get(clientJourneyId) ?? Number.NEGATIVE_INFINITY) >= LOOK_EVERY_MS

const iso = (at: number) => new Date(at).toISOString()

/** Sends all but the free photos. Gives the function that sends those, or null when nothing more is to be tried. */
export async function sendJourney(sync: JourneyInSync): Promise<(() => Promise<void>) | null> {
  const pass = new Pass(sync)
  const noted = (error: unknown) => {
    if (!(error instanceof JourneyLeft)) sync.change((journey) => ({ ...journey, ...troubleOf(error) }))
  }
  try {
    return (await pass.run()) ? () => pass.end().catch(noted) : null
  } catch (error) {
    noted(error)
    return null
  }
}

const troubleOf = (error: unknown): Pick<LocalJourney, 'lastError' | 'syncIssue'> => ({
  lastError: (error instanceof Error && error.message) || '传不上去，稍后自动重试',
  syncIssue: error instanceof server.TripRequestError ? 'server' : 'offline',
})

type ItemList = 'events' | 'checkins' | 'tasks' | 'media'

/** How often each photo has failed. The next time it makes way for the others. */
const failures = new Map<string, number>()
const failuresOf = ({ clientId }: LocalMedia) => failures.get(clientId) ?? 0

class Pass {
  private photoTrouble: unknown = null
  private recordTrouble: unknown = null
  private owed: server.TripRequestError | null = null
  private readonly passedOver = new Set<string>()
  private readonly troubles: Troubles

  constructor(private readonly sync: JourneyInSync) {
    this.troubles = new Troubles(sync)
  }

  /** Sends all but the free photos. Gives whether the server has the journey at all. */
  async run(): Promise<boolean> {
    this.troubles.beginAgain()
    if (!(await this.create())) return false
    await this.lookForEnd()
    await this.orPassOver('events', () => this.sendEvents())
    await this.orPassOver('scope', () => this.sendScope())
    await this.orPassOver('points', () => this.sendPoints())
    await this.sendRecords()
    await this.sendProofs()
    await this.orPassOver('finish', () => this.sendFinish())
    return true
  }

  async end(): Promise<void> {
    await this.sendFreePhotos()
    // A photo that got through has cleared the refusal, though the server still won't take what comes first.
    if (this.owed) this.troubles.setAside(this.owed)
    this.sync.change((journey) => {
      const trouble = this.recordTrouble ?? this.photoTrouble
      if (trouble !== null) return { ...journey, ...troubleOf(trouble) }
      const isClear = journey.lastError === null && journey.syncIssue === null && journey.refusal === null
      return isClear ? journey : { ...journey, lastError: null, syncIssue: null, refusal: null }
    })
  }

  private get journey(): LocalJourney {
    return journeyOf(this.sync)
  }

  /** One request. An answer that comes after the journey was left counts for nobody. */
  private async ask<T>(request: (token: string, journeyId: string) => Promise<T>): Promise<T> {
    const { serverId } = this.journey
    if (this.sync.isOvertaken()) throw new JourneyLeft()
    const answer = await request(this.sync.token, serverId ?? '').catch((error) => {
      throw this.sync.read() ? error : new JourneyLeft()
    })
    if (!this.sync.read()) throw new JourneyLeft()
    return answer
  }

  /** Gives the answer; null after a final refusal, which `onRefused` has noted. Any other failure ends the pass. */
  private async deliver<T>(
    key: string,
    request: (token: string, journeyId: string) => Promise<T>,
    onRefused: (words: string, refusal: server.TripRequestError) => void,
  ): Promise<T | null> {
    try {
      const answer = await this.ask(request)
      this.troubles.forget(key)
      return answer
    } catch (error) {
      if (!(await this.troubles.isFinal(key, error))) throw error
      const refusal = error as server.TripRequestError
      onRefused(refusal.message, refusal)
      return null
    }
  }

  /** For pauses and the end: what comes after them waits until they are taken. */
  private owe(refusal: server.TripRequestError): never {
    this.owed = refusal
    this.troubles.setAside(refusal)
    throw refusal
  }

  private markItem(list: ItemList, clientId: string, changes: object): void {
    this.sync.change((journey) => ({
      ...journey,
      [list]: journey[list].map((item) => (item.clientId === clientId ? { ...item, ...changes } : item)),
    }))
  }

  private refuse = (list: ItemList, clientId: string, fallback: string) => (words: string) =>
    this.markItem(list, clientId, { synced: list !== 'media', failed: words || fallback })

  /** Gives whether the server has the journey. One that was refused is offered again: another may have ended since. */
  private async create(): Promise<boolean> {
    const { journey } = this
    if (journey.serverId) return true
    const begun = { ...this.sync.trip, ...journey, startedAt: iso(journey.startedAt) }
    const record = await this.ask((token) =>
      server.startJourney(token, { ...begun, appVersion: buildSettings.versionName }),
    ).catch(async (error) => {
      if (!(await this.troubles.isCreationRefused(error))) throw error
      const words: string = error.message
      this.sync.change((journey) => ({ ...journey, refusal: words, lastError: words, syncIssue: 'server' }))
      return null
    })
    if (!record) return false
    this.sync.change((journey) => ({
      ...journey,
      serverId: record.id,
      clockMovedMs: clockMovedSince(record.startedAt, journey),
      lastError: null,
    }))
    this.troubles.forget('creation')
    this.show(record)
    return true
  }

  /** For pauses and the end, which the server counts from the start. */
  private byClockOfStart = (at: number) => iso(at - this.journey.clockMovedMs)

  /**
   * Pauses and resumes in their order: a pause that arrives after its end would last until the finish. The operator may
   * end the activity in the middle of one, and then takes no resume: once the trip is over, that doesn't keep it open.
   */
  private async sendEvents(): Promise<void> {
    for (const { clientId, kind, at } of this.journey.events.filter(isUnsent)) {
      const post = kind === 'pause' ? server.postPause : server.postResume
      const record = await this.deliver(
        clientId,
        (token, id) => post(token, id, this.byClockOfStart(at)),
        (_, refusal) => {
          const isJudged = ['closed', 'faulty'].includes(meaningOf(refusal))
          if (this.journey.finish === null || !isJudged) this.owe(refusal)
        },
      )
      this.markItem('events', clientId, { synced: true })
      if (record) this.show(record)
    }
  }

  private show(record: ServerJourney): void {
    looks.set(this.journey.clientJourneyId, monotonicNow())
    this.sync.show(record)
  }

  /** Asks whether the journey has ended elsewhere: then its pauses and its end need not be sent. */
  private async lookForEnd(): Promise<void> {
    const { clientJourneyId, finish } = this.journey
    if (finish ? !isUnsent(finish) : !isLookDue(this.journey)) return
    looks.set(clientJourneyId, monotonicNow())
    const record = await this.ask((token, id) => server.fetchJourney(id, token)).catch((error) => {
      // Without network the rest need not be tried; where nothing is left to send, that is no trouble.
      const isRefused = error instanceof server.TripRequestError
      if (isRefused || (!(error instanceof JourneyLeft) && fullySynced(this.journey))) return null
      throw error
    })
    if (record) this.show(record)
  }

  private async sendScope(): Promise<void> {
    if (!this.journey.scopeChangePending) return
    const told = () => this.sync.change((journey) => ({ ...journey, scopeChangePending: false }))
    // Also a server that refuses the change gets no more points.
    const record = await this.deliver('scope', (token, id) => server.postUploadScope(token, id, 'checkins'), told)
    if (!record) return
    told()
    this.show(record)
  }

  private async sendPoints(): Promise<void> {
    const { clientJourneyId, trackSegment = 't1', points: atFirst } = this.journey
    const trackId = `${clientJourneyId}-${trackSegment}`
    const last = atFirst.at(-1)?.sequenceNo ?? 0
    for (;;) {
      // Read anew each time: the user may have decided to keep the rest.
      const { points, uploadScope } = this.journey
      const waiting = points.filter(({ sequenceNo }) => sequenceNo <= last)
      const batch = waiting.slice(0, batchSizeFor(trackId, POINTS_PER_REQUEST))
      if (uploadScope !== 'full' || batch.length === 0) return
      let verdict = 'taken' as 'taken' | ReturnType<typeof judgeRefusal>
      await this.deliver(
        'points',
        (token, id) => server.uploadTripPoints(token, id, trackId, batch),
        (_, refusal) => {
          verdict = judgeRefusal(trackId, refusal, batch.length)
        },
      )
      if (verdict === 'halve') continue
      if (verdict === 'taken') noteAccepted(trackId, batch.length)
      const done = verdict === 'everything' ? waiting : batch
      // Known by their numbers: the journey may have been read from its file again meanwhile.
      const numbers = new Set(done.map(({ sequenceNo }) => sequenceNo))
      const isKept = verdict !== 'taken'
      this.sync.change((journey) => ({
        ...journey,
        points: journey.points.filter((point) => !numbers.has(point.sequenceNo)),
        ...(isKept && scopeOf(journey) === 'full' && { refusedPoints: [...journey.refusedPoints, ...done] }),
      }))
    }
  }

  /** Check-ins and tasks that wait for no photo. */
  private async sendRecords(): Promise<void> {
    const isReady = (item: LocalCheckin | LocalTaskResult) =>
      isUnsent(item) && !waitingOnMedia(this.journey, item) && !this.passedOver.has(item.clientId)
    for (const checkin of sentPartsOf(this.journey).checkins.filter(isReady)) {
      await this.orPassOver(checkin.clientId, () => this.sendCheckin(checkin))
    }
    for (const task of sentPartsOf(this.journey).tasks.filter(isReady)) {
      await this.orPassOver(task.clientId, () => this.sendTask(task))
    }
  }

  /** What fails alone, while the server does all else, doesn't hold up the others. */
  private async orPassOver(key: string, send: () => Promise<void>): Promise<void> {
    try {
      await send()
    } catch (error) {
      if (!(error instanceof server.TripRequestError) || !(await this.troubles.isServerWell())) throw error
      this.passedOver.add(key)
      this.recordTrouble ??= error
    }
  }

  private sendCheckin(checkin: LocalCheckin): Promise<void> {
    const { clientId, pointKey, at } = checkin
    const sent = { ...checkin, clientCheckinId: clientId, checkinAt: iso(at) }
    const post = (token: string, id: string) => server.postCheckin(token, id, sent)
    return this.sendRecord('checkins', clientId, post, '打卡没被接受', (record) => verdictOn(pointKey, record))
  }

  private sendTask(task: LocalTaskResult): Promise<void> {
    const { clientId, at } = task
    const sent = { ...task, clientResultId: clientId, completedAt: iso(at) }
    return this.sendRecord('tasks', clientId, (token, id) => server.postTaskResult(token, id, sent), '任务没被接受')
  }

  private async sendRecord(
    list: 'checkins' | 'tasks',
    clientId: string,
    post: (token: string, journeyId: string) => Promise<ServerJourney>,
    refused: string,
    verdict: (record: ServerJourney) => object = () => ({}),
  ): Promise<void> {
    const record = await this.deliver(clientId, post, this.refuse(list, clientId, refused))
    if (!record) return
    this.markItem(list, clientId, { synced: true, ...verdict(record) })
    this.show(record)
  }

  /** The photos of check-ins and tasks, each with its check-in or task right after it. */
  private async sendProofs(): Promise<void> {
    const { checkins, tasks } = this.journey
    const proofs = new Set([...checkins, ...tasks].filter(isUnsent).flatMap(({ mediaClientIds }) => mediaClientIds))
    for (const photo of this.photosToSend().filter(({ clientId }) => proofs.has(clientId))) {
      if (!(await this.sendPhoto(photo))) return
      await this.sendRecords()
    }
  }

  private async sendFreePhotos(): Promise<void> {
    if (this.photoTrouble !== null) return
    for (const photo of this.photosToSend()) if (!(await this.sendPhoto(photo))) return
  }

  private photosToSend(): LocalMedia[] {
    const { media } = sentPartsOf(this.journey)
    return media.filter(isUnsent).sort((a, b) => failuresOf(a) - failuresOf(b))
  }

  /** Gives whether the next photo is worth a try. */
  private async sendPhoto(photo: LocalMedia): Promise<boolean> {
    const { clientId, localUri, at } = photo
    const refuse = this.refuse('media', clientId, '照片传不上去')
    const size = await fileSize(localUri).catch(() => undefined)
    // A power cut can leave a photo without its content.
    if (size === null || size === 0) {
      refuse('照片已不在手机上')
      return true
    }
    try {
      const sent = { ...photo, clientMediaId: clientId, capturedAt: iso(at) }
      const isSent = await this.deliver(
        clientId,
        async (token, id) => {
          await server.uploadTripMedia(token, id, sent)
          return true
        },
        refuse,
      )
      if (isSent) this.markItem('media', clientId, { synced: true })
      failures.delete(clientId)
      return true
    } catch (error) {
      if (error instanceof JourneyLeft) throw error
      failures.set(clientId, failuresOf(photo) + 1)
      this.photoTrouble = error
      return false
    }
  }

  private async sendFinish(): Promise<void> {
    const { finish, walkedM } = this.journey
    if (!finish || !readyToFinish(this.journey)) return
    const distanceM = scopeOf(this.journey) === 'checkins' ? Math.round(walkedM) : undefined
    const record = await this.deliver(
      'finish',
      (token, id) => server.postFinish(token, id, { ...finish, endedAt: this.byClockOfStart(finish.at), distanceM }),
      (_, refusal) => this.owe(refusal),
    )
    this.sync.change((journey) => ({ ...journey, finish: journey.finish && { ...journey.finish, synced: true } }))
    if (record) this.show(record)
  }
}
