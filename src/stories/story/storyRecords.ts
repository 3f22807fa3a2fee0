import { absoluteUrl } from '@/server/appConfig'
import { fieldsOf, listOf, numberOrNull, oneOf, plainText, recordsOf, textOrNull } from '@/server/readers'
import { parseStoryBlocks } from './blocks/storyBlocks'

const STATUSES = ['queued', 'generating', 'ready', 'failed'] as const

export type StoryFormat = 'pdf' | 'html' | 'markdown'

export function parseStorySummary(value: unknown) {
  const raw = fieldsOf(value)
  return {
    id: plainText(raw.id),
    /** Empty for a story of an explore journey. */
    eventId: plainText(raw.event_id),
    exploreJourneyId: textOrNull(raw.explore_journey_id),
    eventName: textOrNull(raw.event_name),
    /** Null for the whole event or journey. */
    stageId: textOrNull(raw.stage_id),
    /** What the story covers, in the server's words. */
    scopeLabel: plainText(raw.scope_label),
    style: plainText(raw.style),
    length: plainText(raw.length),
    status: oneOf(raw.status, STATUSES, 'queued'),
    /** Why it was not written. */
    error: textOrNull(raw.error),
    /** Null until it is written. */
    title: textOrNull(raw.title),
    coverPhotoUrl: textOrNull(raw.cover_photo_url),
    /** The user has made changes. */
    edited: raw.edited === true,
    createdAt: textOrNull(raw.created_at),
    updatedAt: textOrNull(raw.updated_at),
  }
}

/** A story as lists show it. */
export type StorySummary = ReturnType<typeof parseStorySummary>

export function parseStoryPhoto(value: unknown) {
  const raw = fieldsOf(value)
  return {
    id: plainText(raw.id),
    url: absoluteUrl(plainText(raw.url)),
    /** The picture is only given with the user's token. */
    requiresAuth: raw.requires_auth === true,
    width: numberOrNull(raw.width) ?? 0,
    height: numberOrNull(raw.height) ?? 0,
  }
}

export type StoryPhoto = ReturnType<typeof parseStoryPhoto>

export function parseStory(value: unknown) {
  const raw = fieldsOf(value)
  return {
    ...parseStorySummary(value),
    /** Rises with each edit; a save quotes the one that was edited. */
    version: numberOrNull(raw.version) ?? 1,
    blocks: parseStoryBlocks(raw.blocks),
    /** A short text to post with a link or a picture. */
    socialCopy: textOrNull(raw.social_copy),
    photos: recordsOf(raw.photos).map(parseStoryPhoto),
    /** The results have changed since it was written. */
    stale: raw.stale === true,
    /** The user's own version can be had back. */
    hasBackup: raw.has_backup === true,
  }
}

export type Story = ReturnType<typeof parseStory>

export function parseStoryOptions(value: unknown) {
  const raw = fieldsOf(value)
  return {
    available: raw.available === true,
    /** Null when it isn't counted. */
    remainingToday: numberOrNull(raw.remaining_today),
    dailyLimit: numberOrNull(raw.daily_limit),
    styles: listOf(raw.styles).map(String),
    lengths: recordsOf(raw.lengths).map((length) => ({
      value: plainText(length.value),
      targetChars: numberOrNull(length.target_chars) ?? 0,
      hint: plainText(length.hint),
    })),
    scopes: recordsOf(raw.scopes).map((scope) => ({
      /** Null for the whole event or journey. */
      stageId: textOrNull(scope.stage_id),
      label: plainText(scope.label),
      available: scope.available === true,
      /** Why it can't be written yet. */
      reason: textOrNull(scope.reason),
      resultText: textOrNull(scope.result_text),
      rankText: textOrNull(scope.rank_text),
      penaltyText: textOrNull(scope.penalty_text),
      nodeCount: numberOrNull(scope.node_count) ?? 0,
    })),
    maxRequirementsChars: numberOrNull(raw.max_requirements_chars) ?? 200,
  }
}

/** What the server offers for a story of one event or journey. */
export type StoryOptions = ReturnType<typeof parseStoryOptions>

export type StoryScope = StoryOptions['scopes'][number]

export function parseStoryExport(value: unknown, format: StoryFormat) {
  const raw = fieldsOf(value)
  return {
    url: absoluteUrl(plainText(raw.url)),
    requiresAuth: raw.requires_auth === true,
    fileName: plainText(raw.file_name) || `旅程故事.${format === 'markdown' ? 'zip' : format}`,
    format,
  }
}

export type StoryExport = ReturnType<typeof parseStoryExport>
