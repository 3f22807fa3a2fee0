import { absoluteUrl } from '@/server/appConfig'
import { type Fields, fieldsOf, isFields, plainText } from '@/server/readers'
import { recordForms } from '@/server/storedRecords'
import { parseEvent } from '../myEvents'
import { parseStageInfo, type StageInfo } from '../stageTasks'

export const roadbookForms = recordForms(3, [], 'cacheSchemaVersion')

/** Stamped into every document; a stored one that can't be brought to this form is downloaded again. */
export const ROADBOOK_CACHE_SCHEMA_VERSION = roadbookForms.latest

export const pictureUrl = (value: unknown): string | null => absoluteUrl(plainText(value)) || null

const orNull = <T>(value: unknown) => (value ?? null) as T | null

const headerOf = (roadbook: Fields) => ({
  id: roadbook.id as string,
  eventId: roadbook.event_id as string,
  stageId: orNull<string>(roadbook.stage_id),
  currentVersionId: roadbook.current_version_id as string,
  status: roadbook.status as string,
  createdAt: roadbook.created_at as string,
  updatedAt: roadbook.updated_at as string,
})

/** @public */
export type RoadbookHeader = ReturnType<typeof headerOf>

const versionOf = (version: Fields) => ({
  /** Names the version everywhere else. */
  id: version.id as string,
  roadbookId: version.roadbook_id as string,
  sourceParsedRouteId: version.source_parsed_route_id as string,
  /** The number shown to users. */
  versionNo: version.version_no as number,
  status: version.status as string,
  checksum: orNull<string>(version.checksum),
  publishedAt: version.published_at as string | null,
  publishedBy: version.published_by as string | null,
  createdAt: version.created_at as string,
  updatedAt: version.updated_at as string,
  itemCount: version.item_count as number,
})

/** @public */
export type RoadbookVersion = ReturnType<typeof versionOf>

const itemOf = (item: Fields) => ({
  id: item.id as number,
  seqNo: item.seq_no as number,
  sourceWptName: orNull<string>(item.source_wpt_name),
  title: item.title as string,
  instruction: item.instruction as string,
  /** From the start of the roadbook. */
  distanceM: item.distance_m as number,
  /** From the box before. */
  segmentDistanceM: orNull<number>(item.segment_distance_m),
  /** WGS-84. */
  lat: item.lat as number,
  lng: item.lng as number,
  elevationM: orNull<number>(item.elevation_m),
  headingDeg: orNull<number>(item.heading_deg),
  turnType: orNull<string>(item.turn_type),
  turnAngleDeg: orNull<number>(item.turn_angle_deg),
  matchRadiusM: orNull<number>(item.match_radius_m),
  showCoordinates: orNull<boolean>(item.show_coordinates),
  controlPointType: orNull<string>(item.control_point_type),
  speedLimitKph: orNull<number>(item.speed_limit_kph),
  openrallyType: orNull<string>(item.openrally_type),
  openrallyOpenM: orNull<number>(item.openrally_open_m),
  openrallyClearM: orNull<number>(item.openrally_clear_m),
  timeControlValue: orNull<unknown>(item.time_control_value),
  icon: orNull<string>(item.icon),
  roadbookSymbolId: orNull<string>(item.roadbook_symbol_id),
  roadbookSymbolCode: orNull<string>(item.roadbook_symbol_code),
  roadbookSymbolName: orNull<string>(item.roadbook_symbol_name),
  roadbookSymbolCategory: orNull<string>(item.roadbook_symbol_category),
  roadbookSymbolIconUrl: pictureUrl(item.roadbook_symbol_icon_url),
  tulipImageKey: orNull<string>(item.tulip_image_key),
  tulipImageUrl: pictureUrl(item.tulip_image_url),
  notes: orNull<string>(item.notes),
  notesImageKey: orNull<string>(item.notes_image_key),
  notesImageUrl: pictureUrl(item.notes_image_url),
  /** The list `symbol_placements` in it holds the symbols that are drawn into the box. */
  designMetaJson: orNull<Record<string, unknown>>(item.design_meta_json),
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

const NO_ITEM = Object.entries(itemOf({})).filter(([, value]) => value !== undefined)

/** Boxes as an earlier version of the app may have stored them. There are thousands, and nearly always nothing lacks. */
export function storedItems(items: Fields[]): Fields[] {
  const [first] = items
  const isWhole = !first || NO_ITEM.every(([name]) => name in first)
  return isWhole ? items : items.map((item) => ({ ...Object.fromEntries(NO_ITEM), ...item }))
}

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
