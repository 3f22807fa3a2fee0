import { absoluteUrl } from '@/server/appConfig'
import { type Fields, fieldsOf, isFields, plainText, sentId, sentNumber, sentText } from '@/server/readers'
import { asSent, recordForms } from '@/server/storedRecords'
import { parseEvent } from '../myEvents'
import { parseStageInfo, type StageInfo } from '../stageTasks'

export const roadbookForms = recordForms(3, [], 'cacheSchemaVersion')

/** Stamped into every document; a stored one that can't be brought to this form is downloaded again. */
export const ROADBOOK_CACHE_SCHEMA_VERSION = roadbookForms.latest

export const pictureUrl = (value: unknown): string | null => absoluteUrl(plainText(value)) || null

const orNull = <T>(value: T): T | null => value ?? null

const headerOf = (roadbook: Fields) => ({
  id: sentId(roadbook.id),
  eventId: sentId(roadbook.event_id),
  stageId: orNull(sentId(roadbook.stage_id)),
  currentVersionId: sentId(roadbook.current_version_id),
  status: sentText(roadbook.status),
  createdAt: sentText(roadbook.created_at),
  updatedAt: sentText(roadbook.updated_at),
})

/** @public */
export type RoadbookHeader = ReturnType<typeof headerOf>

const versionOf = (version: Fields) => ({
  /** Names the version everywhere else. */
  id: sentId(version.id),
  roadbookId: sentId(version.roadbook_id),
  sourceParsedRouteId: sentId(version.source_parsed_route_id),
  /** The number shown to users. */
  versionNo: sentNumber(version.version_no),
  status: sentText(version.status),
  checksum: orNull(sentText(version.checksum)),
  publishedAt: sentText(version.published_at) as string | null,
  publishedBy: sentText(version.published_by) as string | null,
  createdAt: sentText(version.created_at),
  updatedAt: sentText(version.updated_at),
  itemCount: sentNumber(version.item_count),
})

/** @public */
export type RoadbookVersion = ReturnType<typeof versionOf>

const itemOf = (item: Fields) => ({
  id: sentId(item.id) as string | number as number,
  seqNo: sentNumber(item.seq_no),
  sourceWptName: orNull(sentText(item.source_wpt_name)),
  title: sentText(item.title),
  instruction: sentText(item.instruction),
  /** From the start of the roadbook. */
  distanceM: sentNumber(item.distance_m),
  /** From the box before. */
  segmentDistanceM: orNull(sentNumber(item.segment_distance_m)),
  /** WGS-84. */
  lat: sentNumber(item.lat),
  lng: sentNumber(item.lng),
  elevationM: orNull(sentNumber(item.elevation_m)),
  headingDeg: orNull(sentNumber(item.heading_deg)),
  turnType: orNull(sentText(item.turn_type)),
  turnAngleDeg: orNull(sentNumber(item.turn_angle_deg)),
  matchRadiusM: orNull(sentNumber(item.match_radius_m)),
  showCoordinates: orNull(item.show_coordinates as boolean),
  controlPointType: orNull(sentText(item.control_point_type)),
  speedLimitKph: orNull(sentNumber(item.speed_limit_kph)),
  openrallyType: orNull(sentText(item.openrally_type)),
  openrallyOpenM: orNull(sentNumber(item.openrally_open_m)),
  openrallyClearM: orNull(sentNumber(item.openrally_clear_m)),
  timeControlValue: orNull(item.time_control_value),
  icon: orNull(sentText(item.icon)),
  roadbookSymbolId: orNull(sentId(item.roadbook_symbol_id)),
  roadbookSymbolCode: orNull(sentText(item.roadbook_symbol_code)),
  roadbookSymbolName: orNull(sentText(item.roadbook_symbol_name)),
  roadbookSymbolCategory: orNull(sentText(item.roadbook_symbol_category)),
  roadbookSymbolIconUrl: pictureUrl(item.roadbook_symbol_icon_url),
  tulipImageKey: orNull(sentText(item.tulip_image_key)),
  tulipImageUrl: pictureUrl(item.tulip_image_url),
  notes: orNull(sentText(item.notes)),
  notesImageKey: orNull(sentText(item.notes_image_key)),
  notesImageUrl: pictureUrl(item.notes_image_url),
  /** The list `symbol_placements` in it holds the symbols that are drawn into the box. */
  designMetaJson: orNull(item.design_meta_json as Record<string, unknown>),
  ...(item.meta_json !== undefined && { metaJson: item.meta_json }),
})

/** The local copies of a box's pictures, set by the roadbook cache. */
interface RoadbookPictures {
  /** An address for `RoadbookPicture`; null when the picture isn't on the phone. */
  tulipImageLocalUri: string | null
  tulipImageSvgXml: string | null
  notesImageLocalUri: string | null
  notesImageSvgXml: string | null
  roadbookSymbolIconLocalUri: string | null
}

/** A box of the roadbook, with its pictures on the phone. */
export type RoadbookItem = ReturnType<typeof itemOf> & Partial<RoadbookPictures>

const OPTIONAL = Object.entries(itemOf({})).flatMap(([name, value]) => (value === null ? name : []))
/** What may hold more than a text or a figure. */
const RECORDS = ['timeControlValue', 'designMetaJson', 'metaJson']

const isAsRead = (item: Fields): boolean =>
  OPTIONAL.every((name) => name in item) &&
  Object.entries(item).every(([name, value]) => value === null || typeof value !== 'object' || RECORDS.includes(name))

/** Boxes as an earlier version of the app may have stored them. There are thousands, and nearly always nothing is amiss. */
export const storedItems = (items: Fields[]): Fields[] =>
  items.map((item) => (isAsRead(item) ? item : { ...item, ...itemOf(asSent(item)) }))

/** A published version of a roadbook, of one stage or (without `stage`) of the whole event. */
export interface RoadbookDocument {
  cacheSchemaVersion: number
  stage: StageInfo | null
  event: ReturnType<typeof parseEvent>
  roadbook: RoadbookHeader
  currentVersion: RoadbookVersion
  items: RoadbookItem[]
  /** In a stored document: the addresses of the pictures that the server doesn't have. */
  notOnServer?: string[]
  /** Pictures are missing because the phone had no room for them. */
  isDiskFull?: boolean
}

/** Null for a body without a roadbook; one that lacks a part of it is no roadbook to drive by either. */
export function readDocument(json: unknown): RoadbookDocument | null {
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
