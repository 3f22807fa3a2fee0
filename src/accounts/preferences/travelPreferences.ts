import { fieldsOf, isFields, listOf, numberOrNull, oneOf, textOrNull, wordsOrNull } from '@/server/readers'

// How a user likes to travel. The server owns the tags on offer with their limits; the app edits a draft under them.

/** The dimension whose tags have a primary one, which gives the user's title. */
export const MODE_DIMENSION = 'mode'

export interface PreferenceChoice {
  code: string
  label: string
}

export interface TagOption extends PreferenceChoice {
  /** Titles that a travel mode earns, by experience or for "any". */
  titles: Record<string, string>
}

const SKILL_LEVELS = ['novice', 'skilled', 'veteran'] as const

const parseChoices = (value: unknown): PreferenceChoice[] =>
  listOf(value).flatMap((item) => {
    const { code, label } = fieldsOf(item)
    const choice = { code: wordsOrNull(code), label: wordsOrNull(label) }
    return choice.code && choice.label ? [{ code: choice.code, label: choice.label }] : []
  })

const parseTitles = (value: unknown): Record<string, string> =>
  Object.fromEntries(
    Object.entries(fieldsOf(value)).filter((entry): entry is [string, string] => !!textOrNull(entry[1])),
  )

function parseDimension(value: unknown) {
  const fields = fieldsOf(value)
  const code = wordsOrNull(fields.code)
  if (!code) return []
  const max = numberOrNull(fields.max) ?? 0
  return [
    {
      code,
      label: wordsOrNull(fields.label) ?? '',
      /** The most tags that may be chosen. */
      max: max > 0 ? Math.trunc(max) : 1,
      inOnboarding: fields.in_onboarding === true,
      tags: listOf(fields.tags).flatMap((tag) =>
        parseChoices([tag]).map((choice) => ({ ...choice, titles: parseTitles(fieldsOf(tag).titles) })),
      ),
    },
  ]
}

export type TagDimension = ReturnType<typeof parseDimension>[number]

export function parseTagOptions(value: unknown) {
  const fields = fieldsOf(value)
  const dimensions = listOf(fields.dimensions).flatMap(parseDimension)
  if (!dimensions.length) return null
  return {
    dimensions,
    skillLevels: parseChoices(fields.skill_levels),
    durations: parseChoices(fields.durations),
    difficulties: parseChoices(fields.difficulties),
  }
}

export type TagOptions = NonNullable<ReturnType<typeof parseTagOptions>>

function parsePreferenceTag(value: unknown) {
  const fields = fieldsOf(value)
  const code = wordsOrNull(fields.code)
  if (!code) return []
  return [
    {
      code,
      label: wordsOrNull(fields.label) ?? '',
      dimension: wordsOrNull(fields.dimension) ?? '',
      level: oneOf(fields.level, SKILL_LEVELS, null),
      isPrimary: fields.is_primary === true,
      disabled: fields.disabled === true,
    },
  ]
}

export function parsePreferences(value: unknown) {
  if (!isFields(value) || !Array.isArray(value.tags)) return null
  return {
    /** The choices of every dimension, travel modes included. */
    tags: value.tags.flatMap(parsePreferenceTag),
    title: wordsOrNull(value.title),
    duration: wordsOrNull(value.duration),
    difficulty: wordsOrNull(value.difficulty),
    personalizationEnabled: value.personalization_enabled !== false,
    onboardingState: oneOf(value.onboarding_state, ['done', 'skipped'], 'pending' as const),
    /** The server asks for the onboarding to be opened. */
    onboardingPrompt: value.onboarding_prompt === true,
  }
}

export type TravelPreferences = NonNullable<ReturnType<typeof parsePreferences>>

/** @public */
export type PreferenceTag = TravelPreferences['tags'][number]

/** The value of the profile's preferences row. */
export const describePreferences = (preferences: TravelPreferences | null): string =>
  preferences?.tags.length ? `已选 ${preferences.tags.length} 个` : '还没选'
