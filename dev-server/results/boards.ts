import { diceOf, pick } from './dice'
import { type Drive, manualPenalty, systemPenalty } from './drives'
import type { Race, RaceGroup } from './races'

export interface Crew {
  /** A user's id, for those who have an account. */
  id: string
  name: string
  bib: string
  /** The crew's place in the list, by which it belongs to its groups. */
  order: number
}

/** What a crew has on a board: a stage, or all of them. */
export interface Score {
  status: Drive['status']
  reason: string | null
  elapsedMs: number
  penaltyMs: number
  finalMs: number
  /** From the standard time. */
  deviationMs: number
}

export interface Row extends Score {
  crew: Crew
  rank: number | null
  toPreviousMs: number | null
  toLeaderMs: number | null
}

const SURNAMES = [...'赵钱孙李周吴郑王冯陈褚卫蒋沈韩杨朱秦许何吕张孔曹严华金魏陶姜']
const FIRST = [...'文志建晓海国永子雨天立思明佳少']
const LAST = [...'峰涛磊航宇静波洋凯琳杰辉宁川野']

export const strangers = (race: Race, from: number): Crew[] =>
  Array.from({ length: Math.max(0, race.crews - from) }, (_, index) => {
    const dice = diceOf(`${race.id} crew ${index}`)
    const name = pick(SURNAMES, dice) + (dice() < 0.8 ? pick(FIRST, dice) : '') + pick(LAST, dice)
    return { id: `crew-${index}`, name, bib: String(201 + index), order: from + index }
  })

export const isIn = (group: RaceGroup, crew: Crew, users: number) =>
  crew.order < users || crew.order % group.every === 0

const STANDARD_KPH = 56

export function scoreOf(drive: Drive, km: number): Score {
  const penaltyMs = systemPenalty(drive) + manualPenalty(drive)
  const finalMs = drive.elapsedMs + penaltyMs
  const deviationMs = finalMs - Math.round((km / STANDARD_KPH) * 3_600_000)
  return { status: drive.status, reason: drive.reason, elapsedMs: drive.elapsedMs, penaltyMs, finalMs, deviationMs }
}

/** A crew that misses one stage has no total. */
export function totalOf(scores: { stage: string; score: Score }[]): Score {
  const out = scores.find(({ score }) => score.status !== 'normal')
  const add = (key: 'elapsedMs' | 'penaltyMs' | 'finalMs' | 'deviationMs') =>
    scores.reduce((total, { score }) => total + score[key], 0)
  return {
    status: out ? 'dnf' : 'normal',
    reason: out ? `${out.stage} 没有成绩` : null,
    elapsedMs: add('elapsedMs'),
    penaltyMs: add('penaltyMs'),
    finalMs: add('finalMs'),
    deviationMs: add('deviationMs'),
  }
}

/** The fastest first, or who came closest to the standard time; those without a rank at the end. */
export function rankedRows(entries: { crew: Crew; score: Score }[], scoring: Race['scoring']): Row[] {
  const value = (score: Score) => (scoring === 'race' ? score.finalMs : Math.abs(score.deviationMs))
  const ranked = entries.filter(({ score }) => score.status === 'normal')
  ranked.sort((a, b) => value(a.score) - value(b.score))
  const leader = ranked[0]
  const rows = ranked.map(({ crew, score }, index): Row => {
    const previous = ranked[index - 1]
    return {
      ...score,
      crew,
      rank: index + 1,
      toPreviousMs: previous ? value(score) - value(previous.score) : null,
      toLeaderMs: leader && index > 0 ? value(score) - value(leader.score) : null,
    }
  })
  const others = entries.filter(({ score }) => score.status !== 'normal')
  return [
    ...rows,
    ...others.map(({ crew, score }) => ({ ...score, crew, rank: null, toPreviousMs: null, toLeaderMs: null })),
  ]
}
