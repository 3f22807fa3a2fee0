import { monotonicNow } from '@/platform/monotonicClock'
import { fetchMobile } from '@/server/mobileApi'
import {
  type Fields,
  fieldsOf,
  isFields,
  numberOrNull,
  oneOf,
  sentId,
  sentNumber,
  sentText,
  textOrNull,
} from '@/server/readers'
import { asSent } from '@/server/storedRecords'
import { bestOffset, countSteadily, stageNow } from './serverClock'

const START_MODES = ['fixed', 'rolling', 'rolling_window'] as const
export type StartMode = (typeof START_MODES)[number]

export function parseStartLocation(value: unknown) {
  const { name, address, lat: sentLat, lng: sentLng, coord_system } = fieldsOf(value)
  const lat = numberOrNull(sentLat)
  const lng = numberOrNull(sentLng)
  if (lat === null || lng === null || Math.abs(lat) > 90 || Math.abs(lng) > 180) return null
  if ((coord_system ?? '') !== '' && coord_system !== 'wgs84') return null
  return { name: trimmedOrNull(name), address: trimmedOrNull(address), lat, lng }
}

/** In WGS-84 degrees. */
export type StartLocation = NonNullable<ReturnType<typeof parseStartLocation>>

type Maybe<T> = T | null | undefined

const trimmedOrNull = (value: unknown) => textOrNull(textOrNull(value)?.trim())

/** Also reads the stage of a roadbook document. */
export const parseStageInfo = (stage: Fields) => ({
  id: sentId(stage.id),
  stageNo: sentNumber(stage.stage_no),
  stageCode: sentText(stage.stage_code) as Maybe<string>,
  stageName: sentText(stage.stage_name),
  stageDay: sentNumber(stage.stage_day),
  startPlace: sentText(stage.start_place),
  startNotice: sentText(stage.start_notice),
  startLocation: parseStartLocation(stage.start_location),
  distanceKm: sentNumber(stage.distance_km) as Maybe<number>,
  maxSpeedKph: (sentNumber(stage.max_speed_kph) as Maybe<number>) ?? null,
  status: sentText(stage.status),
})

export type StageInfo = ReturnType<typeof parseStageInfo>

export const normalizeStartMode = (value: unknown): StartMode => oneOf(value, START_MODES, 'fixed')

const parseSchedule = (schedule: Fields) => ({
  id: sentId(schedule.id),
  name: sentText(schedule.name),
  versionNo: sentNumber(schedule.version_no),
  startTime: sentText(schedule.start_time),
  status: sentText(schedule.status),
  startMode: normalizeStartMode(schedule.start_mode),
  rollingWindowFrom: (sentText(schedule.rolling_window_from) as Maybe<string>) ?? null,
  rollingWindowTo: (sentText(schedule.rolling_window_to) as Maybe<string>) ?? null,
})

/** @public */
export type StageSchedule = ReturnType<typeof parseSchedule>

const parseAssignment = (assignment: Fields) => ({
  groupId: sentId(assignment.group_id) as Maybe<string>,
  groupName: sentText(assignment.group_name) as Maybe<string>,
  bibNo: sentText(assignment.bib_no) as Maybe<string>,
  plannedStartTime: sentText(assignment.planned_start_time) as Maybe<string>,
  actualStartTime: sentText(assignment.actual_start_time) as Maybe<string>,
  startOrder: sentNumber(assignment.start_order) as Maybe<number>,
  status: sentText(assignment.status),
})

/** @public */
export type StageAssignment = ReturnType<typeof parseAssignment>

const parseRoadbookRef = (roadbook: Fields) => ({
  roadbookId: sentId(roadbook.roadbook_id),
  versionId: sentId(roadbook.version_id),
  versionNo: sentNumber(roadbook.version_no),
  checksum: sentText(roadbook.checksum),
  itemCount: sentNumber(roadbook.item_count),
  publishedAt: sentText(roadbook.published_at) as Maybe<string>,
})

/** The roadbook version that the server publishes for the stage at the moment. @public */
export type StageRoadbookRef = ReturnType<typeof parseRoadbookRef>

export function parseStageProgress(value: unknown) {
  const progress = fieldsOf(value)
  return {
    trackStatus: oneOf(progress.track_status, ['none', 'running', 'completed'], 'none' as const),
    completedAt: textOrNull(progress.completed_at),
    completedElapsedS: numberOrNull(progress.completed_elapsed_s),
    /** From then on the organiser lets the user run the stage again. */
    rerunFrom: textOrNull(progress.rerun_from),
    canStart: progress.can_start !== false,
  }
}

export type StageProgress = ReturnType<typeof parseStageProgress>

export const EMPTY_STAGE_PROGRESS = parseStageProgress(null)

const parseGate = (gate: Fields) => ({
  allowed: gate.allowed !== false,
  reason: textOrNull(gate.reason) ?? 'allowed',
  opensAt: textOrNull(gate.opens_at),
  message: textOrNull(gate.message),
})

export type TimeGate = ReturnType<typeof parseGate>

export const normalizeTimeGates = (visibility: unknown): Record<string, TimeGate> =>
  Object.fromEntries(
    Object.entries(fieldsOf(visibility)).flatMap(([key, gate]) => (isFields(gate) ? [[key, parseGate(gate)]] : [])),
  )

/** 0 without a readable server time. */
export const computeClockOffsetMs = (serverTime: unknown, deviceNowMs: number): number => {
  const serverNowMs = typeof serverTime === 'string' ? Date.parse(serverTime) : Number.NaN
  return Number.isNaN(serverNowMs) ? 0 : serverNowMs - deviceNowMs
}

const parseStageTask = (task: Fields, clockOffsetMs: number) => {
  const event = fieldsOf(task.event)
  return {
    event: { id: sentId(event.event_id), name: sentText(event.name), isDemo: event.is_demo === true },
    /** "participant", or "admin_preview": members who aren't entrants see the stage as a preview. */
    accessMode: sentText(task.access_mode),
    stage: parseStageInfo(fieldsOf(task.stage)),
    schedule: parseSchedule(fieldsOf(task.schedule)),
    assignment: isFields(task.assignment) ? parseAssignment(task.assignment) : null,
    roadbook: parseRoadbookRef(fieldsOf(task.roadbook)),
    /** By the keys of `timeGates.ts`. */
    timeGates: normalizeTimeGates(task.visibility),
    /** The server's clock minus the device's, which is read by `stageNow`: nobody moves a start by setting the time. */
    clockOffsetMs,
    myProgress: parseStageProgress(task.my_progress),
  }
}

/** A stage of an event as the signed-in user sees it. */
export type StageTask = ReturnType<typeof parseStageTask>

/** Reads a stage as a version of the app has stored it, by the same rules as an answer. */
export function storedTask(task: unknown): StageTask {
  const { event, timeGates, clockOffsetMs, ...others } = fieldsOf(task)
  const { id, ...about } = fieldsOf(event)
  const sent = asSent({ ...others, event: { ...about, eventId: id }, visibility: timeGates })
  return parseStageTask(sent, numberOrNull(clockOffsetMs) ?? 0)
}

/** No stage can do without these parts. One whose id can't be read would look as if it had been taken off the list. */
const isWhole = (task: unknown): task is Fields => {
  const { event, stage, schedule, roadbook } = fieldsOf(task)
  return [event, stage, schedule, roadbook].every(isFields) && typeof fieldsOf(stage).id !== 'object'
}

export function fetchStageTasks(token: string, eventId: string): Promise<StageTask[]> {
  const askedAt = monotonicNow()
  return fetchMobile(`/events/${encodeURIComponent(eventId)}/stage-tasks`, {
    token,
    fallback: '赛段任务加载失败。',
    read: (json) => {
      const { server_time, tasks } = fieldsOf(json)
      if (!Array.isArray(tasks)) return null
      const clockOffsetMs = clockOffsetOf(server_time, askedAt)
      return tasks.every(isWhole) ? tasks.map((task) => parseStageTask(task, clockOffsetMs)) : null
    },
  })
}

/** The server has looked at its clock about halfway between the question and its answer. */
function clockOffsetOf(serverTime: unknown, askedAt: number): number {
  const tookMs = monotonicNow() - askedAt
  if (serverTime) countSteadily()
  const offsetMs = Math.round(computeClockOffsetMs(serverTime, stageNow() - tookMs / 2))
  return offsetMs === 0 ? 0 : bestOffset({ offsetMs, tookMs })
}
