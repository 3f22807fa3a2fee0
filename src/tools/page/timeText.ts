import { twoDigits } from '@/ui/texts/localTime'

// Times as people enter them: hours, minutes and perhaps seconds, with colons of either width.

export type TimeKind = 'clock' | 'duration'

const TIME = /^(\d{1,2})[:：](\d{1,2})(?:[:：](\d{1,2}))?$/
const HIGHEST = { clock: 23, duration: 99 }

/** Hours, minutes and seconds; null for a text that is no time. */
export function splitTime(text: string): [number, number, number] | null {
  const found = TIME.exec(text.trim())
  if (!found) return null
  const [hours = 0, minutes = 0, seconds = 0] = found.slice(1).map((part) => Number(part ?? 0))
  return minutes > 59 || seconds > 59 ? null : [hours, minutes, seconds]
}

/** What goes past the end of a part is carried on; past the end of a day or of 100 hours it begins anew. */
export function joinTime(hours: number, minutes: number, seconds: number, kind: TimeKind): string {
  const span = (HIGHEST[kind] + 1) * 3600
  const total = (((hours * 3600 + minutes * 60 + seconds) % span) + span) % span
  const whole = Math.floor(total / 3600)
  return `${kind === 'clock' ? twoDigits(whole) : whole}:${twoDigits(Math.floor(total / 60) % 60)}:${twoDigits(total % 60)}`
}

/** One part of a time as it was typed: its digits, no more than the part can hold. */
export const typedPart = (text: string, part: number, kind: TimeKind): number =>
  Math.min(Number(text.replace(/\D/g, '')), part === 0 ? HIGHEST[kind] : 59)

/** The time with one part replaced. */
export function withPart(time: string, part: number, kind: TimeKind, change: (value: number) => number): string {
  const [hours, minutes, seconds] = (splitTime(time) ?? [0, 0, 0]).map((value, index) =>
    index === part ? change(value) : value,
  ) as [number, number, number]
  return joinTime(hours, minutes, seconds, kind)
}
