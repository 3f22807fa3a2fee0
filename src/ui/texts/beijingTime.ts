import { twoDigits } from './localTime'

// Events are run by the clock of Beijing, wherever the phone thinks that it is.

const OFFSET_MS = 8 * 3_600_000
const DAY_MS = 86_400_000

/** A date whose UTC fields are the calendar and the clock of Beijing. */
export const beijing = (ms: number): Date => new Date(ms + OFFSET_MS)

export const beijingDay = (ms: number): number => Math.floor((ms + OFFSET_MS) / DAY_MS)

export const beijingHour = (ms: number): number => beijing(ms).getUTCHours()

/** 8:05 is "08:05". */
export const beijingClock = (ms: number): string =>
  `${twoDigits(beijing(ms).getUTCHours())}:${twoDigits(beijing(ms).getUTCMinutes())}`

/** Whether the phone shows another time at that moment. Then each page says by whose clock it tells a start. */
export const isPhoneElsewhere = (ms: number): boolean => new Date(ms).getTimezoneOffset() * 60_000 !== -OFFSET_MS

/** Whether a text names a time of day. */
export const namesTime = (text: string | null): boolean => /\d[:：]\d\d/.test(text ?? '')

/** The weekday counts from Sunday, which is 0. */
export const beijingDate = (ms: number): { month: number; day: number; weekday: number } => {
  const date = beijing(ms)
  return { month: date.getUTCMonth() + 1, day: date.getUTCDate(), weekday: date.getUTCDay() }
}
