import type { PhoneReport } from '../stage/phoneReport'
import { Refusal } from '../wire/answers'

export interface StoredPoint {
  sequence_no: number
  device_time: number
  lat: number
  lng: number
  provider: string
  source: string
  speed?: number
  bearing?: number
  accuracy?: number
}

interface DeviceEvent {
  client_event_id: string
  event_type: string
  occurred_at_ms: number
  detail: Record<string, unknown>
}

export interface Track {
  id: string
  userId: string
  eventId: string
  deviceId: string
  sourceMode: string
  title: string
  stageId: string | null
  roadbookVersionId: string | null
  continuesTrackId: string | null
  finished: boolean
  finishNote: { early: boolean; reason: string | null } | null
  /** Set by tests: the answers to its batches say so. */
  endedByOrganizer: boolean
  /** Another track of the same user continues it. */
  handedOver: boolean
  /** In the order of their numbers, each once. */
  points: StoredPoint[]
  /** How often each number came; more than once when an answer was lost. */
  received: Record<number, number>
  /** Numbers that came again with another time or place: a fault of the app. */
  conflicts: number[]
  deviceEvents: DeviceEvent[]
  /** What the phone said of itself before the start, oldest first. */
  prechecks: PhoneReport[]
}

type NewTrack = Pick<
  Track,
  'id' | 'userId' | 'eventId' | 'deviceId' | 'sourceMode' | 'stageId' | 'roadbookVersionId' | 'continuesTrackId'
> & { title: string | null }

export class Tracks {
  private byId = new Map<string, Track>()

  list(): Track[] {
    return [...this.byId.values()]
  }

  get(id: string): Track | undefined {
    return this.byId.get(id)
  }

  /** As after a restore from yesterday's copy. */
  forget(id: string): void {
    this.byId.delete(id)
  }

  /** Asking again for the same track gives the one that exists. */
  create(wanted: NewTrack): Track {
    const existing = this.byId.get(wanted.id)
    if (existing) {
      const names = { userId: 'user', eventId: 'event', stageId: 'stage' } as const
      const keys = ['userId', 'eventId', 'stageId'] as const
      const bound = keys.find((key) => existing[key] && wanted[key] && existing[key] !== wanted[key])
      if (bound) throw new Refusal(409, `track already bound to a different ${names[bound]}`)
      existing.stageId ??= wanted.stageId
      existing.roadbookVersionId ??= wanted.roadbookVersionId
      return existing
    }
    const continued = wanted.continuesTrackId && this.byId.get(wanted.continuesTrackId)
    if (continued && continued.userId === wanted.userId) continued.handedOver = true
    const track: Track = {
      ...wanted,
      title: wanted.title ?? `旅程 ${this.byId.size + 1}`,
      finished: false,
      finishNote: null,
      endedByOrganizer: false,
      handedOver: false,
      points: [],
      received: {},
      conflicts: [],
      deviceEvents: [],
      prechecks: [],
    }
    this.byId.set(track.id, track)
    return track
  }

  /** The driver's other phone takes the stage over. */
  continueElsewhere(track: Track, now: number): Track {
    const time = new Date(now).toISOString().replace(/[-:]|\.\d+/g, '')
    const id = `track-${time}-phone2`
    return this.create({ ...track, id, deviceId: 'dev-android-0000000000000002', continuesTrackId: track.id })
  }

  /** From the start of the stage on, also where the driver changed phones on the way. */
  pointsOfRun({ points, continuesTrackId, userId }: Track): StoredPoint[] {
    const before = continuesTrackId ? this.byId.get(continuesTrackId) : undefined
    if (before?.userId !== userId) return points
    // The old phone hears of it some seconds late.
    const from = points[0]?.device_time ?? Number.POSITIVE_INFINITY
    return [...this.pointsOfRun(before).filter((point) => point.device_time < from), ...points]
  }

  /** For a user other than the owner a track doesn't exist. */
  ownedBy(userId: string, id: string): Track {
    const track = this.byId.get(id)
    if (track?.userId !== userId) throw new Refusal(404, 'track not found')
    return track
  }

  /** Keeps the points whose numbers are new; the others count as delivered. */
  store(track: Track, points: StoredPoint[]): { stored: number; known: number } {
    const held = new Map(track.points.map((point) => [point.sequence_no, point]))
    let stored = 0
    for (const point of points) {
      track.received[point.sequence_no] = (track.received[point.sequence_no] ?? 0) + 1
      const earlier = held.get(point.sequence_no)
      if (!earlier) {
        held.set(point.sequence_no, point)
        stored += 1
      } else if (earlier.device_time !== point.device_time || earlier.lat !== point.lat || earlier.lng !== point.lng) {
        track.conflicts.push(point.sequence_no)
      }
    }
    track.points = [...held.values()].sort((a, b) => a.sequence_no - b.sequence_no)
    return { stored, known: points.length - stored }
  }
}
