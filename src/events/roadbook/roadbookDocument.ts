import { recordForms } from '@/server/storedRecords'
import type { MyEvent } from '../myEvents'
import type { StageInfo } from '../stageTasks'

export const roadbookForms = recordForms(3, [], 'cacheSchemaVersion')

/** Stamped into every document; a stored one that can't be brought to this form is downloaded again. */
export const ROADBOOK_CACHE_SCHEMA_VERSION = roadbookForms.latest

export interface RoadbookHeader {
  id: string
  eventId: string
  stageId: string | null
  currentVersionId: string
  status: string
  createdAt: string
  updatedAt: string
}

export interface RoadbookVersion {
  /** Names the version everywhere else. */
  id: string
  roadbookId: string
  sourceParsedRouteId: string
  /** The number shown to users. */
  versionNo: number
  status: string
  checksum: string | null
  publishedAt: string | null
  publishedBy: string | null
  createdAt: string
  updatedAt: string
  itemCount: number
}

/** The local copies of a box's pictures, set by the roadbook cache. */
interface RoadbookPictures {
  /** An address for `RoadbookPicture`; null when the picture isn't on the phone. */
  tulipImageLocalUri: string | null
  tulipImageSvgXml: string | null
  notesImageLocalUri: string | null
  notesImageSvgXml: string | null
  roadbookSymbolIconLocalUri: string | null
}

/** One box of the roadbook. */
export interface RoadbookItem extends Partial<RoadbookPictures> {
  id: number
  seqNo: number
  sourceWptName: string | null
  title: string
  instruction: string
  /** From the start of the roadbook. */
  distanceM: number
  /** From the box before. */
  segmentDistanceM: number | null
  /** WGS-84. */
  lat: number
  lng: number
  elevationM: number | null
  headingDeg: number | null
  turnType: string | null
  turnAngleDeg: number | null
  matchRadiusM: number | null
  showCoordinates: boolean | null
  controlPointType: string | null
  speedLimitKph: number | null
  openrallyType: string | null
  openrallyOpenM: number | null
  openrallyClearM: number | null
  timeControlValue: unknown
  icon: string | null
  roadbookSymbolId: string | null
  roadbookSymbolCode: string | null
  roadbookSymbolName: string | null
  roadbookSymbolCategory: string | null
  roadbookSymbolIconUrl: string | null
  tulipImageKey: string | null
  tulipImageUrl: string | null
  notes: string | null
  notesImageKey: string | null
  notesImageUrl: string | null
  /** Its `symbol_placements` list holds the symbols that are drawn into the box. */
  designMetaJson: Record<string, unknown> | null
  metaJson?: unknown
}

/** A published version of a roadbook, of one stage or (without `stage`) of the whole event. */
export interface RoadbookDocument {
  cacheSchemaVersion: number
  stage: StageInfo | null
  event: Omit<MyEvent, 'isDemo'>
  roadbook: RoadbookHeader
  currentVersion: RoadbookVersion
  items: RoadbookItem[]
  /** Of a stored document: the addresses of its pictures that the server doesn't have. */
  notOnServer?: string[]
  /** Others are missing because the phone had no room for them. */
  isDiskFull?: boolean
}
