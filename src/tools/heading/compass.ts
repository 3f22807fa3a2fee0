import { twoDigits } from '@/ui/texts/localTime'
import { headingDirection } from './heading'

// What the compass page says of a direction and a place.

export { headingDelta as capDelta, normalizeHeading as normalizeDeg } from './heading'

export const headingName = (deg: number): string => headingDirection(deg).name

const ALIGNED_DEG = 2

export const isAligned = (turnDeg: number): boolean => Math.round(Math.abs(turnDeg)) <= ALIGNED_DEG

/** `turnDeg` leads from the heading to the target, positive to the right. */
export function capAdvice(turnDeg: number): string {
  const size = Math.round(Math.abs(turnDeg))
  if (isAligned(turnDeg)) return '已对准'
  return turnDeg > 0 ? `偏左 ${size}°，向右` : `偏右 ${size}°，向左`
}

function dms(value: number, letters: string): string {
  const size = Math.abs(value)
  // Tenths of a second, so that nothing ever reads 60.
  const tenths = Math.round(size * 36_000)
  const seconds = (tenths % 600) / 10
  const minutes = Math.floor(tenths / 600) % 60
  const letter = value < 0 ? letters[1] : letters[0]
  return `${letter} ${Math.floor(tenths / 36_000)}°${twoDigits(minutes)}'${seconds.toFixed(1).padStart(4, '0')}"`
}

/** Degrees, minutes and seconds. */
export const formatDms = (lat: number, lng: number): { lat: string; lng: string } => ({
  lat: dms(lat, 'NS'),
  lng: dms(lng, 'EW'),
})

export const formatDecimal = (lat: number, lng: number): string => `${lat.toFixed(6)}, ${lng.toFixed(6)}`

interface Place {
  lat: number
  lng: number
  accuracyM: number | null
}

/** For somebody who has to find the car. */
export function positionText({ lat, lng, accuracyM }: Place): string {
  const { lat: north, lng: east } = formatDms(lat, lng)
  const accuracy = accuracyM === null ? '' : ` 精度约 ${Math.round(accuracyM)} 米`
  return `我的位置：${north} ${east}（${formatDecimal(lat, lng)}，WGS-84）${accuracy}`
}
