import { monotonicNow } from '@/platform/monotonicClock'
import { fetchMobile } from '@/server/mobileApi'
import { type Fields, fieldsOf, isFields, numberOrNull, oneOf, textOrNull } from '@/server/readers'
import { withDefaults } from '@/server/storedRecords'
import { bestOffset, countSteadily, stageNow } from './serverClock'

/** A stage of an event as the signed-in user sees it. */
export interface StageTask {
  event: { id: string; name: string; isDemo: boolean }
  /** Members who aren't entrants see the stage as a preview. */
  accessMode: 'participant' | 'admin_preview' | (string & {})
  stage: StageInfo
  schedule: StageSchedule
  assignment: StageAssignment | null
  roadbook: StageRoadbookRef
  /** By the keys of `timeGates.ts`. */
  timeGates: Record<string, TimeGate>
  /** The server's clock minus the device's, which is read by `stageNow`: nobody moves a start by setting the time. */
  clockOffsetMs: number
  myProgress: StageProgress
}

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

const trimmedOrNull = (value: unknown) => textOrNull(textOrNull(value)?.trim())

/** Also reads the stage of a roadbook document. */
export const parseStageInfo = (stage: Fields) => ({
  id: stage.id as string,
  stageNo: stage.stage_no as number,
  stageCode: stage.stage_code as string | null | undefined,
  stageName: stage.stage_name as string,
  stageDay: stage.stage_day as number,
  startPlace: stage.start_place as string,
  startNotice: stage.start_notice as string,
  startLocation: parseStartLocation(stage.start_location),
  distanceKm: stage.distance_km as number | null | undefined,
  maxSpeedKph: (stage.max_speed_kph as number | undefined) ?? null,
  status: stage.status as string,
})

export type StageInfo = ReturnType<typeof parseStageInfo>

export const normalizeStartMode = (value: unknown): StartMode => oneOf(value, START_MODES, 'fixed')

const parseSchedule = (schedule: Fields) => ({
  id: schedule.id as string,
  name: schedule.name as string,
  versionNo: schedule.version_no as number,
  startTime: schedule.start_time as string,
  status: schedule.status as string,
  startMode: normalizeStartMode(schedule.start_mode),
  rollingWindowFrom: (schedule.rolling_window_from as string | undefined) ?? null,
  rollingWindowTo: (schedule.rolling_window_to as string | undefined) ?? null,
})

/** @public */
export type StageSchedule = ReturnType<typeof parseSchedule>

const parseAssignment = (assignment: Fields) => ({
  groupId: assignment.group_id as string | null | undefined,
  groupName: assignment.group_name as string | null | undefined,
  bibNo: assignment.bib_no as string | null | undefined,
  plannedStartTime: assignment.planned_start_time as string | null | undefined,
  actualStartTime: assignment.actual_start_time as string | null | undefined,
  startOrder: assignment.start_order as number | null | undefined,
  status: assignment.status as string,
})

/** @public */
export type StageAssignment = ReturnType<typeof parseAssignment>

const parseRoadbookRef = (roadbook: Fields) => ({
  roadbookId: roadbook.roadbook_id as string,
  versionId: roadbook.version_id as string,
  versionNo: roadbook.version_no as number,
  checksum: roadbook.checksum as string,
  itemCount: roadbook.item_count as number,
  publishedAt: roadbook.published_at as string | null | undefined,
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

/** Null when a part is missing that no stage can do without. */
function parseStageTask(value: unknown, clockOffsetMs: number): StageTask | null {
  const { event, access_mode, stage, schedule, assignment, roadbook, visibility, my_progress } = fieldsOf(value)
  if (!isFields(event) || !isFields(stage) || !isFields(schedule) || !isFields(roadbook)) return null
  return {
    event: { id: event.event_id as string, name: event.name as string, isDemo: event.is_demo === true },
    accessMode: access_mode as string,
    stage: parseStageInfo(stage),
    schedule: parseSchedule(schedule),
    assignment: isFields(assignment) ? parseAssignment(assignment) : null,
    roadbook: parseRoadbookRef(roadbook),
    timeGates: normalizeTimeGates(visibility),
    clockOffsetMs,
    myProgress: parseStageProgress(my_progress),
  }
}

const NO_TASK: StageTask = {
  event: { id: '', name: '', isDemo: false },
  accessMode: 'participant',
  stage: parseStageInfo({}),
  schedule: parseSchedule({}),
  assignment: null,
  roadbook: parseRoadbookRef({}),
  timeGates: {},
  clockOffsetMs: 0,
  myProgress: EMPTY_STAGE_PROGRESS,
}

/** Reads a stage as an earlier version of the app may have stored it. */
export const storedTask = (task: unknown): StageTask => withDefaults(task, NO_TASK)

export function fetchStageTasks(token: string, eventId: string): Promise<StageTask[]> {
  const askedAt = monotonicNow()
  return fetchMobile(`/events/${encodeURIComponent(eventId)}/stage-tasks`, {
    token,
    fallback: '赛段任务加载失败。',
    read: (json) => {
      const { server_time, tasks } = fieldsOf(json)
      if (!Array.isArray(tasks)) return null
      const clockOffsetMs = clockOffsetOf(server_time, askedAt)
      const read = tasks.map((task) => parseStageTask(task, clockOffsetMs))
      return read.every((task) => task !== null) ? read : null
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
