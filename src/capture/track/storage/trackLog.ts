import { appendText, deleteFile, listFiles, readText } from '@/platform/storage/files'
import { folderOfId } from '@/platform/storage/folderOfId'
import { type Fields, fieldsOf, isFields, listOf, numberOrNull } from '@/server/readers'
import { asciiJson } from '../../pointsJson'
import { isPoint, type NormalizedPoint } from '../../trackPoint'
import type { ClosedLog } from '../ingestionRuntime'
import { type PersistedOfflineQueueState, readQueueRecord } from './queueRecord'

// Beside the queue file each track has a log, to which only what is new is added. So eight hours without network don't
// write the whole day anew every two seconds, and a power cut takes the last half minute alone: what was added
// before has reached the disk. The log outlives its track by three minutes, until the next file has settled.

const FOLDER = 'ranvik-gps-log'
const POINTS_PER_FILE = 1000
const KEPT_MS = 180_000

/** What the log says beside the points: the queue file's fields without what grows or can be told from the points. */
type TrackFields = Omit<PersistedOfflineQueueState, 'queue' | 'lastPayloadPreview' | 'lastPoint' | 'lastUploadResult'>

interface LogPart {
  number: number
  lastSequenceNo: number
}

/** How far the log of the live track has come in this run. */
let open: { trackId: string; parts: LogPart[]; inPart: number; fields: string } | null = null
/** The last parts of the logs that earlier runs left. */
const found = new Map<string, LogPart>()

const folderOf = (trackId: string) => `${FOLDER}/${folderOfId(trackId)}`

function newPoints(queue: readonly NormalizedPoint[], after: number): NormalizedPoint[] {
  let start = queue.length
  while (start > 0 && (queue[start - 1]?.sequence_no ?? 0) > after) start -= 1
  return queue.slice(start)
}

/** Adds what the log doesn't have yet, as it is now. Rejects when it could not be written. */
export async function addToLog({ queue, ...record }: PersistedOfflineQueueState): Promise<void> {
  const { lastPayloadPreview, lastPoint, lastUploadResult, ...kept } = record
  const { updatedAt, pointsQueued, pointsReceived, nextSequenceNo, ...steady } = kept
  const queuedFrom = queue[0]?.sequence_no ?? nextSequenceNo
  if (open?.trackId !== record.trackId) {
    const { number, lastSequenceNo } = found.get(record.trackId) ?? { number: 0, lastSequenceNo: 0 }
    open = { trackId: record.trackId, parts: [{ number: number + 1, lastSequenceNo }], inPart: 0, fields: '' }
  }
  const log = open
  let part = log.parts.at(-1) as LogPart
  const points = newPoints(queue, part.lastSequenceNo)
  if (log.inPart >= POINTS_PER_FILE) {
    part = { ...part, number: part.number + 1 }
    log.parts.push(part)
    Object.assign(log, { inPart: 0, fields: '' })
  }
  const fields = asciiJson({ ...steady, queuedFrom })
  if (points.length === 0 && fields === log.fields) return
  const line = {
    at: updatedAt,
    points,
    ...(fields !== log.fields && { track: { ...kept, queuedFrom } satisfies TrackFields & { queuedFrom: number } }),
  }
  // A line that a full disk cut off must not spoil the next one.
  await appendText(`${folderOf(log.trackId)}/${part.number}`, `\n${asciiJson(line)}\n`)
  part.lastSequenceNo = points.at(-1)?.sequence_no ?? part.lastSequenceNo
  log.inPart += points.length
  log.fields = fields
  while (log.parts.length > 1 && (log.parts[0]?.lastSequenceNo ?? 0) < queuedFrom) {
    deleteLater(`${folderOf(log.trackId)}/${log.parts.shift()?.number}`)
  }
}

function deleteLater(path: string): void {
  setTimeout(() => void deleteFile(path).catch(() => {}), KEPT_MS)
}

/** At once for a track that the server has whole. */
export const deleteLog = (trackId: string): Promise<void> => deleteFile(folderOf(trackId)).catch(() => {})

/**
 * For a track that another file has by now: from here on the log counts only if that one turns out damaged. That of a
 * renamed track never counts again: what it has would be a second drive.
 */
export async function closeLog({ trackId, isRenamed }: ClosedLog): Promise<void> {
  const number = open?.trackId === trackId ? open.parts.at(-1)?.number : found.get(trackId)?.number
  if (number === undefined) return
  deleteLater(folderOf(trackId))
  const line = asciiJson({ handedOver: true, isRenamed })
  await appendText(`${folderOf(trackId)}/${number}`, `\n${line}\n`).catch(() => {})
}

/** The logs that earlier runs left; those that can't be read are left out. */
export async function readLogs() {
  const names = await listFiles(FOLDER).catch(() => [])
  const logs = await Promise.all(names.map((name) => readLog(`${FOLDER}/${name}`).catch(() => null)))
  return logs.filter((log) => log !== null)
}

async function readLog(folder: string) {
  const numbers = (await listFiles(folder)).map(Number).sort((a, b) => a - b)
  const texts = await Promise.all(numbers.map((number) => readText(`${folder}/${number}`)))
  const points = new Map<number, NormalizedPoint>()
  let fields: Fields | null = null
  let updatedAt = 0
  /** Something in it could not be read. */
  let isDamaged = false
  /** The file that comes next, see `persistence.ts`, had the track when the log was last written. */
  let isClosed = false
  /** It went on under another id, whose log has its points. */
  let isRenamed = false
  for (const text of texts.join('\n').split('\n')) {
    if (!text) continue
    try {
      const line = fieldsOf(JSON.parse(text))
      if (isFields(line.track)) fields = line.track
      for (const point of listOf(line.points).filter(isPoint)) points.set(point.sequence_no, point)
      updatedAt = numberOrNull(line.at) ?? updatedAt
      // After a kill in the middle of a change the track may have gone on all the same.
      isClosed = line.handedOver === true
      isRenamed = isClosed && (isRenamed || line.isRenamed === true)
    } catch {
      isDamaged = true
    }
  }
  const inOrder = [...points.values()].sort((a, b) => a.sequence_no - b.sequence_no)
  const record = fields && recordOf(fields, inOrder, updatedAt)
  if (!record) return null
  const lastSequenceNo = isDamaged ? 0 : (inOrder.at(-1)?.sequence_no ?? 0)
  found.set(record.trackId, { number: numbers.at(-1) ?? 0, lastSequenceNo })
  return { record, isDamaged, isClosed, isRenamed }
}

export type LoggedTrack = NonNullable<Awaited<ReturnType<typeof readLog>>>

function recordOf(fields: Fields, points: NormalizedPoint[], updatedAt: number): PersistedOfflineQueueState | null {
  const known = numberOrNull(fields.nextSequenceNo) ?? 1
  const later = points.filter((point) => point.sequence_no >= known).length
  return readQueueRecord({
    ...fields,
    queue: points.filter((point) => point.sequence_no >= (numberOrNull(fields.queuedFrom) ?? 0)),
    nextSequenceNo: Math.max(known, (points.at(-1)?.sequence_no ?? 0) + 1),
    pointsReceived: (numberOrNull(fields.pointsReceived) ?? 0) + later,
    lastPoint: points.at(-1) ?? null,
    updatedAt,
  })
}
