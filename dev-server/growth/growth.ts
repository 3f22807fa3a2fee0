/*
 * Holds users' travel preferences in memory and works out levels from the fixed points in
 * XP_HISTORY. Preferences change through one method, which checks the merged result before storing
 * it, so a refused change leaves the old ones in place. They go out as a record with labels looked
 * up in TAG_OPTIONS. Levels are worked out afresh at each call and never stored.
 */
import { Refusal } from '../wire/answers'
import { LEVELS, XP_HISTORY, XP_RULES } from './levels'
import { TAG_OPTIONS } from './tags'

export interface Preferences {
  modes: { code: string; is_primary: boolean }[]
  tags: string[]
  duration: string | null
  difficulty: string | null
  personalization: boolean
  onboarding: 'pending' | 'done' | 'skipped'
}

const NONE_YET: Preferences = {
  modes: [],
  tags: [],
  duration: null,
  difficulty: null,
  personalization: true,
  onboarding: 'pending',
}

const DAY_MS = 86_400_000

/**
 * Looks through the dimensions in order and takes the first match, so a code must be unique across
 * all of TAG_OPTIONS, not just within its dimension.
 */
const tagOf = (code: string) => {
  for (const dimension of TAG_OPTIONS.dimensions) {
    const tag = dimension.tags.find((one) => one.code === code)
    if (tag) return { tag, dimension }
  }
  throw new Refusal(422, `no such tag: ${code}`)
}

/** Levels and travel preferences. */
export class Growth {
  private preferences = new Map<string, Preferences>([
    [
      'user-linyuan',
      {
        modes: [
          { code: 'drive_offroad', is_primary: true },
          { code: 'hike', is_primary: false },
        ],
        tags: ['terrain_desert', 'terrain_plateau', 'purpose_challenge', 'with_club'],
        duration: 'weekend',
        difficulty: 'hard',
        personalization: true,
        onboarding: 'done',
      },
    ],
  ])

  /**
   * Whoever has saved nothing gets the shared NONE_YET, so callers must not alter what they are
   * given. Reading adds no entry to the map.
   */
  preferencesOf(userId: string): Preferences {
    return this.preferences.get(userId) ?? NONE_YET
  }

  change(userId: string, change: Partial<Preferences>): void {
    // A shallow merge: a list in the change replaces the old list whole, and a key that is present
    // but undefined would overwrite the stored value.
    const next = { ...this.preferencesOf(userId), ...change }
    for (const { code, label, max } of TAG_OPTIONS.dimensions) {
      const chosen = [...next.modes.map((mode) => mode.code), ...next.tags]
      // Modes and tags are counted together, by the dimension of each code; a code given twice
      // counts twice. An unknown code is refused here too, because tagOf throws.
      if (chosen.filter((one) => tagOf(one).dimension.code === code).length > max) {
        throw new Refusal(422, `「${label}」最多选 ${max} 个`)
      }
    }
    const primary = next.modes.filter((mode) => mode.is_primary).length
    // Having no modes is allowed. With at least one, exactly one must be primary, since titleOf
    // takes the title from it.
    if (next.modes.length > 0 && primary !== 1) throw new Refusal(422, `body.modes: ${primary} primary modes, not one`)
    this.preferences.set(userId, next)
  }

  titleOf(userId: string): string | null {
    const primary = this.preferencesOf(userId).modes.find((mode) => mode.is_primary)
    return primary ? (tagOf(primary.code).tag.titles.any ?? null) : null
  }

  preferencesRecord(userId: string) {
    const held = this.preferencesOf(userId)
    const named = (code: string, isPrimary: boolean) => {
      const { tag, dimension } = tagOf(code)
      return { code, label: tag.label, dimension: dimension.code, level: null, is_primary: isPrimary, disabled: false }
    }
    return {
      tags: [
        ...held.modes.map((mode) => named(mode.code, mode.is_primary)),
        ...held.tags.map((code) => named(code, false)),
      ],
      title: this.titleOf(userId),
      duration: held.duration,
      difficulty: held.difficulty,
      personalization_enabled: held.personalization,
      onboarding_state: held.onboarding,
      onboarding_prompt: held.onboarding === 'pending',
    }
  }

  levelSummary(userId: string) {
    const { xp, coBuilder } = XP_HISTORY[userId] ?? { xp: 0, coBuilder: false }
    // Counting the thresholds reached gives the level only because LEVELS ascends. With 3460
    // points five are reached, up to 2800, and the next is 5000: level 5, 1540 to go, progress 660
    // / 2200 = 0.3. A user without history has 0 points and is at level 1.
    const level = LEVELS.filter((step) => step.xp <= xp).length
    const current = LEVELS[level - 1]
    // Levels count from 1 and the array from 0, so this is the step after the current one. At the
    // top it is undefined: the next_ fields become null and progress is 1.
    const next = LEVELS[level]
    const from = current?.xp ?? 0
    return {
      level,
      name: current?.name,
      xp,
      next_level: next ? level + 1 : null,
      next_level_name: next?.name ?? null,
      next_level_xp: next?.xp ?? null,
      xp_to_next: next ? next.xp - xp : null,
      progress: next ? (xp - from) / (next.xp - from) : 1,
      // Without pictures the app draws its own badges.
      icon_url: null,
      icon_thumb_url: null,
      co_builder: coBuilder,
    }
  }

  levelDetail(userId: string, now = Date.now()) {
    const summary = this.levelSummary(userId)
    return {
      ...summary,
      steps: LEVELS.map((step, index) => ({
        level: index + 1,
        ...step,
        reached: index < summary.level,
        icon_url: null,
        icon_thumb_url: null,
      })),
      rules: XP_RULES,
      events: (XP_HISTORY[userId]?.events ?? []).map(({ kind, points, note, daysAgo }) => ({
        kind,
        kind_label: XP_RULES.find((rule) => rule.kind === kind)?.label,
        points,
        note,
        occurred_at: new Date(now - daysAgo * DAY_MS).toISOString(),
        ref_type: null,
        ref_id: null,
      })),
    }
  }
}
