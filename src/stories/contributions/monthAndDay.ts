import { type TimeText, timeOf } from '@/ui/texts/localTime'

/** In the phone's time zone; empty for a time that can't be read. */
export function monthAndDay(text: TimeText): string {
  const time = timeOf(text)
  if (time === null) return ''
  const date = new Date(time)
  return `${date.getMonth() + 1}月${date.getDate()}日`
}
