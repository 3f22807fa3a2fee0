/*
 * Runs a whole stage and a whole trip on a simulated phone while the dev server gives a chosen
 * wrong answer to some of its POST requests. Each test records first, lets simulated time pass and
 * checks that the phone asks seldom. Then it lifts the wrong answer, waits again and adds up what
 * the server holds and what the phone has kept as refused. That sum must equal what was recorded.
 * The server state, the phone and the two drivers are shared by all rows, and both drivers sign in
 * anew before each.
 */
import { writeFileSync } from 'node:fs'
import { beforeEach, expect, test, vi } from 'vitest'
import type { Choice } from '../../../dev-server/moods'
import { devServer } from '../../../test/devServer'
import { ExplorePhone, journeysOf } from '../../../test/explorePhone'
import { freshPhone } from '../../../test/phone'
import * as disk from '../../../test/platform/files'
import { StagePhone } from '../../../test/stagePhone'

// Whatever a request of a stage or of a trip is answered with: nothing is lost, nothing is sent for ever, and the user
// can go on.

vi.mock('@/platform/pictures/jpeg', () => ({}))

const { moods, state } = devServer()
const phone = freshPhone()
const stage = new StagePhone(phone)
const explore = new ExplorePhone(phone)
const LIN = 'user-linyuan'

const refused = (status: number) => (choice: Choice) => moods.refuse(status, { ...choice, detail: `不行 ${status}` })
/** ANSWERS=all tries every status, not one of each meaning. */
const STATUSES =
  process.env.ANSWERS === 'all'
    ? [400, 401, 402, 403, 404, 405, 408, 409, 410, 413, 422, 425, 429, 500, 502, 503, 504]
    : [401, 403, 404, 409, 410, 422, 429, 500]
const ANSWERS: [string, (choice: Choice) => () => void][] = [
  ...STATUSES.map((status): [string, (choice: Choice) => () => void] => [`${status}`, refused(status)]),
  ['a page with a 404', (choice) => moods.loginPage({ ...choice, status: 404 })],
  ['nothing at all', (choice) => moods.empty(200, choice)],
  ['a success without content', (choice) => moods.empty(204, choice)],
]

/**
 * Crosses every request with every answer: with the short list of 8 statuses and 3 other answers,
 * the 5 requests of a stage make 55 rows. The answer is wrapped in a function, so that it takes
 * effect inside its own test and not while the rows are built.
 */
const each = (requests: Record<string, RegExp>) =>
  Object.entries(requests).flatMap(([name, path]) =>
    ANSWERS.map(([answer, give]) => [name, answer, () => give({ path, method: 'POST' })] as const),
  )

const MINUTE = 60_000
const STEP_MS = 30_000

/** The app is in front, and sends by itself. Gives how often it has asked for something. */
async function waitInFront(ms: number): Promise<number> {
  const { sendWhatWaits } = await import('./syncPass')
  const before = state.requests.length
  // Ten minutes are 20 steps, each with one timed pass. A limit of fewer than 15 requests in that
  // time therefore means that not every pass may ask.
  for (let passed = 0; passed < ms; passed += STEP_MS) {
    await vi.advanceTimersByTimeAsync(STEP_MS)
    await stage.untilDone(sendWhatWaits({ userId: LIN, accessToken: stage.accessToken }, { isTimed: true }))
    await phone.settle()
  }
  return state.requests.length - before
}

beforeEach(async () => {
  // Long enough that no token runs out by itself in the simulated time.
  state.accounts.lifetimes.access = 1e9
  await stage.enter(LIN)
  await explore.enter(LIN)
})

test.each(
  each({
    'the track of a stage': /\/tracks$/,
    'its points': /api\/v1\/tracks\/.*\/points$/,
    'its waypoints': /node-passes$/,
    'its finish': /tracks\/.*\/finish$/,
    'all of a stage': /./,
  }),
)('%s, answered with %s', async (_, __, answer) => {
  // Comes before the wrong answer, which for 'all of a stage' matches any path.
  await stage.download('event-yadan', 'stage-yadan-1')
  const calm = answer()
  // The check may itself be refused. The run is then moved on by hand, since the test is about
  // what follows.
  await stage.check().catch(() => stage.run.dispatch({ type: 'precheck_passed' }))
  const trackId = await stage.start()
  await phone.state.start()
  await stage.drive(20)
  stage.pass(1)
  stage.pass(2)
  await stage.finish({ early: true, reason: '其他' })
  // The first ten minutes are for sending and first retries; only the second ten are counted.
  await waitInFront(10 * MINUTE)
  const asked = await waitInFront(10 * MINUTE)
  expect(asked).toBeLessThan(15)
  expect(stage.run.execution.status).toMatch(/completed|sync_failed/)

  calm()
  await waitInFront(30 * MINUTE)
  const track = state.tracks.get(trackId)
  const kept = phone.inVault(LIN)
  const passes = stage.run.nodePassQueue.refused.flatMap(({ pending }) => pending)
  // Points are joined by sequence number, as the server and the vault may both hold the same one.
  // Passes are simply added: one that was both accepted and refused would give 3 and fail.
  expect({
    status: stage.run.execution.status,
    points: new Set([track, ...kept].flatMap((one) => one?.points.map((point) => point.sequence_no) ?? [])).size,
    passes: state.nodePasses.of(trackId).length + passes.length,
    isFinished: track?.finished || kept.some(({ finished }) => finished),
  }).toEqual({ status: 'completed', points: 20, passes: 2, isFinished: true })
  // Once all is sent or given up, nothing more may be asked for.
  expect(await waitInFront(10 * MINUTE)).toBe(0)
})

const JPEG = Buffer.from('ffd8ffe000104a46', 'hex')

async function takePhoto(pointKey: string): Promise<string> {
  const localUri = 'explore-photos/r/1.jpg'
  await disk.writeText(localUri, '')
  writeFileSync(disk.at(localUri), JPEG)
  return explore.state.addMedia({ kind: 'checkin', pointKey, localUri, lat: null, lng: null }) ?? ''
}

/**
 * A pause is owed to the server for as long as it may take it. One that it has judged and refused doesn't keep a trip open
 * that is over: then it knows of no pause, or of one that lasts until the end.
 */
function pausedFor(what: string, answer: string): number {
  const isJudged = ['400', '409', '410', '413', '422'].includes(answer)
  if (isJudged && what === 'its pause') return 0
  // A refused way on leaves the pause running to the end: the minute waited plus the 20 seconds
  // driven after it, 80,000 ms. Answers outside the list, such as 429 or 500, are tried again
  // later, so the pause keeps its 60,000 ms.
  return isJudged && what === 'its way on' ? MINUTE + 20_000 : MINUTE
}

test.each(
  each({
    'a trip': /me\/journeys$/,
    'its pause': /\/pause$/,
    'its way on': /\/resume$/,
    'its points': /journeys\/.*\/points$/,
    'its photo': /\/media$/,
    'its check-ins': /\/checkins$/,
    'its task': /\/task-results$/,
    'its end': /journeys\/.*\/finish$/,
    'all of a trip': /\/explore\//,
  }),
)('%s, answered with %s', async (what, answer, give) => {
  const trip = await explore.prepare()
  const [first, second] = trip.points.map(({ pointKey }) => pointKey)
  const withTask = trip.points.find(({ task }) => task)?.pointKey
  const calm = give()
  explore.state.start(trip)
  // Remembered here, because a second start further down may make another journey the current one.
  const { clientJourneyId } = explore.journey
  await explore.drive(20)
  explore.state.pause()
  await waitInFront(MINUTE)
  explore.state.resume()
  await explore.drive(20)
  // Numbering starts at 1, so the next number less one is how many points were recorded over both
  // drives.
  const recorded = explore.journey.nextSequenceNo - 1
  // The photo comes first, since the check-in names it by its id.
  explore.state.checkin({ pointKey: first ?? '', source: 'manual', mediaClientIds: [await takePhoto(first ?? '')] })
  explore.state.checkin({ pointKey: second ?? '', source: 'manual' })
  explore.state.submitTask({ pointKey: withTask ?? '' })
  void explore.state.finish({ early: false, reason: null })
  await waitInFront(50 * MINUTE)
  expect(await waitInFront(10 * MINUTE)).toBeLessThan(15)
  // As without network, and without a session, an earlier trip has to be sent first.
  const isOffline = answer === 'a page with a 404' || answer === 'nothing at all' || answer === '401'
  if (!isOffline) expect(explore.state.start(trip)).toBe(true)

  calm()
  await waitInFront(30 * MINUTE)
  const sent = journeysOf(LIN).find((one) => one.clientId === clientJourneyId)
  // By now the trip may be the current journey or lie among the refused ones.
  const journeys = [explore.journey, ...explore.state.refused.map((one) => one.journey)]
  const journey = journeys.find((one) => one.clientJourneyId === clientJourneyId)
  const refused = (items: readonly { failed?: string }[] = []) =>
    items.filter(({ failed }) => failed !== undefined).length
  // Each kind adds what arrived to what was marked as failed, so an item that was dropped silently
  // makes its sum too small.
  expect({
    pausedMs: sent?.pausedMs,
    isFinished: sent?.finish !== null,
    points: (sent?.points.size ?? 0) + (journey?.refusedPoints.length ?? 0),
    checkins: (sent?.checkins.size ?? 0) + refused(journey?.checkins),
    tasks: (sent?.tasks.size ?? 0) + refused(journey?.tasks),
    photos: (sent?.media.size ?? 0) + refused(journey?.media),
  }).toEqual({
    pausedMs: pausedFor(what, answer),
    isFinished: true,
    points: recorded,
    checkins: 2,
    tasks: 1,
    photos: 1,
  })
})
