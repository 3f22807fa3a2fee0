/*
 * Words the time of the last upload: the clock alone for today, month and day before it for
 * another day.
 */
import { now } from '@/platform/clock'
import { clockText } from '@/ui/texts/localTime'

export function formatLastUpload(time: number | null): string {
  // Zero counts as no upload, just like null.
  if (!time) return '尚未上传'
  const isToday = new Date(time).toDateString() === new Date(now()).toDateString()
  return isToday ? `今天 ${clockText(time)}` : dayAndClock(time)
}

/** 3/7 08:05 */
export function dayAndClock(time: number): string {
  const date = new Date(time)
  return `${date.getMonth() + 1}/${date.getDate()} ${clockText(time)}`
}
