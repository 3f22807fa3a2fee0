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

export interface TagDimension {
  code: string
  label: string
  /** The most tags that may be chosen. */
  max: number
  inOnboarding: boolean
  tags: TagOption[]
}

export interface TagOptions {
  dimensions: TagDimension[]
  skillLevels: PreferenceChoice[]
  durations: PreferenceChoice[]
  difficulties: PreferenceChoice[]
}

const SKILL_LEVELS = ['novice', 'skilled', 'veteran'] as const

interface PreferenceTag {
  code: string
  label: string
  dimension: string
  level: (typeof SKILL_LEVELS)[number] | null
  isPrimary: boolean
  disabled: boolean
}

export interface TravelPreferences {
  /** The choices of every dimension, travel modes included. */
  tags: PreferenceTag[]
  title: string | null
  duration: string | null
  difficulty: string | null
  personalizationEnabled: boolean
  onboardingState: 'pending' | 'done' | 'skipped'
  /** The server asks for the onboarding to be opened. */
  onboardingPrompt: boolean
}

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

function parseDimension(value: unknown): TagDimension[] {
  const fields = fieldsOf(value)
  const code = wordsOrNull(fields.code)
  if (!code) return []
  const max = numberOrNull(fields.max) ?? 0
  return [
    {
      code,
      label: wordsOrNull(fields.label) ?? '',
      max: max > 0 ? Math.trunc(max) : 1,
      inOnboarding: fields.in_onboarding === true,
      tags: listOf(fields.tags).flatMap((tag) =>
        parseChoices([tag]).map((choice) => ({ ...choice, titles: parseTitles(fieldsOf(tag).titles) })),
      ),
    },
  ]
}

export function parseTagOptions(value: unknown): TagOptions | null {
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

function parsePreferenceTag(value: unknown): PreferenceTag[] {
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

export function parsePreferences(value: unknown): TravelPreferences | null {
  if (!isFields(value) || !Array.isArray(value.tags)) return null
  return {
    tags: value.tags.flatMap(parsePreferenceTag),
    title: wordsOrNull(value.title),
    duration: wordsOrNull(value.duration),
    difficulty: wordsOrNull(value.difficulty),
    personalizationEnabled: value.personalization_enabled !== false,
    onboardingState: oneOf(value.onboarding_state, ['done', 'skipped'], 'pending'),
    onboardingPrompt: value.onboarding_prompt === true,
  }
}

/** The value of the profile's preferences row. */
export const describePreferences = (preferences: TravelPreferences | null): string =>
  preferences?.tags.length ? `已选 ${preferences.tags.length} 个` : '还没选'
