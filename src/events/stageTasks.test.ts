import { expect, test, vi } from 'vitest'
import { devServer } from '../../test/devServer'
import { stageNow } from './serverClock'
import {
  computeClockOffsetMs,
  EMPTY_STAGE_PROGRESS,
  fetchStageTasks,
  normalizeStartMode,
  normalizeTimeGates,
  parseStageProgress,
  parseStartLocation,
  storedTask,
} from './stageTasks'

const HERE = { name: null, address: null, lat: 40.1, lng: 94.6 }

test.each([
  [
    { lat: 40.1, lng: 94.6, name: ' 雅丹北门 ', address: '  ' },
    { ...HERE, name: '雅丹北门' },
  ],
  [{ lat: 40.1, lng: 94.6, coord_system: '' }, HERE],
  [{ lat: 40.1, lng: 94.6, coord_system: 'gcj02' }, null],
  [{ lat: 91, lng: 94.6 }, null],
  [{ lat: 40.1, lng: -180.1 }, null],
  [{ lat: '40.1', lng: 94.6 }, null],
])('start location %j', (sent, location) => {
  expect(parseStartLocation(sent)).toEqual(location)
})

test('gates keep what was sent, and a gate is shut only by a plain false', () => {
  const opensAt = '2026-07-05T06:00:00+08:00'
  const gates = normalizeTimeGates({
    'stage.start': { allowed: false },
    'roadbook.download': { allowed: false, reason: 'not_yet_open', opens_at: opensAt, message: '今晚开放' },
    'penalty.view': { allowed: 0 },
    'photo.capture': 'yes',
  })
  expect(gates).toEqual({
    'stage.start': { allowed: false, reason: 'allowed', opensAt: null, message: null },
    'roadbook.download': { allowed: false, reason: 'not_yet_open', opensAt, message: '今晚开放' },
    'penalty.view': { allowed: true, reason: 'allowed', opensAt: null, message: null },
  })
  expect(normalizeTimeGates('all')).toEqual({})
})

test('progress, start mode and clock have a safe reading for what this version does not know', () => {
  expect(parseStageProgress({ track_status: 'paused', can_start: null })).toEqual(EMPTY_STAGE_PROGRESS)
  expect(parseStageProgress({ track_status: 'completed', completed_elapsed_s: 5400.5, can_start: false })).toEqual({
    ...EMPTY_STAGE_PROGRESS,
    trackStatus: 'completed',
    completedElapsedS: 5400.5,
    canStart: false,
  })
  expect(['rolling_window', 'Rolling', '', undefined].map(normalizeStartMode)).toEqual([
    'rolling_window',
    'fixed',
    'fixed',
    'fixed',
  ])
  const device = Date.parse('2026-07-05T08:00:00+08:00')
  expect(computeClockOffsetMs('2026-07-05T00:01:30Z', device)).toBe(90_000)
  expect([undefined, 'soon'].map((text) => computeClockOffsetMs(text, device))).toEqual([0, 0])
})

test("the demo event's stages arrive complete, and a refusal in the server's own words", async () => {
  const { state, moods } = devServer()
  const token = state.accounts.issueTokens(state.accounts.byId('user-linyuan') as never).access_token
  const tasks = await fetchStageTasks(token, 'event-yadan')
  expect(tasks.length).toBeGreaterThan(0)
  for (const task of tasks) {
    expect(task).toMatchObject({
      event: { id: 'event-yadan', isDemo: true },
      stage: { id: expect.any(String), stageName: expect.any(String), distanceKm: expect.any(Number) },
      roadbook: { versionId: expect.any(String) },
    })
    expect(Math.abs(task.clockOffsetMs)).toBeLessThan(5000)
  }
  moods.refuse(403, { times: 1, detail: '你不在这场活动里。' })
  await expect(fetchStageTasks(token, 'event-yadan')).rejects.toThrow('你不在这场活动里。')
})

const TASK = { event: { event_id: 'e' }, stage: { id: 's' }, schedule: {}, roadbook: {} }

test.each([
  ['no stages yet', { tasks: [] }, 0],
  ['a stage with the bare minimum', { tasks: [TASK] }, 1],
  ['a stage without its roadbook', { tasks: [TASK, { ...TASK, roadbook: null }] }, null],
  // Its stage would look as if the organiser had taken it off the list.
  ['a record in place of a stage’s id', { tasks: [{ ...TASK, stage: { id: { zh: 's' } } }] }, null],
  ['no list', {}, null],
])('an answer with %s', async (_, body, count) => {
  vi.stubGlobal('fetch', async () => Response.json(body))
  const loading = fetchStageTasks('token', 'e')
  if (count === null) await expect(loading).rejects.toThrow('赛段任务加载失败。')
  else await expect(loading).resolves.toHaveLength(count)
})

test('a stage is taken as sent, but a record in place of a name or a figure counts as absent, also in the file', async () => {
  const stage = {
    id: 7,
    stage_name: { zh: '魔鬼城环线' },
    stage_code: '',
    stage_no: '2',
    distance_km: ['19'],
    status: 3,
  }
  const schedule = { id: 's', start_time: {}, start_mode: 'rolling' }
  const visibility = { 'roadbook.download': { allowed: false, opens_at: '2026-07-05T06:00:00+08:00' } }
  vi.stubGlobal('fetch', async () => Response.json({ tasks: [{ ...TASK, stage, schedule, visibility }] }))
  const [task] = await fetchStageTasks('token', 'e')
  expect(task?.stage).toMatchObject({ id: 7, stageCode: '', stageNo: 2, status: '3' })
  expect([task?.stage.stageName, task?.stage.distanceKm, task?.schedule.startTime]).toEqual(Array(3).fill(undefined))
  const stored = JSON.parse(JSON.stringify(task))
  expect(storedTask(stored)).toEqual(task)
  expect(storedTask({ ...stored, stage: { ...stored.stage, stageName: {}, distanceKm: [] } })).toEqual(task)
})

test('a slow answer delays no start: the server has told the time halfway', async () => {
  vi.useFakeTimers({ toFake: ['performance'] })
  vi.stubGlobal('fetch', async () => {
    vi.advanceTimersByTime(2000)
    const server_time = new Date(stageNow() + 90_000).toISOString()
    vi.advanceTimersByTime(2000)
    return Response.json({ server_time, tasks: [TASK] })
  })
  const [task] = await fetchStageTasks('token', 'e')
  vi.useRealTimers()
  expect(Math.abs((task?.clockOffsetMs ?? 0) - 90_000)).toBeLessThan(2)
})
