import { now } from '@/platform/clock'

const twoDigits = (value: number) => String(value).padStart(2, '0')

export function formatLastUpload(time: number | null): string {
  if (!time) return '尚未上传'
  const date = new Date(time)
  const clock = `${twoDigits(date.getHours())}:${twoDigits(date.getMinutes())}`
  const isToday = date.toDateString() === new Date(now()).toDateString()
  return isToday ? `今天 ${clock}` : `${date.getMonth() + 1}/${date.getDate()} ${clock}`
}
