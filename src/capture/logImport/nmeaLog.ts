import type { NormalizedPoint } from '../trackPoint'

// Turns a log of NMEA 0183 sentences into track points. GGA sentences hold the positions, RMC sentences the date,
// speed and course that belong to them.

const MPS_PER_KNOT = 0.514444
const DAY_MS = 24 * 3600 * 1000

const round = (value: number, decimals: number) => Number(value.toFixed(decimals))

/** An empty field counts as 0. */
const numberIn = (field: string | undefined): number => (field ? Number(field) : 0)

/** Null also for a coordinate off the globe, from a damaged line: for one such point the server refuses a whole batch. */
function readCoordinate(value: string | undefined, hemisphere: string | undefined, limit: 90 | 180) {
  if (!value || !hemisphere) return null
  const degreeDigits = limit === 90 ? 2 : 3
  const degrees = Number(value.slice(0, degreeDigits)) + Number(value.slice(degreeDigits)) / 60
  if (!(Math.abs(degrees) <= limit)) return null
  return round(hemisphere === 'S' || hemisphere === 'W' ? -degrees : degrees, 6)
}

/** DDMMYY and hhmmss with an optional fraction, as ms since the epoch. */
function readTime(date: string, time: string): number | null {
  if (date.length !== 6 || time.length < 6) return null
  const [day, month, year] = [0, 2, 4].map((start) => Number(date.slice(start, start + 2))) as [number, number, number]
  const [hours, minutes] = [0, 2].map((start) => Number(time.slice(start, start + 2))) as [number, number]
  const seconds = Number(time.slice(4))
  const whole = Math.trunc(seconds)
  const fullYear = year + (year >= 80 ? 1900 : 2000)
  const ms = Date.UTC(fullYear, month - 1, day, hours, minutes, whole, Math.round((seconds - whole) * 1000))
  return Number.isFinite(ms) ? ms : null
}

function readMovement(fields: string[]) {
  const [, time, status, , , , , speed, bearing, date] = fields
  if (!time || status !== 'A' || !date) return null
  return {
    /** Null when date or time can't be read. */
    at: readTime(date, time),
    date,
    speed: round(numberIn(speed) * MPS_PER_KNOT, 3),
    bearing: numberIn(bearing),
  }
}

type Movement = NonNullable<ReturnType<typeof readMovement>>

/**
 * A position has a time of day but no date. Around midnight its own day may not have been named yet, so it is the day
 * that brings it closest to the latest date and time.
 */
function readPositionTime(time: string, { date, at: datedAt }: Movement): number | null {
  const at = readTime(date, time)
  return at === null || datedAt === null ? at : at + DAY_MS * Math.round((datedAt - at) / DAY_MS)
}

function readPosition(fields: string[], movement: Movement | undefined): Omit<NormalizedPoint, 'sequence_no'> | null {
  const [, time, latitude, northSouth, longitude, eastWest, quality, , dilution] = fields
  const lat = readCoordinate(latitude, northSouth, 90)
  const lng = readCoordinate(longitude, eastWest, 180)
  if (!time || lat === null || lng === null || !(numberIn(quality) > 0) || !movement) return null
  const deviceTime = readPositionTime(time, movement)
  if (deviceTime === null) return null
  const accuracy = numberIn(dilution)
  return {
    device_time: deviceTime,
    lat,
    lng,
    provider: 'gps',
    source: 'gps_connector_log',
    ...(Number.isFinite(movement.speed) && { speed: movement.speed }),
    ...(Number.isFinite(movement.bearing) && { bearing: movement.bearing }),
    ...(accuracy > 0 && { accuracy }),
  }
}

function summarize(points: NormalizedPoint[], skippedLineCount: number, recognizedSentenceCount: number) {
  const startTime = points[0]?.device_time ?? null
  const endTime = points.at(-1)?.device_time ?? null
  const averageIntervalMs =
    startTime !== null && endTime !== null && points.length > 1
      ? round((endTime - startTime) / (points.length - 1), 2)
      : null
  return {
    pointCount: points.length,
    skippedLineCount,
    /** RMC and GGA sentences, valid or not. */
    recognizedSentenceCount,
    startTime,
    endTime,
    averageIntervalMs,
    approxHz: averageIntervalMs ? round(1000 / averageIntervalMs, 2) : null,
  }
}

export type LogSummary = ReturnType<typeof summarize>

/** Never fails: what can't be read is skipped and counted. */
export function parseNmeaLog(text: string): { points: NormalizedPoint[]; summary: LogSummary } {
  const points: NormalizedPoint[] = []
  const movements = new Map<string, Movement>()
  let latest: Movement | undefined
  const movementAt = (time: string) => {
    const sameTime = movements.get(time)
    // In a log of more than a day it may be yesterday's.
    const isRecent = sameTime && Math.abs((latest?.at ?? 0) - (sameTime.at ?? 0)) < DAY_MS / 2
    return isRecent ? sameTime : latest
  }
  let skipped = 0
  let recognized = 0

  for (const line of text.split(/\r?\n/)) {
    const fields = (line.trim().split('*')[0] ?? '').split(',')
    const time = fields[1] ?? ''
    const [, sentence] = /^\$G[PN](RMC|GGA)$/.exec(fields[0] ?? '') ?? []
    const movement = sentence === 'RMC' ? readMovement(fields) : null
    const position = sentence === 'GGA' ? readPosition(fields, movementAt(time)) : null
    if (movement) {
      movements.set(time, movement)
      latest = movement
    }
    if (position) points.push({ sequence_no: points.length + 1, ...position })
    if (sentence) recognized += 1
    if (!movement && !position) skipped += 1
  }
  return { points, summary: summarize(points, skipped, recognized) }
}
