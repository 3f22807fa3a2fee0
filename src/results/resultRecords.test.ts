/*
 * Feeds the normalizers with broken or partial server bodies and checks that full records come
 * out. The rule under test is that bad input leads to defaults or dropped entries and never to an
 * exception, so pages can read the fields without checks.
 */
import { expect, test } from 'vitest'
import { normalizeMyResults, normalizeResultsOverview, normalizeStandings } from './resultRecords'
import { normalizeStageDetail } from './stageResultDetail'

test.each([null, [], 'x', 7, {}])('reads %j as a record of defaults', (body) => {
  expect(normalizeResultsOverview(body)).toEqual([])
  expect(normalizeMyResults(body)).toMatchObject({ eventId: '', eventState: 'not_participated', stages: [] })
  expect(normalizeStageDetail(body)).toMatchObject({ stageNo: 0, result: { resultStatus: 'normal' }, penalties: [] })
})

// Null and 'x' vanish from the lists, an unknown state falls back to not_participated, and an
// event_result of 0 counts as no result.
test('drops entries that are no records, and turns ids into texts', () => {
  const groups = [{ group_id: 5, stage_ids: [1, 'b'] }, null, 'x']
  const results = normalizeMyResults({ event_id: 42, groups, stages: [null, { state: 'gone' }], event_result: 0 })
  expect(results).toMatchObject({ eventId: '42', groups: [{ groupId: '5', stageIds: ['1', 'b'] }], eventResult: null })
  expect(results.stages).toMatchObject([{ stageId: '', state: 'not_participated', result: null }])
})

// 'constructor' is there because plain objects inherit a property of that name; the label lookup
// must not find it.
test.each([
  [{ entry_type: 'service', service_role: 'media' }, '媒体'],
  [{ entry_type: 'service' }, '其他'],
  [{ entry_type: 'service', service_role: 'constructor' }, '其他'],
  [{ entry_type: 'race', service_role: 'media' }, null],
])('the role of %j is %s', (body, label) => {
  expect(normalizeMyResults(body).serviceRoleLabel).toBe(label)
})

// The row sent with the closed board is dropped. In the open one the text '5' isn't converted to a
// number and becomes null, while a missing penalty becomes 0.
test('a board that is not published has no rows', () => {
  expect(normalizeStandings({ published: false, rows: [{ rank: 1 }] }).rows).toEqual([])
  expect(normalizeStandings({ published: true, rows: [{ rank: 1, result: { elapsed_ms: '5' } }] }).rows).toMatchObject([
    { rank: 1, isMe: false, result: { elapsedMs: null, penaltyMs: 0 } },
  ])
})

// An empty penalty title is kept and a missing one gets a default. A pass time of 0 means no time,
// as it would otherwise show as a date in 1970.
test('a detail keeps what can be shown: contacts with names, no pass in 1970', () => {
  const detail = normalizeStageDetail({
    contacts: [{ name: '' }, {}, { name: '周岚', phone: '13900000001' }],
    penalties: [{ title: '' }, {}],
    node_passes: [{}, { pass_time_ms: 0 }, { pass_time_ms: 5 }],
  })
  expect(detail.contacts).toEqual([{ name: '周岚', phone: '13900000001' }])
  expect(detail.penalties.map(({ title }) => title)).toEqual(['', '判罚'])
  expect(detail.nodePasses.map(({ passTimeMs }) => passTimeMs)).toEqual([null, null, 5])
})
