/*
 * Measures how much longer a stage's roadbook takes to download over a slow line when the user has
 * many finished events. The app's stores run here directly against the development server, with
 * the global fetch replaced by one that imitates the line. A run without old events gives the time
 * that the other two are divided by. All runs share the server, the document folder and the global
 * fetch, so they must follow one another.
 */
import { rmSync } from 'node:fs'
import { vi } from 'vitest'
import { severalAtOnce } from '@/platform/turns'
import { devServer } from '../test/devServer'
import { documentFolder } from '../test/platform/files'
import { measure } from './figure'

// Stand in front of the app's position sources, which yield nothing here.
vi.mock('@/capture/sources/systemLocationSource', () => ({ createMockLocationGpsSource: () => null }))
vi.mock('@/capture/sources/rawStreamSource', () => ({ createRawDirectGpsSource: () => null }))

// The evening before a stage at one bar, on a phone whose user has driven for two seasons.

const BYTES_PER_SECOND = 60_000
/** Of a request and the head of its answer. */
const HEADS_BYTES = 600
const ROUND_TRIP_MS = 500
const CONNECTIONS = 6
const WITH_ROADBOOK = 30
const WITHOUT_ROADBOOK = 200
const TIMES_THE_NEW_USER = 1.2

const USER = 'user-linyuan'
const EVENT = 'event-yadan'
const STAGE = 'stage-yadan-1'

const { state: server } = devServer()
/**
 * Kept from before any replacement, so that each new weak line calls the real one and delays don't
 * pile up from run to run.
 */
const realFetch = globalThis.fetch

/** All that is on its way shares the line. Gives the way to cut it. */
function weakNetwork(): () => void {
  const coming = new Set<{ left: number; arrive: () => void }>()
  let last = performance.now()
  const timer = setInterval(() => {
    // Bytes for each answer since the last tick. After 10 ms the line has carried 600 bytes, so
    // three answers get 200 each. Reckoning with the time that really passed makes up for late
    // ticks. With nothing on its way the division has no use, as the loop below is empty.
    const share = ((performance.now() - last) * BYTES_PER_SECOND) / 1000 / coming.size
    last = performance.now()
    for (const answer of coming) {
      answer.left -= share
      if (answer.left > 0) continue
      coming.delete(answer)
      answer.arrive()
    }
  }, 10)
  const onConnection = severalAtOnce(CONNECTIONS)
  globalThis.fetch = (...request) =>
    onConnection(async () => {
      // The round trip is waited for before the request goes out. An answer of 5,400 bytes alone
      // on the line then takes 0.5 s and, with its head, another 0.1 s.
      await new Promise((answered) => setTimeout(answered, ROUND_TRIP_MS))
      const answer = await realFetch(...request)
      // The body is read in full first, since its size decides how long it stays on the line.
      const body = await answer.arrayBuffer()
      await new Promise<void>((arrive) => coming.add({ left: body.byteLength + HEADS_BYTES, arrive }))
      // An empty body must become null: a status such as 204 allows no body, and even an empty
      // buffer would make the constructor throw. The old answer passes on its status and headers.
      return new Response(body.byteLength > 0 ? body : null, answer)
    })
  return () => clearInterval(timer)
}

/** Finished events of the user, with or without a roadbook of their own. */
function addOldEvents(count: number, hasRoadbook: boolean): void {
  const { roadbooks } = server.events
  const events = server.events.list()
  const today = events.find(({ id }) => id === EVENT)
  const own = roadbooks.get(EVENT, null)
  if (!today || !own) throw new Error('The demo event is missing.')
  // Copies of the demo event under ids of their own. The common beginning `event-old` is how the
  // replaced lookup below knows them.
  const old = Array.from({ length: count }, (_, index) => ({ ...today, id: `event-old-${index}`, status: 'finished' }))
  events.unshift(...old)
  // Bound before it is replaced, so that other events still reach the real lookup and the new
  // function doesn't call itself.
  const get = roadbooks.get.bind(roadbooks)
  roadbooks.get = (eventId, stageId) => {
    if (!eventId.startsWith('event-old')) return get(eventId, stageId)
    return hasRoadbook ? { ...own, id: `roadbook-${eventId}`, eventId } : undefined
  }
}

/** From the tap on "download" until the stage's roadbook is on the phone, in s. The app has just been opened. */
async function untilThere(prepare: () => void): Promise<number> {
  server.reset()
  prepare()
  rmSync(documentFolder, { recursive: true, force: true })
  // The imports below must come after this: they then load the app's modules afresh, with none of
  // the stores' state from the run before.
  vi.resetModules()
  const { useWorkbenchStore } = await import('@/events/workbenchStore')
  const { countMissingPictures } = await import('@/events/roadbook/roadbookPictures')
  const token = server.accounts.issueTokens(server.accounts.byId(USER) as never).access_token
  const workbench = useWorkbenchStore.getState()
  await workbench.hydrateCachedRoadbooks(USER)
  const cut = weakNetwork()
  // Not awaited on purpose: the tap comes as soon as events are listed, and whatever this call
  // still loads competes with the download for the line.
  void workbench.loadEvents(token)
  await vi.waitFor(() => {
    if (useWorkbenchStore.getState().events.length === 0) throw new Error('no events yet')
  }, 60_000)
  // Awaited before the clock starts, so the stage's tasks don't count towards the download.
  await workbench.loadStageTasks(token, EVENT)
  const tapped = performance.now()
  await workbench.downloadStageRoadbook(token, EVENT, STAGE)
  const seconds = (performance.now() - tapped) / 1000
  cut()
  const roadbook = useWorkbenchStore.getState().stageRoadbookCache[STAGE]
  // A quick run doesn't count if the roadbook or one of its pictures is missing.
  if (!roadbook || countMissingPictures(roadbook) > 0) throw new Error('The roadbook is not there.')
  return seconds
}

measure('weak network', async () => {
  const alone = await untilThere(() => {})
  const figure = async (name: string, prepare: () => void) => {
    const seconds = await untilThere(prepare)
    const ratio = seconds / alone
    return {
      name: `Today's roadbook at ${BYTES_PER_SECOND / 1000} kB/s with ${name}, against none`,
      value: `${ratio.toFixed(2)} times (${seconds.toFixed(1)} and ${alone.toFixed(1)} s)`,
      limit: `${TIMES_THE_NEW_USER} times`,
      ok: ratio <= TIMES_THE_NEW_USER,
    }
  }
  // Each figure is awaited before the next begins. If the run without old events takes 10 s, each
  // of these may take 12.
  return [
    await figure(`${WITH_ROADBOOK} finished events`, () => addOldEvents(WITH_ROADBOOK, true)),
    await figure(`${WITHOUT_ROADBOOK} finished events that have none`, () => addOldEvents(WITHOUT_ROADBOOK, false)),
  ]
})
