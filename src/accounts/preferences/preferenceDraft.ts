import { MODE_DIMENSION, type TagDimension, type TagOptions, type TravelPreferences } from './travelPreferences'

interface DraftMode {
  code: string
  isPrimary: boolean
}

/** The choices being edited. Every rule gives a new draft and leaves the old one alone. */
export interface PreferenceDraft {
  /** Travel modes in the order chosen; the first one chosen is the primary one. */
  modes: DraftMode[]
  /** Codes of every other dimension, in the order chosen. */
  tags: string[]
  duration: string | null
  difficulty: string | null
}

export const EMPTY_PREFERENCE_DRAFT: PreferenceDraft = { modes: [], tags: [], duration: null, difficulty: null }

/** Holds when the options on offer have no dimension of travel modes. */
const DEFAULT_MODE_LIMIT = 3

/** Choices that are no longer on offer are carried over: only the user takes them away. */
export function draftFromPreferences(preferences: TravelPreferences | null): PreferenceDraft {
  if (!preferences) return EMPTY_PREFERENCE_DRAFT
  const { tags, duration, difficulty } = preferences
  return {
    modes: tags.filter((tag) => tag.dimension === MODE_DIMENSION).map(({ code, isPrimary }) => ({ code, isPrimary })),
    tags: tags.filter((tag) => tag.dimension !== MODE_DIMENSION).map((tag) => tag.code),
    duration,
    difficulty,
  }
}

const modeDimension = (options: TagOptions) => options.dimensions.find(({ code }) => code === MODE_DIMENSION)

/** @public */
export const dimensionOf = (options: TagOptions, code: string) =>
  options.dimensions.find(({ tags }) => tags.some((tag) => tag.code === code))

/** The chosen codes among which a dimension's own are found. */
export const selectedCodes = (draft: PreferenceDraft, dimension: TagDimension): string[] =>
  dimension.code === MODE_DIMENSION ? draft.modes.map((mode) => mode.code) : draft.tags

export const selectedCount = (draft: PreferenceDraft, dimension: TagDimension): number =>
  dimension.code === MODE_DIMENSION
    ? draft.modes.length
    : draft.tags.filter((code) => dimension.tags.some((tag) => tag.code === code)).length

const isSelected = (draft: PreferenceDraft, code: string) =>
  draft.tags.includes(code) || draft.modes.some((mode) => mode.code === code)

/** A choice can always be taken back; a new one needs room in its dimension. @public */
export function canToggle(draft: PreferenceDraft, options: TagOptions, code: string): boolean {
  if (isSelected(draft, code)) return true
  const dimension = dimensionOf(options, code)
  return !!dimension && selectedCount(draft, dimension) < dimension.max
}

export function toggleMode(draft: PreferenceDraft, options: TagOptions, code: string): PreferenceDraft {
  const chosen = draft.modes.find((mode) => mode.code === code)
  if (chosen) {
    const left = draft.modes.filter((mode) => mode.code !== code)
    const modes = chosen.isPrimary ? left.map((mode, index) => ({ ...mode, isPrimary: index === 0 })) : left
    return { ...draft, modes }
  }
  if (draft.modes.length >= (modeDimension(options)?.max ?? DEFAULT_MODE_LIMIT)) return draft
  return { ...draft, modes: [...draft.modes, { code, isPrimary: draft.modes.length === 0 }] }
}

export function toggleTag(draft: PreferenceDraft, options: TagOptions, code: string): PreferenceDraft {
  if (draft.tags.includes(code)) return { ...draft, tags: draft.tags.filter((tag) => tag !== code) }
  return canToggle(draft, options, code) ? { ...draft, tags: [...draft.tags, code] } : draft
}

/** What to say when a tag can't be added because its dimension is full. */
export function limitNotice(draft: PreferenceDraft, options: TagOptions, code: string): string | null {
  const dimension = dimensionOf(options, code)
  if (!dimension || canToggle(draft, options, code)) return null
  return `「${dimension.label}」最多选 ${dimension.max} 个，先取消一个`
}

/** A second tap clears a single choice. */
export const toggleSingle = (current: string | null, code: string): string | null => (code === current ? null : code)

/** The title that the primary travel mode will give the user. */
export function previewTitle(draft: PreferenceDraft, options: TagOptions): string | null {
  const primary = draft.modes.find((mode) => mode.isPrimary) ?? draft.modes[0]
  const titles = modeDimension(options)?.tags.find((tag) => tag.code === primary?.code)?.titles ?? {}
  return titles.any ?? titles.novice ?? Object.values(titles)[0] ?? null
}

export const isDraftEmpty = ({ modes, tags, duration, difficulty }: PreferenceDraft): boolean =>
  !modes.length && !tags.length && duration === null && difficulty === null

/** The order of choices doesn't matter, which mode is primary does. */
export function isSameDraft(a: PreferenceDraft, b: PreferenceDraft): boolean {
  const comparable = ({ modes, tags, duration, difficulty }: PreferenceDraft) =>
    JSON.stringify([
      modes.map(({ code, isPrimary }) => JSON.stringify([code, isPrimary])).sort(),
      [...tags].sort(),
      duration,
      difficulty,
    ])
  return comparable(a) === comparable(b)
}

/**
 * For a draft that was begun before the stored preferences could be read: where nothing was chosen, what is stored
 * stays.
 */
export function withUnseen(draft: PreferenceDraft, options: TagOptions, stored: TravelPreferences): PreferenceDraft {
  const unseen = draftFromPreferences(stored)
  const isOpen = (code: string) => {
    const dimension = dimensionOf(options, code)
    return !dimension || selectedCount(draft, dimension) === 0
  }
  return {
    modes: draft.modes.length ? draft.modes : unseen.modes,
    tags: [...draft.tags, ...unseen.tags.filter(isOpen)],
    duration: draft.duration ?? unseen.duration,
    difficulty: draft.difficulty ?? unseen.difficulty,
  }
}

export interface PreferencesPayload {
  modes: { code: string; is_primary: boolean }[]
  tags: string[]
  duration: string | null
  difficulty: string | null
  personalization_enabled?: boolean
}

export function buildPreferencesPayload(
  { modes, tags, duration, difficulty }: PreferenceDraft,
  { personalizationEnabled }: { personalizationEnabled?: boolean } = {},
): PreferencesPayload {
  return {
    modes: modes.map(({ code, isPrimary }) => ({ code, is_primary: isPrimary })),
    tags,
    duration,
    difficulty,
    ...(personalizationEnabled !== undefined && { personalization_enabled: personalizationEnabled }),
  }
}

/** Whether the server holds what was sent to it. */
export const arePreferencesSaved = (
  { modes, personalization_enabled: personalization, ...sent }: PreferencesPayload,
  stored: TravelPreferences,
): boolean =>
  (personalization ?? stored.personalizationEnabled) === stored.personalizationEnabled &&
  isSameDraft(
    { ...sent, modes: modes.map(({ code, is_primary: isPrimary }) => ({ code, isPrimary })) },
    draftFromPreferences(stored),
  )
