import { absoluteUrl } from '@/server/appConfig'
import { fieldsOf, listOf, numberOrNull, oneOf, plainText, recordsOf, textOrNull } from '@/server/readers'
import { parseStoryBlocks, type StoryBlock } from './blocks/storyBlocks'

const STATUSES = ['queued', 'generating', 'ready', 'failed'] as const

type StoryStatus = (typeof STATUSES)[number]

/** A story as lists show it. */
export interface StorySummary {
  id: string
  /** Empty for a story of an explore journey. */
  eventId: string
  exploreJourneyId: string | null
  eventName: string | null
  /** Null for the whole event or journey. */
  stageId: string | null
  /** What the story covers, in the server's words. */
  scopeLabel: string
  style: string
  length: string
  status: StoryStatus
  /** Why it was not written. */
  error: string | null
  /** Null until it is written. */
  title: string | null
  coverPhotoUrl: string | null
  /** The user has made changes. */
  edited: boolean
  createdAt: string | null
  updatedAt: string | null
}

export interface StoryPhoto {
  id: string
  url: string
  /** The picture is only given with the user's token. */
  requiresAuth: boolean
  width: number
  height: number
}

export interface Story extends StorySummary {
  /** Rises with each edit; a save quotes the one that was edited. */
  version: number
  blocks: StoryBlock[]
  /** A short text to post with a link or a picture. */
  socialCopy: string | null
  photos: StoryPhoto[]
  /** The results have changed since it was written. */
  stale: boolean
  /** The user's own version can be had back. */
  hasBackup: boolean
}

export interface StoryScope {
  /** Null for the whole event or journey. */
  stageId: string | null
  label: string
  available: boolean
  /** Why it can't be written yet. */
  reason: string | null
  resultText: string | null
  rankText: string | null
  penaltyText: string | null
  nodeCount: number
}

/** What the server offers for a story of one event or journey. */
export interface StoryOptions {
  available: boolean
  /** Null when it isn't counted. */
  remainingToday: number | null
  dailyLimit: number | null
  styles: string[]
  lengths: { value: string; targetChars: number; hint: string }[]
  scopes: StoryScope[]
  maxRequirementsChars: number
}

export interface StoryExport {
  url: string
  requiresAuth: boolean
  fileName: string
  format: StoryFormat
}

export type StoryFormat = 'pdf' | 'html' | 'markdown'

export function parseStorySummary(value: unknown): StorySummary {
  const raw = fieldsOf(value)
  return {
    id: plainText(raw.id),
    eventId: plainText(raw.event_id),
    exploreJourneyId: textOrNull(raw.explore_journey_id),
    eventName: textOrNull(raw.event_name),
    stageId: textOrNull(raw.stage_id),
    scopeLabel: plainText(raw.scope_label),
    style: plainText(raw.style),
    length: plainText(raw.length),
    status: oneOf(raw.status, STATUSES, 'queued'),
    error: textOrNull(raw.error),
    title: textOrNull(raw.title),
    coverPhotoUrl: textOrNull(raw.cover_photo_url),
    edited: raw.edited === true,
    createdAt: textOrNull(raw.created_at),
    updatedAt: textOrNull(raw.updated_at),
  }
}

export function parseStoryPhoto(value: unknown): StoryPhoto {
  const raw = fieldsOf(value)
  return {
    id: plainText(raw.id),
    url: absoluteUrl(plainText(raw.url)),
    requiresAuth: raw.requires_auth === true,
    width: numberOrNull(raw.width) ?? 0,
    height: numberOrNull(raw.height) ?? 0,
  }
}

export function parseStory(value: unknown): Story {
  const raw = fieldsOf(value)
  return {
    ...parseStorySummary(value),
    version: numberOrNull(raw.version) ?? 1,
    blocks: parseStoryBlocks(raw.blocks),
    socialCopy: textOrNull(raw.social_copy),
    photos: recordsOf(raw.photos).map(parseStoryPhoto),
    stale: raw.stale === true,
    hasBackup: raw.has_backup === true,
  }
}

export function parseStoryOptions(value: unknown): StoryOptions {
  const raw = fieldsOf(value)
  return {
    available: raw.available === true,
    remainingToday: numberOrNull(raw.remaining_today),
    dailyLimit: numberOrNull(raw.daily_limit),
    styles: listOf(raw.styles).map(String),
    lengths: recordsOf(raw.lengths).map((length) => ({
      value: plainText(length.value),
      targetChars: numberOrNull(length.target_chars) ?? 0,
      hint: plainText(length.hint),
    })),
    scopes: recordsOf(raw.scopes).map((scope) => ({
      stageId: textOrNull(scope.stage_id),
      label: plainText(scope.label),
      available: scope.available === true,
      reason: textOrNull(scope.reason),
      resultText: textOrNull(scope.result_text),
      rankText: textOrNull(scope.rank_text),
      penaltyText: textOrNull(scope.penalty_text),
      nodeCount: numberOrNull(scope.node_count) ?? 0,
    })),
    maxRequirementsChars: numberOrNull(raw.max_requirements_chars) ?? 200,
  }
}

export function parseStoryExport(value: unknown, format: StoryFormat): StoryExport {
  const raw = fieldsOf(value)
  return {
    url: absoluteUrl(plainText(raw.url)),
    requiresAuth: raw.requires_auth === true,
    fileName: plainText(raw.file_name) || `旅程故事.${format === 'markdown' ? 'zip' : format}`,
    format,
  }
}
