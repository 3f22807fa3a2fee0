/*
 * Checks how the sync overview is built and put into words, with the clock fixed at NOW. Small
 * factories supply a full record, of which a case changes just the fields that matter to it. Track
 * t1 of event e1 is their shared default, so a phone track, a server track and a refusal meet in
 * one row. Texts are compared in full, so a new wording or number format has to be followed here.
 */
import { expect, test } from 'vitest'
import type { UnsentTrack } from '@/capture/parked/unsentTracks'
import type { ServerTrack } from '@/capture/serverTracks'
import type { LocalSync, RefusedData } from './localSync'
import { buildSyncOverview, leftoverNote, syncHeadline } from './syncOverview'
import { judgeSync, syncLine } from './syncVerdict'

/**
 * Built from local date parts, so that the day shown is 05-20 in whatever time zone the tests run.
 */
const NOW = new Date(2026, 4, 20, 21).getTime()
const DAY = 86_400_000
/**
 * A negative number gives a time to come.
 */
const iso = (daysAgo: number) => new Date(NOW - daysAgo * DAY).toISOString()

const NOTHING: Omit<LocalSync, 'explore'> = {
  journeys: [],
  passes: [],
  photos: [],
  refused: [],
  events: [],
  roadbooks: [],
}
const NO_EXPLORE = {
  routeName: null,
  status: null,
  lastError: null,
  waiting: { points: 0, photos: 0, records: 0, total: 0 },
  failed: 0,
}

const unsent = (changes: Partial<UnsentTrack> = {}): UnsentTrack => ({
  trackId: 't1',
  title: '魔鬼城环线',
  eventId: 'e1',
  stageId: 's1',
  points: 12,
  owesFinish: true,
  isRefused: false,
  lastError: null,
  startedAt: NOW - DAY,
  ...changes,
})
const onServer = (changes: Partial<ServerTrack> = {}): ServerTrack => ({
  trackKey: 't1',
  title: '旅程',
  eventId: 'e1',
  eventName: '雅丹',
  stageId: 's1',
  stageName: '魔鬼城环线',
  startedAt: iso(1),
  status: 'completed',
  pointCount: 2400,
  ...changes,
})
/**
 * Both ends are in days before NOW: (2, 1) ended yesterday, (-3, -5) starts in three days, and a
 * null end leaves the event open.
 */
const event = (start: number, end: number | null, eventId = 'e1') => ({
  eventId,
  name: `活动 ${eventId}`,
  startTime: iso(start),
  endTime: end === null ? null : iso(end),
})
/**
 * The key without its "vault:" is the id of the default track, which is how a refusal finds its
 * row.
 */
const refusal = (changes: Partial<RefusedData> = {}): RefusedData => ({
  key: 'vault:t1',
  eventId: 'e1',
  label: '旅程 轨迹 · 3 个点',
  count: 1,
  reason: '服务器拒收了 3 个点',
  help: null,
  ...changes,
})

/**
 * Null server tracks stand for a list that isn't known, which differs from the empty list of a
 * server that has none.
 */
const build = (changes: Partial<Parameters<typeof buildSyncOverview>[0]>) =>
  buildSyncOverview({ ...NOTHING, now: NOW, serverTracks: null, ...changes })
const rows = (changes: Partial<Parameters<typeof buildSyncOverview>[0]>) =>
  build(changes).groups.flatMap(({ tracks }) => tracks.map(({ state, note }) => [state, note]))

// The same unsent track words its note by what the server knows: with a server row the sent count
// comes first, without one only the rest is named. A refusal changes the state but not the note.
test.each([
  ['all on the server', {}, [onServer()], ['synced', '服务器已收 2,400 条']],
  ['still driving', {}, [onServer({ status: 'active' })], ['running', '进行中 · 已传 2,400 条']],
  ['points left', { journeys: [unsent()] }, [onServer()], ['pending', '已传 2,400 条，手机里还有 12 条']],
  [
    'its end is left',
    { journeys: [unsent({ points: 0, lastError: '网络异常' })] },
    [onServer({ status: 'active' })],
    ['pending', '已传 2,400 条，结束确认待补传 · 网络异常'],
  ],
  ['only on the phone', { journeys: [unsent({ points: 1234 })] }, [], ['pending', '手机里还有 1,234 条没传']],
  ['the server can’t be asked', { journeys: [unsent({ points: 0 })] }, null, ['pending', '结束确认待补传']],
  ['some of it was refused', { refused: [refusal()] }, [onServer()], ['incomplete', '服务器已收 2,400 条']],
])('a track, %s', (_, local, serverTracks, expected) => {
  expect(rows({ ...local, serverTracks })).toEqual([expected])
})

// Points hide all else, and an owed finish shows only when nothing else waits.
test.each([
  [{}, '已同步'],
  [{ pendingPoints: 12345, pendingPasses: 3 }, '12,345 条待补传'],
  [{ pendingPasses: 3 }, '3 条过点待传'],
  [{ pendingPasses: 3, pendingPhotos: 2, pendingFinishes: 1 }, '3 条过点、2 张照片待传'],
  [{ pendingFinishes: 1 }, '结束确认待补传'],
])('the headline of %o', (counts, expected) => {
  expect(syncHeadline({ pendingPoints: 0, pendingPasses: 0, pendingPhotos: 0, ...counts })).toBe(expected)
})

test.each([
  ['nothing left', {}, {}, '已同步'],
  ['only an end', { journeys: [unsent({ points: 0 })] }, {}, '结束确认待补传'],
  ['a refusal beside what waits', { journeys: [unsent()], refused: [refusal({ count: 2 })] }, {}, '2 条需处理'],
  ['explore points', {}, { waiting: { points: 5, photos: 0, records: 1, total: 6 } }, '5 条待补传'],
  ['explore refusals', {}, { failed: 1 }, '1 条需处理'],
])('the profile’s line with %s', (_, local, explore, expected) => {
  expect(syncLine(judgeSync(build(local), { ...NO_EXPLORE, ...explore }))).toBe(expected)
})

// "over" falls within the 90 days but holds nothing, so it is dropped at the end; "long ago" ended
// 100 days back and never gets a group.
test('which events are listed, and whether their roadbook is missing', () => {
  const roadbook = { stageName: 'SS1 魔鬼城环线', versionNo: 3, publishedAt: null }
  const { groups } = build({
    events: [event(2, 1, 'over'), event(200, 100, 'long ago'), event(-3, -5, 'coming'), event(1, null, 'open')],
    roadbooks: [
      { ...roadbook, eventId: 'open' },
      { ...roadbook, eventId: 'open', stageName: null, publishedAt: iso(0) },
    ],
    passes: [{ trackId: 't0', eventId: null, stageId: null }],
    photos: [{ trackId: 't9', eventId: 'gone', stageId: null }],
  })
  // The last two groups have no time to sort by and keep the order in which they were made: passes
  // before photos.
  expect(groups.map(({ name, roadbooks }) => [name, roadbooks])).toEqual([
    ['活动 coming', 'missing'],
    [
      '活动 open',
      [
        { label: '离线路书 · SS1 魔鬼城环线', note: 'V3' },
        { label: '离线路书', note: 'V3 · 05-20 发布' },
      ],
    ],
    ['其他旅程', []],
    ['活动', []],
  ])
  expect(groups.map(leftoverNote)).toEqual([null, null, '1 条过点还在手机里', '1 张照片还在手机里'])
})
