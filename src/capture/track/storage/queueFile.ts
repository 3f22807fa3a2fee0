import { notBefore } from '@/platform/clock'
import { monotonicNow } from '@/platform/monotonicClock'
import { jsonFile } from '@/platform/storage/jsonFile'
import { jsonWithPoints } from '../../pointsJson'
import { mergePoints, numberAfterGap } from '../../trackPoint'
import { type PersistedOfflineQueueState, readQueueRecord } from './queueRecord'
import { addToLog, readLogs } from './trackLog'

const file = jsonFile('ranvik-gps-offline-queue.json', readQueueRecord)

/** Up to here the whole file is written each time. Beyond, the log has what is new, and the file follows now and then. */
const SHORT_QUEUE = 300
const WHOLE_EVERY_MS = 15 * 60_000
let whole: { trackId: string; at: number } | null = null

/** As it was written last, without what the log knows better. @public */
export const loadPersistedOfflineQueueState = (): Promise<PersistedOfflineQueueState | null> => file.load()

/** What earlier runs left of live tracks: that of the file, and those that only their logs have, the newest first. */
export async function loadStoredTracks() {
  const latest = await loadPersistedOfflineQueueState()
  const logs = (await readLogs()).sort((a, b) => b.record.updatedAt - a.record.updatedAt)
  const own = logs.find(({ record }) => record.trackId === latest?.trackId)
  const logged = logs.filter((log) => log !== own)
  const live = latest && own && isLater(own.record, latest) ? withLog(latest, own.record) : latest
  const times = [live, ...logged.map(({ record }) => record)].map((record) =>
    record?.isRecording ? record.updatedAt : 0,
  )
  const recordedUntil = Math.max(...times)
  /** A source was running when the app ended. */
  const wasRecording = recordedUntil > 0
  if (wasRecording) notBefore(recordedUntil)
  const isCertain = !own?.isDamaged && !(await file.isOutdated())
  return { wasRecording, live: live && !isCertain ? withNumbersSkipped(live) : live, logged }
}

/** Satellites may have set the time back between the two, but the numbers only grow. */
const isLater = (one: PersistedOfflineQueueState, other: PersistedOfflineQueueState): boolean =>
  (one.nextSequenceNo - other.nextSequenceNo || one.updatedAt - other.updatedAt) > 0

/** The log knows better how far the track has come; the file may have points from before the log. */
function withLog(latest: PersistedOfflineQueueState, log: PersistedOfflineQueueState): PersistedOfflineQueueState {
  const first = log.queue[0]?.sequence_no ?? log.nextSequenceNo
  const stored = latest.queue.filter((point) => point.sequence_no >= first)
  const { lastPayloadPreview, lastUploadResult, lastPoint } = latest
  const queue = mergePoints(log.queue, stored)
  return { ...log, queue, lastPayloadPreview, lastUploadResult, lastPoint: log.lastPoint ?? lastPoint }
}

export const withNumbersSkipped = (record: PersistedOfflineQueueState): PersistedOfflineQueueState => ({
  ...record,
  nextSequenceNo: numberAfterGap(record.nextSequenceNo),
})

/**
 * Saves what `build` gives of the live track, or null when that is no longer the live one. Rejects when it could not
 * be written. A track that is new to the file comes into the file first: a log without it counts as a drive that is over.
 */
export async function saveLiveQueue(build: () => PersistedOfflineQueueState | null): Promise<void> {
  const record = build()
  if (!record) return
  const log = () =>
    addToLog(record).then(
      () => true,
      () => false,
    )
  const isKnown = whole?.trackId === record.trackId
  const isLogged = isKnown && (await log())
  if (isLogged && whole && monotonicNow() - whole.at < WHOLE_EVERY_MS && record.queue.length > SHORT_QUEUE) return
  const current = build()
  if (!current) return
  try {
    await savePersistedOfflineQueueState(current)
    whole = { trackId: record.trackId, at: monotonicNow() }
  } finally {
    if (!isKnown) await log()
  }
}

/** Takes the text at once. Rejects when the file could not be written. @public */
export function savePersistedOfflineQueueState({ queue, ...fields }: PersistedOfflineQueueState): Promise<void> {
  const text = jsonWithPoints(fields, 'queue', queue)
  return file.saveText(() => text)
}

export const clearPersistedOfflineQueueState = (): Promise<void> => file.remove()
