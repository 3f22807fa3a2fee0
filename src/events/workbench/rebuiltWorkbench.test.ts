/*
 * Checks what the workbench holds when it is rebuilt from stored roadbooks and a snapshot alone.
 * The builders make partial documents, hence the casts. One set of roadbooks serves both the
 * selection cases and the task case, so a change to it moves the expectations of both.
 */
import { expect, test } from 'vitest'
import type { RoadbookDocument } from '../roadbook/roadbookDocument'
import { type RunningStage, rebuildWorkbench } from './rebuiltWorkbench'
import type { WorkbenchSnapshot } from './workbenchSnapshot'

const roadbook = (eventId: string, stageId: string | null, changes: object = {}) =>
  ({
    cacheSchemaVersion: 3,
    stage: stageId && { id: stageId },
    event: { eventId, name: eventId, memberRole: 'participant', startTime: '2026-05-01T00:00:00Z' },
    roadbook: { id: 'roadbook' },
    currentVersion: { id: 'version', versionNo: 2, publishedAt: null, createdAt: '2026-04-01T00:00:00Z' },
    items: [],
    ...changes,
  }) as unknown as RoadbookDocument

const snapshot = (selectedEventId: string | null, selectedStageId: string | null): WorkbenchSnapshot => ({
  ownerUserId: 'user',
  selectedEventId,
  selectedStageId,
  stageTasksByEvent: {},
  eventsWithoutRoadbook: [],
  ownDrives: {},
  withdrawnStages: [],
  blockedEvents: {},
})

/**
 * The order counts: with nothing chosen the first stage wins, and `rocks` falls back to `s2`
 * before `s3`.
 */
const ROADBOOKS = [roadbook('dunes', 's1'), roadbook('rocks', 's2'), roadbook('rocks', 's3'), roadbook('lakes', null)]

// `gone` has no roadbook, so the choice falls through from the running stage to the stored one,
// then to the first stage of the chosen event.
test.each<[string, RunningStage | null, WorkbenchSnapshot | null, (string | null)[]]>([
  ['the running stage', { eventId: 'rocks', stageId: 's3' }, snapshot('dunes', 's1'), ['rocks', 's3']],
  ['the stored stage', { eventId: 'gone', stageId: 'gone' }, snapshot('rocks', 's3'), ['rocks', 's3']],
  ['a stage of the stored event', null, snapshot('rocks', 'gone'), ['rocks', 's2']],
  ['no stage of another event', null, snapshot('lakes', null), ['lakes', null]],
  ['an event without a roadbook, as chosen', null, snapshot('steppe', null), ['steppe', null]],
  ['the first stage', null, null, ['dunes', 's1']],
])('selects %s', (_, running, stored, [selectedEventId, selectedStageId]) => {
  expect(rebuildWorkbench(ROADBOOKS, stored, running)).toMatchObject({ selectedEventId, selectedStageId })
})

test('makes a task for a stage that only its roadbook tells of', () => {
  const known = { event: { isDemo: true }, stage: { id: 's2' }, timeGates: { 'stage.start': {} } }
  const stored = { ...snapshot(null, null), stageTasksByEvent: { rocks: [known as never] } }
  // This replaces the whole event, so `memberRole` is gone too: hence `admin_preview` below, and a
  // start taken from `createdAt`, as `publishedAt` is null.
  const early = roadbook('rocks', 's4', { event: { eventId: 'rocks', startTime: null } })
  const { stageTasksByEvent, events } = rebuildWorkbench([...ROADBOOKS, early], stored, null)
  expect(events.map(({ eventId, isDemo }) => [eventId, isDemo])).toEqual([
    ['dunes', false],
    ['rocks', true],
    ['lakes', false],
  ])
  expect(stageTasksByEvent.rocks).toMatchObject([
    known,
    { accessMode: 'participant', schedule: { id: 'offline-s3', startTime: '2026-05-01T00:00:00Z' }, timeGates: {} },
    { accessMode: 'admin_preview', schedule: { id: 'offline-s4', startTime: '2026-04-01T00:00:00Z' } },
  ])
  // Added tasks must go into a new array: the snapshot's own list keeps its one task.
  expect(stored.stageTasksByEvent.rocks).toHaveLength(1)
})

test('leaves out what an older version of the app has stored', () => {
  // Schema 2 fails `isReadable`, so the document yields no event, no task and no cache entry.
  const old = rebuildWorkbench([roadbook('dunes', 's1', { cacheSchemaVersion: 2 })], null, null)
  expect(old).toMatchObject({ eventsStatus: 'idle', events: [], selectedStageId: null, stageRoadbookCache: {} })
})
