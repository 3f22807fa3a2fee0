// Times arrive as ISO texts and are shown in the phone's own time zone.

export type TimeText = string | null | undefined

/** In ms; null when it is missing or can't be read. */
export function timeOf(text: TimeText): number | null {
  const ms = text ? Date.parse(text) : Number.NaN
  return Number.isNaN(ms) ? null : ms
}

export const twoDigits = (value: number): string => String(value).padStart(2, '0')

/** Hours and minutes in local time, as "08:05". */
export function clockText(ms: number): string {
  const date = new Date(ms)
  return `${twoDigits(date.getHours())}:${twoDigits(date.getMinutes())}`
}

/** "1:05", and "1:02:05" from an hour on. */
export function durationText(wholeSeconds: number, withHours: boolean = wholeSeconds >= 3600): string {
  const minutes = Math.floor(wholeSeconds / 60)
  const rest = twoDigits(wholeSeconds % 60)
  return withHours ? `${Math.floor(minutes / 60)}:${twoDigits(minutes % 60)}:${rest}` : `${minutes}:${rest}`
}

/** Year, month and day in local time, the latter two with two digits. */
export function localDate(ms: number, separator: string): string {
  const date = new Date(ms)
  return [date.getFullYear(), twoDigits(date.getMonth() + 1), twoDigits(date.getDate())].join(separator)
}
