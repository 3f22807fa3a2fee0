import { now } from '@/platform/clock'
import { growingWaits } from '@/platform/growingWaits'
import { jsonFile } from '@/platform/storage/jsonFile'
import { apiRequest } from '@/server/apiRequest'
import { type Fields, fieldsOf, listOf } from '@/server/readers'
import { isOthersSession, signedInUserId } from '@/session/signedInUser'
import { ingestionRuntime } from './track/ingestionRuntime'

// What explains a gap or a jump in a track, for the organiser to see beside it.

const MAX_EVENTS = 500
const MAX_AGE_MS = 3 * 24 * 60 * 60 * 1000
const EVENTS_PER_REQUEST = 100
/** Far apart in the end: the server never gets to know a track without a point. */
const LONGEST_WAIT_MS = 1_800_000

export type DeviceEventType =
  | 'gps_lost'
  | 'gps_stuck'
  | 'gps_restart'
  | 'gps_recovered'
  | 'source_switch'
  | 'app_background'
  | 'app_foreground'
  | 'cold_start_resume'
  | 'manual_restart'

/** `userId` is the driver; unknown in journals of early versions. */
const readEvents = (value: unknown) =>
  Array.isArray(value)
    ? listOf(value).flatMap((entry) => {
        const { id, trackId, type, at, detail, userId } = fieldsOf(entry)
        return typeof id === 'string' &&
          typeof trackId === 'string' &&
          typeof type === 'string' &&
          typeof at === 'number'
          ? [{ id, trackId, type, at, detail: fieldsOf(detail), ...(typeof userId === 'string' && { userId }) }]
          : []
      })
    : null

export type DeviceEvent = NonNullable<ReturnType<typeof readEvents>>[number]

const file = jsonFile('ranvik-device-events.json', readEvents, { hasLog: true })

/** For each track whose events were refused. */
const waits = growingWaits(LONGEST_WAIT_MS)

let journal: DeviceEvent[] = []
let recorded = 0
let loading: Promise<void> | null = null
let sending = false

/** Puts what earlier runs left in front of what this one has recorded, once. */
function loadJournal(): Promise<void> {
  loading ??= file.load().then((stored) => {
    journal = [...(stored ?? []), ...journal].slice(-MAX_EVENTS)
  })
  return loading
}

/** A failed write is made up for by the next one. */
const saveJournal = () => file.saveText(() => JSON.stringify(journal)).catch(() => {})

/** Returns at once and never fails. Without a track there is nothing to explain. */
export function recordDeviceEvent(trackId: string | null, type: DeviceEventType, detail: Fields = {}): void {
  if (!trackId) return
  const at = now()
  recorded += 1
  const userId = signedInUserId() ?? ingestionRuntime.ownerId
  const event = { id: `${at.toString(36)}-${recorded.toString(36)}`, trackId, type, at, detail }
  journal = [...journal, { ...event, ...(userId && { userId }) }].slice(-MAX_EVENTS)
  void loadJournal().then(saveJournal)
}

export function moveDeviceEvents(from: string, to: string): void {
  void loadJournal().then(() => {
    if (!journal.some(({ trackId }) => trackId === from)) return
    journal = journal.map((event) => (event.trackId === from ? { ...event, trackId: to } : event))
    return saveJournal()
  })
}

/** Sends what the signed-in driver has waiting, up to 100 events for each track. Never fails. */
export async function flushDeviceEvents(by: { accessToken: string; deviceId: string }): Promise<void> {
  if (sending) return
  sending = true
  try {
    await loadJournal()
    const oldest = now() - MAX_AGE_MS
    if (journal.some((event) => event.at < oldest)) {
      journal = journal.filter((event) => event.at >= oldest)
      await saveJournal()
    }
    for (const trackId of new Set(journal.filter(isOwn).map((event) => event.trackId))) await sendEvents(trackId, by)
  } catch {
    // No answer: the next pass tries again.
  } finally {
    sending = false
  }
}

const isOwn = ({ userId }: DeviceEvent) => !isOthersSession(userId ?? null)

/** A refused track keeps its events until their next turn. */
async function sendEvents(trackId: string, by: { accessToken: string; deviceId: string }): Promise<void> {
  const events = journal.filter((event) => event.trackId === trackId && isOwn(event)).slice(0, EVENTS_PER_REQUEST)
  if (events.length === 0 || !waits.isOver(trackId)) return
  const answer = await apiRequest(`/api/v1/mobile/tracks/${encodeURIComponent(trackId)}/device-events`, {
    method: 'POST',
    token: by.accessToken,
    answerMayBeEmpty: 'with 204',
    body: {
      device_id: by.deviceId,
      events: events.map((event) => ({
        client_event_id: event.id,
        event_type: event.type,
        occurred_at_ms: event.at,
        detail: event.detail,
      })),
    },
  })
  if (!answer.ok) return waits.failed(trackId)
  waits.succeeded(trackId)
  const sent = new Set(events.map((event) => event.id))
  journal = journal.filter((event) => !sent.has(event.id))
  await saveJournal()
}
