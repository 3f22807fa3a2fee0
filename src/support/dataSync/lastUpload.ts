import { now } from '@/platform/clock'
import { clockText } from '@/ui/texts/localTime'

export function formatLastUpload(time: number | null): string {
  if (!time) return '尚未上传'
  const date = new Date(time)
  const clock = clockText(time)
  const isToday = date.toDateString() === new Date(now()).toDateString()
  return isToday ? `今天 ${clock}` : `${date.getMonth() + 1}/${date.getDate()} ${clock}`
}
