/*
 * Tests the order of the trips tab's lists, the texts of their lines and the copy kept on the
 * device. The builders make records with few fields around a fixed moment, `NOW`, and the expected
 * texts follow from the distance to it. Activities are built through the real parser, so its
 * defaults are tested along with the rest.
 */
import { expect, test } from 'vitest'
import type { MyEvent } from '@/events/myEvents'
import type { StageTask } from '@/events/stageTasks'
import { choosePrimaryTrip } from '../primaryTrip'
import {
  exploreBadge,
  exploreNextStep,
  loadCachedExploreTrips,
  type MyExploreActivity,
  parseMyExploreActivities,
  saveCachedExploreTrips,
} from './myExploreActivities'
import { activeHeading, activeTrips, endedTrips, nextStepOf } from './tripLists'

/**
 * Noon at UTC+8, which is the "12:00" in the expected texts below. `day` gives the same time on
 * another date in May, so day(9) is exactly 7 days away.
 */
const NOW = Date.parse('2026-05-02T04:00:00Z')
const day = (date: number) => `2026-05-${String(date).padStart(2, '0')}T04:00:00Z`

const event = (eventId: string, from: number, to: number, status = 'published') =>
  ({ eventId, status, startTime: day(from), endTime: day(to) }) as MyEvent

/**
 * The given fields come last and can replace the id 'a'. The result may be undefined as far as the
 * types know, which `known` casts away.
 */
const activity = (fields: object) => parseMyExploreActivities({ activities: [{ activity_id: 'a', ...fields }] })[0]
const known = (fields: object) => activity(fields) as MyExploreActivity

const titles = (trips: ReturnType<typeof activeTrips>) =>
  trips.map((trip) => ('event' in trip ? trip.event.eventId : trip.activity.id))

test('what goes on comes first, without the event that has its own card; what is over comes latest first', () => {
  // In the order of the server, not the expected one: 'next' lies ahead, 'now' and 'also' are
  // under way.
  const events = [event('next', 9, 10), event('now', 1, 3), event('also', 2, 4), event('over', 1, 1, 'finished')]
  const walk = known({ start_time: day(1), end_time: day(20) })
  const past = known({ activity_id: 'past', status: 'finished', end_time: day(2) })
  const idle = { status: 'completed', context: null } as const
  const trip = choosePrimaryTrip(events, { execution: idle, userId: null, now: NOW })
  // 'now' has its own card and drops out. 'a' began on day 1 and 'also' on day 2, so they come in
  // that order, and 'next' follows as upcoming.
  const active = activeTrips(trip, [walk, past], NOW)
  expect(trip.primary?.eventId).toBe('now')
  expect(titles(active)).toEqual(['a', 'also', 'next'])
  expect(activeHeading(active, true)).toBe('其他活动')
  // Without the first two just 'next' is left, and the heading changes although there is still a
  // primary event.
  expect(activeHeading(active.slice(2), true)).toBe('即将开始')
  // 'past' ended on day 2 and 'over' on day 1. The status is what ends 'past', as its end time
  // equals `NOW` and isn't behind it.
  expect(titles(endedTrips(trip.groups.ended, [walk, past], NOW))).toEqual(['past', 'over'])
})

/**
 * Builds the few parts of a stage task that the next-step line reads, hence the cast. Stages start
 * on day 2, which is the day of `NOW`, unless a rerun is set.
 */
const stage = (no: number, { done = false, status = 'published', rerun = null as string | null } = {}) =>
  ({
    event: { isDemo: false },
    stage: { id: `${no}`, stageNo: no, stageCode: no === 3 ? '' : `SS${no}`, status },
    schedule: { startMode: 'fixed', startTime: day(2), rollingWindowFrom: null },
    assignment: null,
    clockOffsetMs: 0,
    myProgress: { trackStatus: done ? 'completed' : 'none', rerunFrom: rerun },
  }) as unknown as StageTask

// Without tasks the days are counted. With them, the next stage decides, and the done ones are
// mentioned if there are any. One done and one cancelled stage give "都已结束", since not all were
// completed. A rerun comes up again although the stage is done.
test.each<[string | null, StageTask[] | undefined]>([
  ['还有 7 天', undefined],
  ['2 个赛段已完成', [stage(1, { done: true }), stage(2, { done: true })]],
  ['下一段 SS2 · 12:00 发车（已完成 1 段）', [stage(1, { done: true }), stage(2)]],
  ['下一段 SS3 · 12:00 发车', [stage(2, { status: 'finished' }), stage(3)]],
  ['赛段都已结束', [stage(1, { done: true }), stage(2, { status: 'cancelled' })]],
  ['SS1 安排重跑 · 5/3 12:00 发车', [stage(1, { done: true, rerun: day(3) })]],
])('what comes next: %s', (line, tasks) => {
  expect(nextStepOf({ startTime: day(9) }, { tasks, isUpcoming: true, now: NOW })).toBe(line)
})

// The third case has an end in the future, but its published results end it. The fourth lacks a
// route name and gets the default "路线".
test.each([
  [{ route_count: 3 }, '进行中', '3 条路线'],
  [{ route_count: 3, routes_finished: 2 }, '进行中', '3 条路线 · 已走完 2 条'],
  [{ route_count: 3, routes_finished: 2, results_published: true, end_time: day(9) }, '已结束', '已走完 2 / 3 条'],
  [{ route_count: 3, in_progress_route_id: 'r' }, '进行中', '路线走到一半 · 继续'],
  [{ status: 'cancelled' }, '已取消', '没有走过路线'],
  [{ start_time: day(5) }, '未开始', '路线准备中'],
])('an explore activity: %o', (fields, badge, nextStep) => {
  expect([exploreBadge(known(fields), NOW), exploreNextStep(known(fields), NOW)]).toEqual([badge, nextStep])
})

test("the phone remembers a user's activities, whatever became of the file, and shows them to nobody else", async () => {
  const mine = known({ name: '敦煌慢慢走', route_count: 2 })
  // The second item stands for a damaged or outdated file: it has no name, and its count is a
  // string. It is kept, with the default name and a count of 0.
  await saveCachedExploreTrips('lin/1', [mine, { id: 'old', routeCount: '2' } as never])
  const [first, second] = await loadCachedExploreTrips('lin/1')
  expect(first).toEqual(mine)
  expect(second).toMatchObject({ name: '探索活动', routeCount: 0 })
  // Both ids lead to the same file name, and yet the second user gets nothing.
  expect(await loadCachedExploreTrips('lin-1')).toEqual([])
})
