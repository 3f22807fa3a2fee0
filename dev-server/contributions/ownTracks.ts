/*
 * Gives the finished journeys of a user, from which a route can be contributed. Real drives from
 * the state come first, then two made-up ones that everybody has. The list and the lookup of a
 * line both build on the same function, so an id taken from the list can be found again.
 */
import type { Account } from '../accounts/accounts'
import { DAY_MS } from '../events/catalogue'
import { metresOf, type Point } from '../events/route'
import { STAGE_ROUTE } from '../events/stageRoute'
import { ROUTES } from '../explore/catalogue'
import type { DevState } from '../state'
import { Refusal } from '../wire/answers'

interface OwnTrack {
  id: string
  title: string
  event: string | null
  stage: string | null
  /**
   * In milliseconds; for a real drive it is the device time of the first point.
   */
  startedAt: number
  line: Point[]
}

/** What everybody has driven before the demo began. */
const earlier = (now: number): OwnTrack[] => [
  {
    id: 'track-earlier-1',
    title: '魔鬼城环线试车',
    event: '秋季试车日',
    stage: null,
    startedAt: now - 12 * DAY_MS,
    line: STAGE_ROUTE,
  },
  {
    id: 'track-earlier-2',
    title: '党河边的早晨',
    event: null,
    stage: null,
    startedAt: now - 31 * DAY_MS,
    line: ROUTES[2]?.line ?? [],
  },
]

function ownTracks({ tracks, events }: DevState, user: Account): OwnTrack[] {
  // Drives without a point are left out, since they have neither a start time nor a line. The
  // filter also makes a new array, so the reverse below doesn't turn round the stored tracks.
  const driven = tracks.list().filter(({ userId, finished, points }) => userId === user.id && finished && points[0])
  return [
    ...driven.reverse().map((track) => ({
      id: track.id,
      title: track.title,
      event: events.get(track.eventId)?.name ?? null,
      stage: null,
      startedAt: track.points[0]?.device_time ?? 0,
      line: track.points.map(({ lat, lng }): Point => [lat, lng]),
    })),
    ...earlier(Date.now()),
  ]
}

export function lineOfTrack(state: DevState, user: Account, id: string): Point[] {
  const track = ownTracks(state, user).find((one) => one.id === id)
  // Somebody else's track ends here too, because only the user's own are searched.
  if (!track) throw new Refusal(404, '这段旅程不存在。')
  return track.line
}

/** Those that a route can be made of. */
export const finishedJourneys = (state: DevState, user: Account) =>
  ownTracks(state, user).map(({ id, title, event, stage, startedAt, line }) => ({
    id,
    title,
    event_name: event,
    stage_name: stage,
    started_at: new Date(startedAt).toISOString(),
    distance_m: metresOf(line),
  }))
