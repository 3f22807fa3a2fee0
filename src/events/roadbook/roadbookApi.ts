import { isPicture } from '@/platform/pictures/pictureKind'
import { apiRequest } from '@/server/apiRequest'
import { absoluteUrl } from '@/server/appConfig'
import { fetchMobile } from '@/server/mobileApi'
import { type Fields, fieldsOf, isFields, plainText } from '@/server/readers'
import { parseEvent } from '../myEvents'
import { parseStageInfo } from '../stageTasks'
import {
  ROADBOOK_CACHE_SCHEMA_VERSION,
  type RoadbookDocument,
  type RoadbookHeader,
  type RoadbookItem,
  type RoadbookVersion,
} from './roadbookDocument'

/** Hundreds of boxes over a hotel's network. */
const ROADBOOK_TIMEOUT_MS = 120_000

export const pictureUrl = (value: unknown): string | null => absoluteUrl(plainText(value)) || null

const asSent = <T>(value: unknown) => value as T
const orNull = <T>(value: unknown) => (value ?? null) as T | null

const headerOf = (roadbook: Fields): RoadbookHeader => ({
  id: asSent(roadbook.id),
  eventId: asSent(roadbook.event_id),
  stageId: orNull(roadbook.stage_id),
  currentVersionId: asSent(roadbook.current_version_id),
  status: asSent(roadbook.status),
  createdAt: asSent(roadbook.created_at),
  updatedAt: asSent(roadbook.updated_at),
})

const versionOf = (version: Fields): RoadbookVersion => ({
  id: asSent(version.id),
  roadbookId: asSent(version.roadbook_id),
  sourceParsedRouteId: asSent(version.source_parsed_route_id),
  versionNo: asSent(version.version_no),
  status: asSent(version.status),
  checksum: orNull(version.checksum),
  publishedAt: asSent(version.published_at),
  publishedBy: asSent(version.published_by),
  createdAt: asSent(version.created_at),
  updatedAt: asSent(version.updated_at),
  itemCount: asSent(version.item_count),
})

const itemOf = (item: Fields): RoadbookItem => ({
  id: asSent(item.id),
  seqNo: asSent(item.seq_no),
  sourceWptName: orNull(item.source_wpt_name),
  title: asSent(item.title),
  instruction: asSent(item.instruction),
  distanceM: asSent(item.distance_m),
  segmentDistanceM: orNull(item.segment_distance_m),
  lat: asSent(item.lat),
  lng: asSent(item.lng),
  elevationM: orNull(item.elevation_m),
  headingDeg: orNull(item.heading_deg),
  turnType: orNull(item.turn_type),
  turnAngleDeg: orNull(item.turn_angle_deg),
  matchRadiusM: orNull(item.match_radius_m),
  showCoordinates: orNull(item.show_coordinates),
  controlPointType: orNull(item.control_point_type),
  speedLimitKph: orNull(item.speed_limit_kph),
  openrallyType: orNull(item.openrally_type),
  openrallyOpenM: orNull(item.openrally_open_m),
  openrallyClearM: orNull(item.openrally_clear_m),
  timeControlValue: orNull(item.time_control_value),
  icon: orNull(item.icon),
  roadbookSymbolId: orNull(item.roadbook_symbol_id),
  roadbookSymbolCode: orNull(item.roadbook_symbol_code),
  roadbookSymbolName: orNull(item.roadbook_symbol_name),
  roadbookSymbolCategory: orNull(item.roadbook_symbol_category),
  roadbookSymbolIconUrl: pictureUrl(item.roadbook_symbol_icon_url),
  tulipImageKey: orNull(item.tulip_image_key),
  tulipImageUrl: pictureUrl(item.tulip_image_url),
  notes: orNull(item.notes),
  notesImageKey: orNull(item.notes_image_key),
  notesImageUrl: pictureUrl(item.notes_image_url),
  designMetaJson: orNull(item.design_meta_json),
  ...(item.meta_json !== undefined && { metaJson: item.meta_json }),
})

const NO_ITEM = Object.entries(itemOf({})).filter(([, value]) => value !== undefined)

/** As an earlier version of the app may have stored them. There are thousands: nearly always they stay as they are. */
export function storedItems(items: Fields[]): Fields[] {
  const [first] = items
  const isWhole = !first || NO_ITEM.every(([name]) => name in first)
  return isWhole ? items : items.map((item) => ({ ...Object.fromEntries(NO_ITEM), ...item }))
}

/** Null for a body without a roadbook; one that lacks a part of it is no roadbook to drive by either. */
function readDocument(json: unknown): RoadbookDocument | null {
  const { stage, event, roadbook, current_version, items } = fieldsOf(json)
  if (!isFields(roadbook) || !isFields(event) || !isFields(current_version)) return null
  if (!Array.isArray(items) || !items.every(isFields)) return null
  return {
    cacheSchemaVersion: ROADBOOK_CACHE_SCHEMA_VERSION,
    stage: isFields(stage) ? parseStageInfo(stage) : null,
    event: parseEvent(event),
    roadbook: headerOf(roadbook),
    currentVersion: versionOf(current_version),
    items: items.map(itemOf),
  }
}

const turns = new WeakMap<RoadbookDocument, number>()
let questions = 0

/** In which order roadbooks were asked for, which isn't the one that their answers come in; 0 for one from the disk. */
export const turnOf = (document: RoadbookDocument): number => turns.get(document) ?? 0

async function fetchRoadbook(token: string, path: string): Promise<RoadbookDocument> {
  questions += 1
  const turn = questions
  const document = await fetchMobile(`/events/${path}/roadbook/current`, {
    token,
    timeoutMs: ROADBOOK_TIMEOUT_MS,
    fallback: '路书下载失败。',
    read: readDocument,
  })
  turns.set(document, turn)
  return document
}

/** The event's roadbook without a stage. */
export const fetchCurrentRoadbook = (token: string, eventId: string): Promise<RoadbookDocument> =>
  fetchRoadbook(token, encodeURIComponent(eventId))

export const fetchCurrentStageRoadbook = (token: string, eventId: string, stageId: string): Promise<RoadbookDocument> =>
  fetchRoadbook(token, `${encodeURIComponent(eventId)}/stages/${encodeURIComponent(stageId)}`)

/** The text of a vector picture. */
export async function fetchDrawing(url: string): Promise<string> {
  const [, base = '', path = ''] = /^([a-z]+:\/\/[^/]+)(.*)$/i.exec(url) ?? []
  const { ok, status, text } = await apiRequest(path, { base, isAnswer: isPicture })
  if (!ok) throw new Error(`${status}: ${url}`)
  return text
}
