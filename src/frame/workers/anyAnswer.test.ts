import { beforeEach, expect, test, vi } from 'vitest'
import type { Choice } from '../../../dev-server/moods'
import { devServer } from '../../../test/devServer'
import { ExplorePhone } from '../../../test/explorePhone'
import { freshPhone } from '../../../test/phone'
import { StagePhone } from '../../../test/stagePhone'

// Whatever a request of a stage is answered with: nothing is lost, nothing is sent for ever, and the user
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

const each = (requests: Record<string, RegExp>) =>
  Object.entries(requests).flatMap(([name, path]) =>
    ANSWERS.map(([answer, give]) => [name, answer, () => give({ path, method: 'POST' })] as const),
  )

const MINUTE = 60_000

/** The app is in front, and sends by itself. Gives how often it has asked for something. */
async function waitInFront(ms: number): Promise<number> {
  const { sendWhatWaits } = await import('./syncPass')
  const before = state.requests.length
  for (let passed = 0; passed < ms; passed += 10_000) {
    await vi.advanceTimersByTimeAsync(10_000)
    await stage.untilDone(sendWhatWaits({ userId: LIN, accessToken: stage.accessToken }, { isTimed: true }))
    await phone.settle()
  }
  return state.requests.length - before
}

beforeEach(async () => {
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
  await stage.download('event-yadan', 'stage-yadan-1')
  const calm = answer()
  await stage.check().catch(() => stage.run.dispatch({ type: 'precheck_passed' }))
  const trackId = await stage.start()
  await phone.state.start()
  await stage.drive(20)
  stage.pass(1)
  stage.pass(2)
  await stage.finish({ early: true, reason: '其他' })
  await waitInFront(10 * MINUTE)
  const asked = await waitInFront(10 * MINUTE)
  expect(asked).toBeLessThan(20)
  expect(stage.run.execution.status).toMatch(/completed|sync_failed/)

  calm()
  await waitInFront(30 * MINUTE)
  const track = state.tracks.get(trackId)
  const kept = phone.inVault(LIN)
  const passes = stage.run.nodePassQueue.refused.flatMap(({ pending }) => pending)
  expect({
    status: stage.run.execution.status,
    points: new Set([track, ...kept].flatMap((one) => one?.points.map((point) => point.sequence_no) ?? [])).size,
    passes: state.nodePasses.of(trackId).length + passes.length,
    isFinished: track?.finished || kept.some(({ finished }) => finished),
  }).toEqual({ status: 'completed', points: 20, passes: 2, isFinished: true })
  expect(await waitInFront(10 * MINUTE)).toBe(0)
})
