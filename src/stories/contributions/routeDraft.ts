import { now as currentTime } from '@/platform/clock'
import { cutText } from '@/ui/texts/cutText'
import type { LinePoint } from './routeLine'

// A route that a user writes for others.

export const INTENDED_USES = [
  { key: 'explore', label: '旅游探索', body: '适合大家去玩、打卡', icon: 'compass-outline' },
  { key: 'race', label: '专业比赛', body: '适合做赛段，路况、长度够格', icon: 'flag-outline' },
] as const

export const TRANSPORTS = [
  { key: 'walk', label: '步行' },
  { key: 'cycling', label: '骑行' },
  { key: 'drive', label: '自驾' },
  { key: 'moto', label: '摩托' },
  { key: 'offroad', label: '越野车' },
  { key: 'mixed', label: '多种方式' },
] as const

export const DIFFICULTIES = [
  { key: 'easy', label: '轻松' },
  { key: 'moderate', label: '适中' },
  { key: 'hard', label: '有挑战' },
] as const

export const SEASONS = [
  { key: 'spring', label: '春' },
  { key: 'summer', label: '夏' },
  { key: 'autumn', label: '秋' },
  { key: 'winter', label: '冬' },
] as const

/** In minutes. */
export const DURATION_OPTIONS = [
  { key: 60, label: '1 小时' },
  { key: 120, label: '2 小时' },
  { key: 240, label: '半天' },
  { key: 480, label: '一天' },
  { key: 2880, label: '两天' },
  { key: 4320, label: '三天以上' },
] as const

type KeyOf<Options extends readonly { key: unknown }[]> = Options[number]['key']

export type IntendedUse = KeyOf<typeof INTENDED_USES>
export type Transport = KeyOf<typeof TRANSPORTS>
type Difficulty = KeyOf<typeof DIFFICULTIES>
type Season = KeyOf<typeof SEASONS>

export interface RoutePlace {
  name: string
  lng: number
  lat: number
  /** What there is to see or to know. */
  note: string
  /** Known of places that were searched on this phone; never sent. */
  district?: string
}

export interface RouteDraftPhoto {
  key: string
  thumbKey: string
  width: number | null
  height: number | null
  /** The phone's copy, of photos that were sent from here. */
  localUri?: string
}

export interface RouteSourceFile {
  key: string
  name: string
  size: number
}

/** "gpx" is what an earlier version called a file. */
export type RouteSource = 'journey' | 'places' | 'file' | 'gpx'

export interface RouteDraft {
  /** Null for a new contribution, which isn't under review yet. */
  submissionId: string | null
  intendedUse: IntendedUse | null
  /** How the line is given. */
  source: RouteSource | null
  sourceRef: string | null
  sourceLabel: string
  sourceFile: RouteSourceFile | null
  line: LinePoint[]
  distanceM: number | null
  /** Start, via places and end. */
  places: RoutePlace[]
  name: string
  transport: Transport | null
  region: string
  durationMinutes: number | null
  difficulty: Difficulty
  seasons: Season[]
  tagline: string
  highlights: string[]
  description: string
  notice: string
  photos: RouteDraftPhoto[]
  photosOwned: boolean
  authorName: string
  agreed: boolean
  /** ms since the epoch */
  updatedAt: number
  /** In case the answer to a sent draft is lost: the names it was sent under, and what the server had before. */
  sent: { names: string[]; knownIds: string[] } | null
}

/** A draft whose line is still to be given. */
export const NO_LINE = { sourceRef: null, sourceLabel: '', sourceFile: null, line: [], distanceM: null }

export const emptyDraft = (now = currentTime()): RouteDraft => ({
  submissionId: null,
  intendedUse: null,
  source: null,
  ...NO_LINE,
  places: [],
  name: '',
  transport: null,
  region: '',
  durationMinutes: null,
  difficulty: 'easy',
  seasons: [],
  tagline: '',
  highlights: [''],
  description: '',
  notice: '',
  photos: [],
  photosOwned: false,
  authorName: '',
  agreed: false,
  updatedAt: now,
  sent: null,
})

export const isFilled = (text: string): boolean => text.trim() !== ''

/** Whether anything would be lost with it. Choices are made again in a moment, and the author's name comes by itself. */
export const draftHasContent = (draft: RouteDraft | null): boolean =>
  draft !== null &&
  (draft.line.length > 0 ||
    draft.places.length > 0 ||
    draft.photos.length > 0 ||
    draft.sourceFile !== null ||
    [draft.name, draft.tagline, draft.description, draft.notice, ...draft.highlights].some(isFilled))

const REGION_MAX = 40

export const regionFromPlace = (place: RoutePlace | null | undefined): string =>
  cutText((place?.district ?? '').trim(), REGION_MAX)

/** The choice that is nearest to a duration; the earlier of two that are as near. */
export const nearestDuration = (minutes: number | null): number | null =>
  minutes
    ? DURATION_OPTIONS.reduce((best, { key }) => (Math.abs(key - minutes) < Math.abs(best - minutes) ? key : best), 60)
    : null

export const labelOf = <Key>(options: readonly { key: Key; label: string }[], key: Key | null): string =>
  options.find((option) => option.key === key)?.label ?? ''
