/*
 * Lists a user's tracks in one of two shapes. A request without include_active gets the finished
 * journeys from elsewhere; one that has it gets the tracks of the state, shaped by listed, with
 * the invented past drives after them.
 */
import { finishedJourneys } from '../contributions/ownTracks'
import { DAY_MS, HOUR_MS } from '../events/catalogue'
import { stagesOf } from '../events/stages'
import type { DevState } from '../state'
import { signedIn } from '../wire/routes'
import { oneOf } from '../wire/rules'
import type { Track } from './tracks'

/** Drives of earlier months, so that an account of some years has a past. */
const pastTracks = (now: number) => [
  {
    track_key: 'track-20260512T013000-tengger',
    title: '腾格里沙漠湖泊穿越',
    event_id: 'event-tengger',
    event_name: '腾格里沙漠湖泊穿越',
    stage_id: 'stage-tengger-1',
    stage_name: '月亮湖到天鹅湖',
    started_at: new Date(now - 24 * DAY_MS + 2 * HOUR_MS).toISOString(),
    status: 'completed',
    point_count: 8412,
  },
]

/**
 * Names are looked up at the time of the request. An event or stage that is not found leaves its
 * name null but keeps its id, and a track without points has no start.
 */
function listed(state: DevState, track: Track) {
  const event = state.events.get(track.eventId)
  const stage = event && stagesOf(event).find(({ id }) => id === track.stageId)
  const first = track.points[0]
  return {
    track_key: track.id,
    title: track.title,
    event_id: track.eventId,
    event_name: event?.name ?? null,
    stage_id: track.stageId,
    stage_name: stage?.name ?? null,
    started_at: first ? new Date(first.device_time).toISOString() : null,
    status: track.finished ? 'completed' : 'active',
    point_count: track.points.length,
  }
}

export const trackListRoutes = [
  signedIn('GET /api/v1/mobile/my-tracks', { query: ['include_active'] }, ({ state, user, query }) => {
    // Leaving the parameter out is not the same as sending false: false still gives the newer
    // list, without the tracks under way.
    if (!query.has('include_active')) return { items: finishedJourneys(state, user) }
    const includeActive = oneOf('true', 'false')(query.get('include_active') ?? 'false', 'include_active') === 'true'
    const own = state.tracks.list().filter((track) => track.userId === user.id && (includeActive || track.finished))
    // Only one demo account has a past. Its start moves with the clock, always 23 days and 22
    // hours back.
    const past = user.id === 'user-suhe' ? pastTracks(Date.now()) : []
    return { items: [...own.map((track) => listed(state, track)), ...past] }
  }),
]
