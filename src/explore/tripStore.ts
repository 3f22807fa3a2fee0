import { tripEnds } from '@/execution/finish/confirmedEnd'
import { movedSince, now, onTimeSet, timeMark } from '@/platform/clock'
import { growingWaits } from '@/platform/growingWaits'
import { monotonicNow } from '@/platform/monotonicClock'
import { atMost } from '@/platform/patience'
import { create } from '@/platform/store'
import { currentAccessToken, signedInUserId } from '@/session/signedInUser'
import { acceptFix } from './journey/acceptFix'
import {
  adoptedJourney,
  afterRecord,
  type NewCheckin,
  type NewMedia,
  type NewTaskResult,
  withCheckin,
  withEarlierPart,
  withMedia,
  withTaskResult,
} from './journey/journeyActions'
import { failedCount, fullySynced, retryRefused } from './journey/journeyCounts'
import { type Journeys, loadJourneys, NO_JOURNEYS, saveJourneys } from './journey/journeysFile'
import {
  createLocalJourney,
  type FinishReason,
  finishJourney,
  keepTrackPrivate,
  type LocalJourney,
  moveClock,
  newClientId,
  pauseJourney,
  resumeJourney,
} from './journey/localJourney'
import { keepPrivate } from './journey/privateJourneys'
import { withReached } from './journey/reachedPlace'
import { flushOnce, hasTrouble, hasWork } from './journey/sendJourneys'
import {
  deleteRoute,
  loadTrips,
  NO_TRIPS,
  saveChoices,
  saveRoute,
  type TripChoices,
  type TripLayout,
  type Trips,
} from './journey/tripsFile'
import { type Whereabouts, whereaboutsAfter } from './journey/whereabouts'
import { PositionTracker } from './location/positionTracker'
import { tellPages } from './tellPages'
import { isActivityLongOver, isActivityOver } from './trip/activityOver'
import type { ExploreTrip } from './trip/exploreTrip'
import type { ServerJourney } from './trip/serverJourney'
import { fetchTrip } from './trip/tripApi'
import type { UploadScope } from './trip/uploadScope'

interface ExploreTripState extends Trips, Journeys, Whereabouts {
  userId: string | null
  /** Whether the user's files have been read. */
  hydrated: boolean
  tracking: boolean
  syncing: boolean
  /** The phone has no room for the journey. */
  isUnsaved: boolean
}

interface Finish extends FinishReason {
  /** The journey that was meant: another one may have begun since. */
  clientJourneyId?: string
  at?: number
}

interface ExploreTripStore extends ExploreTripState {
  /** Resolves when the store holds this user's data; null for nobody. Never rejects. */
  hydrate: (userId: string | null) => Promise<void>
  /** Whether a new journey has begun; not while an earlier one is under way or still to be sent. */
  start: (trip: ExploreTrip, scope?: UploadScope) => boolean
  /** Goes on with a journey that the server still holds open. */
  adopt: (trip: ExploreTrip, server: ServerJourney) => boolean
  pause: () => void
  /** Goes on after a pause; once the activity has ended, it only says so. Resolves to why not, or to null. */
  resume: () => Promise<string | null>
  checkin: (checkin: NewCheckin) => void
  submitTask: (result: NewTaskResult) => void
  /** Gives the id by which a check-in or a task names the photo. */
  addMedia: (media: NewMedia) => string | null
  /** Resolves when the end is stored. */
  finish: (finish: Finish) => Promise<void>
  stopUploadingTrack: () => void
  /** What the server refused is sent again with the next pass. */
  retryRejected: () => void
  /**
   * Sends what waits. Resolves when everything has had its turn; never rejects. `isTimed`: nobody asked for it but the
   * clock, so that what has failed waits, longer each time.
   */
  flush: (options?: { isTimed?: boolean }) => Promise<void>
  startTracking: () => Promise<void>
  stopTracking: () => void
  /** Asks for the position of now. Never rejects. */
  locate: () => Promise<void>
  /** Resolves to whether the trip will be there after a restart. */
  cacheTrip: (trip: ExploreTrip) => Promise<boolean>
  setLayout: (layout: TripLayout) => void
  /** Takes in what the server says of the journey by now, for a page that has asked. */
  hear: (server: ServerJourney) => void
  /** Lets go of a finished journey that the server has whole. */
  clearFinished: () => void
}

const SAVE_EVERY_MS = 5000
const PACE = { accuracy: 'navigation', intervalMs: 1000, distanceM: 2 } as const
const ENDED = '活动已经结束，这趟旅程只能结束'
/** Whoever wants to go on stands there and waits for the answer. */
export const PATIENCE_MS = 5000

/** The key of the waits for the server as a whole; a journey that it refuses waits by its own id. */
const SERVER = 'server'

const NOWHERE: Whereabouts = { here: null, stillSince: null }

/** The user's explore trips on this phone, and the journey that is under way. */
export const useExploreTripStore = create<ExploreTripStore>()((set, get) => {
  let reading: { userId: string | null; done: Promise<void> } | null = null
  let savedAt = Number.NEGATIVE_INFINITY
  let pass: Promise<void> | null = null
  let nextPass: Promise<void> | null = null
  const waits = growingWaits()

  /** Never rejects: what found no room is written by the next call. */
  async function save() {
    const { userId, hydrated, trip, journey, server, refused } = get()
    if (userId === null || !hydrated) return
    savedAt = monotonicNow()
    const isSaved = await saveJourneys(userId, { trip, journey, server, refused }).then(
      () => true,
      () => false,
    )
    if (get().userId === userId && get().isUnsaved === isSaved) set({ isUnsaved: !isSaved })
  }

  function saveNowAndThen() {
    if (monotonicNow() - savedAt >= SAVE_EVERY_MS) void save()
  }

  function choose(choice: Partial<TripChoices>) {
    set(choice)
    const { userId, hydrated, lastUploadScope, layout } = get()
    if (userId !== null && hydrated) void saveChoices(userId, { lastUploadScope, layout }).catch(() => {})
  }

  /** What the user does is saved at once, and sent if it can be. */
  async function change(act: (journey: LocalJourney) => LocalJourney, { sends = true } = {}): Promise<void> {
    const { journey } = get()
    if (!journey) return
    set({ journey: act(journey) })
    const saved = save()
    if (sends) void get().flush()
    return saved
  }

  /** Never rejects: until another journey begins, this one is also among the others. */
  async function keepIfPrivate(): Promise<void> {
    const { userId, trip, journey } = get()
    if (userId !== null) await keepPrivate(userId, trip, journey).catch(() => {})
  }

  /** Takes each fix into the journey. The background work has it sent every ten seconds, through `flush`. */
  const tracker = new PositionTracker(PACE, (fix) => {
    const after = whereaboutsAfter(fix, get())
    if (!after) return
    const { trip, journey } = get()
    const next = journey && acceptFix(journey, fix)
    if (next === journey) return set(after)
    set({ ...after, journey: next && trip ? withReached(next, trip.line, fix) : next })
    saveNowAndThen()
  })

  /** One pass over everything that waits. */
  async function send() {
    const { userId, hydrated } = get()
    if (!hydrated || userId === null || signedInUserId() !== userId) return
    if (!hasWork(get(), waits)) return get().isUnsaved ? save() : undefined
    set({ syncing: true })
    pass = flushOnce(currentAccessToken(), get, set, saveNowAndThen, waits).catch(() => {})
    await pass
    pass = null
    if (get().userId !== userId) return
    if (hasWork(get(), waits) && hasTrouble(get())) waits.failed(SERVER)
    else waits.succeeded(SERVER)
    set({ syncing: false })
    await save()
  }

  /** An earlier journey makes room; what the server refused of it is kept. Resolves when the new one is saved. */
  function begin(trip: ExploreTrip, begun: LocalJourney, server: ServerJourney | null): Promise<void> {
    void keepIfPrivate()
    // The server may wait for the end of an earlier journey before it begins this one.
    waits.beginAnew()
    const { refused } = leaveJourney(get())
    const earlier = refused.find(({ journey }) => journey.clientJourneyId === begun.clientJourneyId)
    const journey = earlier ? withEarlierPart(begun, earlier.journey) : begun
    set({ trip, journey, server, refused: refused.filter((one) => one !== earlier) })
    const saved = save()
    if (journey.status === 'running') void get().startTracking()
    return saved
  }

  const mayBegin = () => {
    const { hydrated, userId, journey } = get()
    return hydrated && userId !== null && (!journey || (journey.status === 'finished' && fullySynced(journey)))
  }

  async function read(userId: string | null): Promise<void> {
    const begunAt = timeMark()
    const [trips, journeys] =
      userId === null ? [NO_TRIPS, NO_JOURNEYS] : await Promise.all([loadTrips(userId), loadJourneys(userId)])
    const { journey } = journeys
    const isOpen = journey !== null && journey.status !== 'finished'
    const end = isOpen ? await tripEnds.leftOf(journey.clientJourneyId) : null
    // Another user came meanwhile.
    if (get().userId !== userId) return
    // Satellites have moved the time meanwhile, and the journey may not have moved with it.
    if (movedSince(begunAt).ms !== 0) return read(userId)
    set({ ...trips, ...journeys, trip: withWay(journeys.trip, trips), hydrated: true })
    if (!end) return
    // The end was confirmed, and cut off before it could be carried out: the way home is no part of the journey.
    await get().finish({ early: false, reason: null, ...end.note, at: end.at })
  }

  onTimeSet((ms, since) => {
    const { journey, stillSince } = get()
    set({ journey: journey && moveClock(journey, ms, since), stillSince: stillSince && stillSince + ms })
    void save()
  })

  return {
    ...NO_TRIPS,
    ...NO_JOURNEYS,
    ...NOWHERE,
    userId: null,
    hydrated: false,
    tracking: false,
    syncing: false,
    isUnsaved: false,

    hydrate(userId) {
      if (reading?.userId === userId) return reading.done
      get().stopTracking()
      set({ ...NO_TRIPS, ...NO_JOURNEYS, userId, hydrated: false, syncing: false, isUnsaved: false })
      reading = { userId, done: read(userId) }
      return reading.done
    },

    start(trip, scope = 'full') {
      if (!mayBegin() || !trip.canStart || isActivityOver(trip)) return false
      const saved = begin(trip, createLocalJourney(trip.routeId, now(), undefined, scope), null)
      choose({ lastUploadScope: scope })
      // After a kill the server would hold a journey open that the phone knows nothing of, and refuse the next one.
      void saved.then(() => get().flush())
      return true
    },

    adopt(trip, server) {
      if (!mayBegin() || server.status !== 'active') return false
      // The journey may have been ended here before: the next start of the app must not carry that out once more.
      void tripEnds.drop()
      void begin(trip, adoptedJourney(trip.routeId, server, now()), server)
      return true
    },

    pause() {
      change((journey) => pauseJourney(journey, now()))
      get().stopTracking()
    },

    async resume() {
      const { userId, trip, journey } = get()
      const isOver = () => trip !== null && isActivityOver(get().prepared[trip.routeId] ?? trip)
      if (trip && isOver()) {
        // The activity may have been extended overnight. An answer that comes too late serves the next try.
        const keep = (latest: ExploreTrip) => get().userId === userId && get().cacheTrip(latest)
        await atMost(PATIENCE_MS, fetchTrip(trip.routeId, currentAccessToken()).then(keep))
        if (get().journey?.clientJourneyId !== journey?.clientJourneyId) return null
      }
      if (isOver()) {
        void change((current) => ({ ...current, lastError: ENDED, syncIssue: null }), { sends: false })
        return ENDED
      }
      void change((current) => resumeJourney(current, now()))
      void get().startTracking()
      return null
    },

    checkin: (checkin) => change((journey) => withCheckin(journey, checkin, get().here, now())),
    submitTask: (result) => change((journey) => withTaskResult(journey, result, now())),

    addMedia(media) {
      const { journey } = get()
      if (!journey || journey.status === 'finished') return null
      const clientId = newClientId('em', now())
      change((current) => withMedia(current, media, clientId, now()), { sends: false })
      return clientId
    },

    async finish({ at = now(), clientJourneyId, ...reason }) {
      const { journey } = get()
      if (!journey || (clientJourneyId !== undefined && clientJourneyId !== journey.clientJourneyId)) return
      const saved = change((current) => finishJourney(current, at, reason))
      get().stopTracking()
      await Promise.all([saved, keepIfPrivate()])
    },

    stopUploadingTrack: () => change(keepTrackPrivate),

    retryRejected() {
      waits.beginAnew()
      const { journey, refused } = get()
      set({
        journey: journey && retryRefused(journey),
        refused: refused.map((one) => ({ ...one, journey: retryRefused(one.journey) })),
      })
      void save()
    },

    async flush({ isTimed = false } = {}) {
      if (isTimed && !waits.isOver(SERVER)) return
      // An earlier trip that the server won't have waits its time all the same.
      if (!isTimed) for (const key of [SERVER, get().journey?.clientJourneyId ?? '']) waits.succeeded(key)
      if (!pass) return send()
      // The clock comes again. On a network where requests only time out, one pass would follow the other for hours.
      if (isTimed) return pass
      // However many ask meanwhile, one more pass is enough for all.
      nextPass ??= pass.then(() => {
        nextPass = null
        // Also for a user who has signed in meanwhile.
        return hasWork(get(), waits) ? get().flush() : undefined
      })
      return nextPass
    },

    async startTracking() {
      if (get().journey?.status !== 'running') return
      if (await tracker.start()) set({ tracking: true })
    },

    stopTracking() {
      void save()
      tracker.stop()
      if (get().tracking || get().here) set({ ...NOWHERE, tracking: false })
    },

    locate: () => tracker.look(),

    async cacheTrip(sent) {
      // The journey on the server may have ended long before the copy is used: none is kept with it.
      const trip = { ...sent, activeJourney: null }
      const { userId, hydrated, prepared } = get()
      // Only now, with the server in reach: a phone with a wrong date must not lose its routes in the mountains.
      const over = Object.values(prepared).filter((one) => one.routeId !== trip.routeId && isActivityLongOver(one))
      const kept = Object.entries(prepared).filter(([, one]) => !over.includes(one))
      set({ prepared: { ...Object.fromEntries(kept), [trip.routeId]: trip } })
      if (userId === null || !hydrated) return false
      try {
        await saveRoute(userId, trip)
      } catch {
        return false
      }
      for (const { routeId } of over) void deleteRoute(userId, routeId).catch(() => {})
      return true
    },

    setLayout: (layout) => choose({ layout }),

    hear(server) {
      const { journey } = get()
      if (!journey || journey.serverId !== server.id) return
      set({ server, journey: afterRecord(journey, server, now()) })
      void save()
    },

    clearFinished() {
      const { journey } = get()
      if (journey?.status !== 'finished' || !fullySynced(journey)) return
      void keepIfPrivate()
      set(leaveJourney(get()))
      void save()
    },
  }
})

/** Where the file with the way of a journey is damaged, there is still the one from before its start. */
const withWay = (trip: ExploreTrip | null, { prepared }: Trips): ExploreTrip | null =>
  trip?.points.length === 0 ? (prepared[trip.routeId] ?? trip) : trip

function leaveJourney({ trip, journey, refused }: Journeys): Journeys {
  const isRefused = trip && journey && failedCount(journey) > 0
  if (!isRefused) return { ...NO_JOURNEYS, refused }
  const { routeName, roadbookVersionId, snapshotToken } = trip
  return { ...NO_JOURNEYS, refused: [...refused, { trip: { routeName, roadbookVersionId, snapshotToken }, journey }] }
}

useExploreTripStore.subscribe(() => tellPages(useExploreTripStore.getState))
