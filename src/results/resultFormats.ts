/*
 * Turns result values into the texts shown on screen. The duration formatters share one splitter
 * and differ in how they treat signs, zero and missing values, so the choice of formatter decides
 * what an absent number looks like. Nothing here throws on null or on a number that isn't finite;
 * a dash, a "0" or null comes back instead.
 */
import { localDate, twoDigits } from '@/ui/texts/localTime'
import type { GroupRank, ResultState, ResultValue } from './resultRecords'

// How every page writes results, so that a time reads the same everywhere.

type Maybe<T> = T | null

const NONE = '—'
const SECOND_MS = 1000
const MINUTE_MS = 60 * SECOND_MS
const HOUR_MS = 60 * MINUTE_MS

/**
 * Keys are matched exactly, in lower case. A status that isn't listed counts as ranked and shows
 * its time.
 */
const UNRANKED = new Map([
  ['dnf', 'DNF'],
  ['dq', 'DQ'],
  ['dns', 'DNS'],
])

const isUsable = (value: Maybe<number>): value is number => value !== null && Number.isFinite(value)

const threeDigits = (value: number): string => String(value).padStart(3, '0')

/** 1:02:03.004; the short form leaves out hours that are 0: 2:03.004. Without a sign. */
function duration(ms: number, form: 'long' | 'short'): string {
  // Rounded as a whole before it is split, so that a carry reaches the larger units: 59,999.5
  // becomes 60,000 and reads as one minute. Rounding the parts one by one could give 60 seconds.
  const value = Math.abs(Math.round(ms))
  const hours = Math.floor(value / HOUR_MS)
  const minutes = Math.floor((value % HOUR_MS) / MINUTE_MS)
  const seconds = Math.floor((value % MINUTE_MS) / SECOND_MS)
  const rest = `${twoDigits(seconds)}.${threeDigits(value % SECOND_MS)}`
  return form === 'short' && hours === 0 ? `${minutes}:${rest}` : `${hours}:${twoDigits(minutes)}:${rest}`
}

/** @public */
export const formatSignedDuration = (ms: number): string => `${ms < 0 ? '-' : '+'}${duration(ms, 'short')}`

/**
 * A negative time is no valid result and gives the dash, as a missing one does.
 */
export const formatResultTime = (ms: Maybe<number>): string => (isUsable(ms) && ms >= 0 ? duration(ms, 'long') : NONE)

/**
 * No penalty and an unknown one both read "0". A negative value keeps its minus: -3000 gives
 * "-0:03.000".
 */
export const formatPenalty = (ms: Maybe<number>): string => (isUsable(ms) && ms !== 0 ? formatSignedDuration(ms) : '0')

/** The gap to another result, with its sign. */
export const formatGap = (ms: Maybe<number>): string => (isUsable(ms) ? formatSignedDuration(ms) : NONE)

/**
 * Unlike a gap, a positive deviation carries no plus: 1234 gives "0:01.234".
 */
export const formatDeviation = (ms: Maybe<number>): string =>
  isUsable(ms) ? `${ms < 0 ? '-' : ''}${duration(ms, 'short')}` : NONE

/** In the phone's own time zone. */
export function formatDateTimeMs(value: Maybe<string | number>): string {
  // Null is turned into NaN on purpose, since new Date(null) would be the start of 1970 and not an
  // invalid date.
  const date = new Date(value === null || value === '' ? Number.NaN : value)
  const ms = date.getTime()
  if (Number.isNaN(ms)) return NONE
  const clock = [date.getHours(), date.getMinutes(), date.getSeconds()].map(twoDigits).join(':')
  return `${localDate(ms, '-')} ${clock}.${threeDigits(date.getMilliseconds())}`
}

export const isUnranked = (result: ResultValue): boolean => UNRANKED.has(result.resultStatus)

export const formatHeadline = (result: ResultValue): string =>
  UNRANKED.get(result.resultStatus) ?? formatResultTime(result.finalResultMs)

/**
 * Without a rank, the wording depends on the board: published means that the participant has no
 * place on it, otherwise places are still to come.
 */
export function formatGroupRank({ groupName, rank, boardPublished }: GroupRank): string {
  if (rank !== null) return `${groupName} 第 ${rank} 名`
  return `${groupName} ${boardPublished ? '无名次' : '名次待发布'}`
}

export function formatUpdatedAt(value: Maybe<string>): string | null {
  const time = formatDateTimeMs(value)
  return time === NONE ? null : `更新于 ${time}`
}

/**
 * Uses || and not ??, so that a code of blanks also falls back to the number: "  " with number 2
 * gives "SS2".
 */
export const formatStageCode = ({ stageCode, stageNo }: { stageCode?: Maybe<string>; stageNo: number }): string =>
  stageCode?.trim() || `SS${stageNo}`

/** The distance from a waypoint, to the decimetre. */
export const formatDistance = (metres: Maybe<number>): string => (isUsable(metres) ? `${metres.toFixed(1)} m` : NONE)

export function formatPublishState(state: ResultState, preliminary: boolean): string {
  if (state === 'published') return preliminary ? '初步成绩' : '最终成绩'
  return state === 'unpublished' ? '未公布' : '未参加'
}

/** Published stages come first. */
export const sortStagesForDisplay = <T extends { state: ResultState; stageNo: number }>(stages: T[]): T[] => {
  // 0 for published and 1 for the rest. Subtracting them settles the group first; a difference of
  // 0 falls through to the stage number. The array is copied before sorting, because sort works in
  // place and the caller's list must keep its order.
  const isWaiting = (stage: T) => Number(stage.state !== 'published')
  return [...stages].sort((a, b) => isWaiting(a) - isWaiting(b) || a.stageNo - b.stageNo)
}
