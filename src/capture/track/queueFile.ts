import { now } from '@/platform/clock'
import { jsonFile } from '@/platform/jsonFile'
import { jsonWithPoints } from '../pointsJson'
import { type PersistedOfflineQueueState, readQueueRecord } from './queueRecord'

const NAME = 'ranvik-gps-offline-queue'
const file = jsonFile(`${NAME}.json`, readQueueRecord)

// The system may take half a minute to bring a file from its memory to the disk, and this one is replaced every two
// seconds. A phone whose battery gives up in the cold would find it empty. So two copies are written in turn, a minute
// apart: one of them has always had the time.
const copies = [1, 2].map((number) => jsonFile(`${NAME}-copy-${number}.json`, readQueueRecord))
const COPY_EVERY_MS = 60_000
let copiedAt = Number.NEGATIVE_INFINITY

/** No receiver is faster. */
const MS_PER_POINT = 10
const LONGEST_DRIVE_MS = 7 * 24 * 3600 * 1000

export async function loadPersistedOfflineQueueState(): Promise<PersistedOfflineQueueState | null> {
  const latest = await file.load()
  if (latest && !(await file.isOutdated())) return latest
  const record = latest ?? (await loadNewestCopy())
  if (!record) return null
  // The server may have points that came after this was written, on a full disk even for hours: their numbers are gone.
  const missedMs = Math.min(LONGEST_DRIVE_MS, Math.max(0, now() - record.updatedAt))
  return { ...record, nextSequenceNo: record.nextSequenceNo + Math.ceil(missedMs / MS_PER_POINT) }
}

async function loadNewestCopy(): Promise<PersistedOfflineQueueState | null> {
  const records = await Promise.all(copies.map((copy) => copy.load()))
  return records.reduce((newest, record) => ((record?.updatedAt ?? 0) > (newest?.updatedAt ?? 0) ? record : newest))
}

/** Takes the record's text at once; what changes later is in the next save. Rejects when it could not be written. */
export async function savePersistedOfflineQueueState({ queue, ...fields }: PersistedOfflineQueueState): Promise<void> {
  const text = jsonWithPoints(fields, 'queue', queue)
  await file.saveText(() => text)
  if (Math.abs(now() - copiedAt) < COPY_EVERY_MS) return
  copiedAt = now()
  copies.reverse()
  await copies[0]?.saveText(() => text).catch(() => {})
}

export async function deletePersistedOfflineQueueState(): Promise<void> {
  for (const copy of copies) await copy.remove()
  copiedAt = Number.NEGATIVE_INFINITY
  await file.remove()
}
