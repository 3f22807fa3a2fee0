// Times of events arrive as ISO texts and are shown in the phone's own time zone.

export type TimeText = string | null | undefined

/** In ms; null when it is missing or can't be read. */
export function timeOf(text: TimeText): number | null {
  const ms = text ? Date.parse(text) : Number.NaN
  return Number.isNaN(ms) ? null : ms
}

export const twoDigits = (value: number): string => String(value).padStart(2, '0')

/** Year, month and day in local time, the latter two with two digits. */
export function localDate(ms: number, separator: string): string {
  const date = new Date(ms)
  return [date.getFullYear(), twoDigits(date.getMonth() + 1), twoDigits(date.getDate())].join(separator)
}
