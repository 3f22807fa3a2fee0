import { Refusal } from '../wire/answers'
import { type DemoRoute, ROUTES, type RoutePlace } from './catalogue'

type Scope = 'full' | 'checkins' | 'none'

interface SentPoint {
  sequence_no: number
  device_time: number
  lat: number
  lng: number
}

export interface Checkin {
  client_checkin_id: string
  point_key: string
  checkin_at: string
  lat: number | null
  lng: number | null
  accuracy_m: number | null
  source: 'auto' | 'manual'
  media_client_ids: string[]
}

interface TaskResult {
  client_result_id: string
  point_key: string
  answer_text: string | null
  media_client_ids: string[]
  completed_at: string
}

/** What the server thinks of a check-in. */
export interface Verdict {
  status: 'valid' | 'invalid' | 'pending'
  verdict_note: string | null
}

interface Finish {
  ended_at: string
  early: boolean
  reason: string | null
  distance_m?: number
}

/** A drive along a route, with everything that the phone has sent of it. */
export interface Journey {
  id: string
  userId: string
  clientId: string
  routeId: string
  uploadScope: Scope
  startedAt: string
  pausedAt: string | null
  pausedMs: number
  /** By the phone's track and the point's number, so that nothing counts twice. */
  points: Map<string, SentPoint>
  checkins: Map<string, Checkin>
  /** What the operator has decided by hand, by the keys of the places. */
  decisions: Map<string, Verdict>
  tasks: Map<string, TaskResult>
  media: Map<string, { kind: string; pointKey: string | null; bytes: number }>
  finish: Finish | null
  /** No decision is missing any more, of whomever. */
  isRankFinal: boolean
}

export class Journeys {
  private readonly journeys: Journey[] = []

  list = () => this.journeys

  of = (userId: string): Journey[] => this.journeys.filter((journey) => journey.userId === userId)

  get(userId: string, id = ''): Journey {
    const journey = this.of(userId).find((one) => one.id === id)
    if (!journey) throw new Refusal(404, '旅程不存在。')
    return journey
  }

  /** The same journey sent again is the same journey. */
  start(userId: string, asked: Pick<Journey, 'clientId' | 'routeId' | 'uploadScope' | 'startedAt'>): Journey {
    const known = this.of(userId).find(({ clientId }) => clientId === asked.clientId)
    if (known) return known
    if (this.of(userId).some(({ finish }) => !finish)) throw new Refusal(409, '还有一段旅程没有结束。')
    const journey: Journey = {
      ...asked,
      id: `journey-${this.journeys.length + 1}`,
      userId,
      pausedAt: null,
      pausedMs: 0,
      points: new Map(),
      checkins: new Map(),
      decisions: new Map(),
      tasks: new Map(),
      media: new Map(),
      finish: null,
      isRankFinal: false,
    }
    this.journeys.push(journey)
    return journey
  }
}

/** How far a user has come on a route. Who gave up has not been all the way, and begins anew. */
export function progressOn(routeId: string, own: Journey[]): 'finished' | 'in_progress' | null {
  const trips = own.filter((journey) => journey.routeId === routeId)
  if (trips.some(({ finish }) => finish && !finish.early)) return 'finished'
  return trips.some(({ finish }) => !finish) ? 'in_progress' : null
}

export function routeOfJourney({ routeId }: Pick<Journey, 'routeId'>): DemoRoute {
  const route = ROUTES.find(({ id }) => id === routeId)
  if (!route) throw new Refusal(404, '路线不存在。')
  return route
}

export function placeOf(journey: Journey, key: string): RoutePlace {
  const place = routeOfJourney(journey).places.find((one) => one.key === key)
  if (!place) throw new Refusal(422, `point_key: no point ${key} on this route`)
  return place
}
