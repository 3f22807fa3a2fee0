import { fieldsOf, integerOrNull, recordsOf, wordsOrNull } from '@/server/readers'
import { parseLevelSummary } from './levelSummary'

/** Rungs and rules shown before their list is expanded. */
export const LEVEL_PAGE_PREVIEW = 5
/** Point events shown before their list is expanded. */
export const XP_EVENTS_PREVIEW = 5

export const EVERYONE = '所有人'

/** Lists keep the server's order. */
export function parseLevelDetail(value: unknown) {
  const summary = parseLevelSummary(value)
  if (!summary) return null
  const { steps, rules, events } = fieldsOf(value)
  return {
    ...summary,
    steps: recordsOf(steps)
      .map((step) => ({
        level: integerOrNull(step.level) ?? 0,
        name: wordsOrNull(step.name) ?? '',
        xp: integerOrNull(step.xp) ?? 0,
        /** What reaching the level brings. */
        reward: wordsOrNull(step.reward),
        reached: step.reached === true,
        iconUrl: wordsOrNull(step.icon_url),
        iconThumbUrl: wordsOrNull(step.icon_thumb_url),
      }))
      .filter((step) => step.level > 0),
    rules: recordsOf(rules).map((rule) => ({
      kind: wordsOrNull(rule.kind) ?? '',
      label: wordsOrNull(rule.label) ?? '',
      /** Several amounts are separated by commas. */
      points: wordsOrNull(rule.points) ?? '',
      note: wordsOrNull(rule.note) ?? '',
      audience: wordsOrNull(rule.audience) ?? EVERYONE,
    })),
    events: recordsOf(events)
      .map((event) => ({
        kind: wordsOrNull(event.kind) ?? '',
        kindLabel: wordsOrNull(event.kind_label) ?? '',
        points: integerOrNull(event.points) ?? 0,
        note: wordsOrNull(event.note),
        occurredAt: wordsOrNull(event.occurred_at) ?? '',
        refType: wordsOrNull(event.ref_type),
        refId: wordsOrNull(event.ref_id),
      }))
      .filter((event) => event.points > 0),
  }
}

export type LevelDetail = NonNullable<ReturnType<typeof parseLevelDetail>>

/** One rung of the ladder of all levels. */
export type LevelStep = LevelDetail['steps'][number]

/** One way of earning points. */
export type XpRule = LevelDetail['rules'][number]

/** Points that the user earned. */
export type XpEvent = LevelDetail['events'][number]

export const nextLevelStep = ({ nextLevel, steps }: LevelDetail): LevelStep | null =>
  steps.find((step) => step.level === nextLevel) ?? null

/** The part of the ladder around the user's own level, one rung below it first. */
export function stepWindow(steps: LevelStep[], level: number, size = LEVEL_PAGE_PREVIEW): LevelStep[] {
  const own = Math.max(
    0,
    steps.findIndex((step) => step.level === level),
  )
  const start = Math.max(0, Math.min(own - 1, steps.length - size))
  return steps.slice(start, start + size)
}
