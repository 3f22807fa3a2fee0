import { numberAfterGap } from '@/capture/trackPoint'
import { movedSince, notBefore, now, type TimeMark, timeMark } from '@/platform/clock'
import { appendText, deleteFile, listFiles, readText } from '@/platform/storage/files'
import { folderOfId } from '@/platform/storage/folderOfId'
import { fieldsOf, listOf, numberOrNull } from '@/server/readers'
import { type LocalJourney, moveClock, type TrackPoint } from './localJourney'

// What changes with every fix: the points of a journey, its odometer and its numbering. Only what is new is written, to
// the end of a log, so that a day of points costs no more to save than its last ten seconds.

const POINTS_PER_FILE = 1000

/** First and last number of neighbouring points. */
type Range = [number, number]

interface Progress extends Pick<LocalJourney, 'nextSequenceNo' | 'walkedM' | 'lastFix' | 'reached'> {
  /** When it was written. */
  at: number
  /** By which time. The first versions didn't say. */
  time?: TimeMark
  /** Tells which of two records is the later one. */
  saves: number
  points: Range[]
  refusedPoints: Range[]
}

/** A journey without its points; their numbers say where they are in the log. */
export type PackedJourney = Omit<LocalJourney, 'points' | 'refusedPoints'> & Progress

interface Log {
  saves: number
  file: number
  inFile: number
  /** The number of the last point in each file that is still there. */
  files: Map<number, number>
  lastSequenceNo: number
  /** What was written last. */
  saved: LocalJourney | null
}

const logs = new Map<string, Log>()

const folderOf = (journeyId: string) => `explore-trips/track-${folderOfId(journeyId)}`

function logOf({ clientJourneyId }: Pick<LocalJourney, 'clientJourneyId'>): Log {
  const known = logs.get(clientJourneyId)
  if (known) return known
  const log: Log = { saves: 0, file: 1, inFile: 0, files: new Map(), lastSequenceNo: 0, saved: null }
  logs.set(clientJourneyId, log)
  return log
}

function rangesOf(points: readonly TrackPoint[]): Range[] {
  const [first, last] = [points[0], points.at(-1)]
  if (!first || !last) return []
  if (last.sequenceNo - first.sequenceNo === points.length - 1) return [[first.sequenceNo, last.sequenceNo]]
  const ranges: Range[] = []
  for (const { sequenceNo } of points) {
    const range = ranges.at(-1)
    if (range && range[1] === sequenceNo - 1) range[1] = sequenceNo
    else ranges.push([sequenceNo, sequenceNo])
  }
  return ranges
}

function progressOf(journey: LocalJourney, saves: number): Progress {
  const { nextSequenceNo, walkedM, lastFix, reached } = journey
  const [points, refusedPoints] = [rangesOf(journey.points), rangesOf(journey.refusedPoints)]
  return {
    at: now(),
    time: timeMark(),
    saves,
    nextSequenceNo,
    walkedM,
    lastFix,
    reached,
    points,
    refusedPoints,
  }
}

/** The journey as its file keeps it. */
export const packJourney = (journey: LocalJourney): PackedJourney => ({
  ...journey,
  ...progressOf(journey, logOf(journey).saves),
})

function newPoints(points: readonly TrackPoint[], after: number): TrackPoint[] {
  let start = points.length
  while (start > 0 && (points[start - 1]?.sequenceNo ?? 0) > after) start -= 1
  return points.slice(start)
}

type Row = [number, number, number, number, number | null, number | null, 0 | 1]

const rowOf = (point: TrackPoint): Row => [
  point.sequenceNo,
  point.deviceTime,
  point.lat,
  point.lng,
  point.accuracyM,
  point.speedMps,
  point.isMock ? 1 : 0,
]

/** Adds what the log doesn't have yet. Rejects when it could not be written; the next time has it all again. */
export async function logJourney(journey: LocalJourney): Promise<void> {
  const log = logOf(journey)
  const { saved } = log
  const { points, refusedPoints, nextSequenceNo, lastFix } = journey
  const isSame = saved?.nextSequenceNo === nextSequenceNo && saved.points === points
  if (isSame && saved.refusedPoints === refusedPoints && saved.lastFix === lastFix) return
  // Points may be refused before they were ever saved.
  const added = [...newPoints(refusedPoints, log.lastSequenceNo), ...newPoints(points, log.lastSequenceNo)]
  if (log.inFile >= POINTS_PER_FILE) {
    log.file += 1
    log.inFile = 0
  }
  const line = { ...progressOf(journey, log.saves + 1), added: added.map(rowOf) }
  // A line that a full disk cut off must not spoil the next one.
  await appendText(`${folderOf(journey.clientJourneyId)}/${log.file}`, `\n${JSON.stringify(line)}\n`)
  log.saves += 1
  log.inFile += Math.max(1, added.length)
  log.lastSequenceNo = added.at(-1)?.sequenceNo ?? log.lastSequenceNo
  log.files.set(log.file, log.lastSequenceNo)
  log.saved = journey
  deleteSentFiles(journey, log)
}

function deleteSentFiles({ clientJourneyId, points, refusedPoints, nextSequenceNo }: LocalJourney, log: Log): void {
  const oldest = Math.min(
    points[0]?.sequenceNo ?? nextSequenceNo,
    refusedPoints[0]?.sequenceNo ?? Number.POSITIVE_INFINITY,
  )
  for (const [file, last] of log.files) {
    if (file === log.file || last >= oldest) continue
    log.files.delete(file)
    void deleteFile(`${folderOf(clientJourneyId)}/${file}`).catch(() => {})
  }
}

export async function deletePointLog(journeyId: string): Promise<void> {
  logs.delete(journeyId)
  await deleteFile(folderOf(journeyId)).catch(() => {})
}

/** The journey with its points, as far as either the file or the log knows. */
export async function unpackJourney({ at, time = timeMark(), saves, ...packed }: PackedJourney): Promise<LocalJourney> {
  const log = logOf(packed)
  const found = new Map<number, TrackPoint>()
  let latest: Progress = { ...packed, at, time, saves }
  let highest = 0
  const folder = folderOf(packed.clientJourneyId)
  const files = (await listFiles(folder).catch(() => [])).map(Number).sort((a, b) => a - b)
  for (const file of files) {
    const text = await readText(`${folder}/${file}`).catch(() => null)
    for (const line of text?.split('\n') ?? []) {
      const read = readLine(line)
      for (const point of read?.added ?? []) {
        found.set(point.sequenceNo, point)
        highest = Math.max(highest, point.sequenceNo)
      }
      if (read && read.progress.saves > latest.saves) latest = read.progress
    }
    log.files.set(file, highest)
  }
  // A kill or a dead battery may have taken what was written after satellites had moved the time.
  const missed = movedSince(time)
  const mark = latest.time ?? time
  const { ms, since } = movedSince(mark)
  if (packed.status !== 'finished') notBefore(latest.at > since ? latest.at + ms : latest.at, mark.rightUntil)
  const inOrder = [...found.values()].sort((a, b) => a.sequenceNo - b.sequenceNo)
  const pick = (ranges: readonly Range[]) =>
    inOrder.filter(({ sequenceNo }) => ranges.some(([first, last]) => first <= sequenceNo && sequenceNo <= last))
  highest = Math.max(highest, latest.nextSequenceNo - 1)
  // A file of its own for this run of the app: nothing is added to what may be damaged.
  const next = { saves: latest.saves, file: (files.at(-1) ?? 0) + 1, inFile: 0, lastSequenceNo: highest, saved: null }
  Object.assign(log, next)
  const journey: LocalJourney = {
    ...packed,
    walkedM: latest.walkedM,
    lastFix: latest.lastFix,
    // Version 1.18.0 didn't write it.
    reached: latest.reached ?? null,
    nextSequenceNo: numberAfterGap(highest + 1),
    points: pick(latest.points),
    refusedPoints: pick(latest.refusedPoints),
  }
  return moveClock(journey, missed.ms, missed.since)
}

function readLine(line: string): { progress: Progress; added: TrackPoint[] } | null {
  if (!line) return null
  try {
    const { added, ...progress } = fieldsOf(JSON.parse(line))
    if (numberOrNull(progress.saves) === null) return null
    // Only `logJourney` writes these lines.
    return { progress: progress as unknown as Progress, added: (listOf(added) as Row[]).map(pointOf) }
  } catch {
    return null
  }
}

const pointOf = ([sequenceNo, deviceTime, lat, lng, accuracyM, speedMps, isMock]: Row): TrackPoint => ({
  sequenceNo,
  deviceTime,
  lat,
  lng,
  accuracyM,
  speedMps,
  isMock: isMock === 1,
})
