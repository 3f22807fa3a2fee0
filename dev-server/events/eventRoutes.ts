/*
 * Answers the phone's questions about events: the public list and details, the user's own events,
 * the tasks of an event's stages, and the roadbooks. Signed-in routes that name an event go
 * through `ownEvent` first, which refuses those who don't belong to it, and then build their
 * records from the shared state. `stageTask` gathers a stage's schedule, roadbook, gates and start
 * number, and `progress` adds what the recorded tracks tell. The picture routes join the same
 * list.
 */
import type { Account } from '../accounts/accounts'
import { endOfDrive } from '../results/drives'
import type { DevState } from '../state'
import { Refusal } from '../wire/answers'
import { open, openOrSignedIn, signedIn } from '../wire/routes'
import { boxPictureRoutes } from './boxPictures'
import type { DemoEvent } from './catalogue'
import { orderOf, plannedStartOf, startOfDrive } from './plannedStarts'
import { publicEventDetail, publicEventRecord } from './publicEvents'
import { roadbookRecord } from './roadbookRecord'
import { boxesOf } from './roadbooks'
import { gatesOf, type Stage, stageRecord, stagesOf } from './stages'

/**
 * An undefined time would throw here and a null would become 1970, so callers have to sort out
 * both first.
 */
const iso = (time: number) => new Date(time).toISOString()

/**
 * The origin goes in front of the cover's path, so the phone gets a full address that leads back
 * to the server it asked.
 */
const myEvent = ({ events }: DevState, user: Account, event: DemoEvent, origin: string) => ({
  event_id: event.id,
  name: event.name,
  slug: event.slug,
  location: event.location,
  cover_image_url: `${origin}/media/${event.cover}.png`,
  status: event.status,
  member_role: events.mayPreview(user) ? 'platform_admin' : 'participant',
  member_status: 'active',
  start_time: iso(event.startTime),
  end_time: iso(event.endTime),
})

/** An event that the user may see from inside. */
export function ownEvent({ events }: DevState, user: Account, id = ''): DemoEvent {
  // Membership is decided by `events.of`, so an event that exists but isn't in that list gives a
  // 403, and an unknown id, including a missing one, gives a 404.
  const event = events.of(user).find((one) => one.id === id)
  if (event) return event
  throw events.get(id) ? new Refusal(403, '你没有参加这场活动。') : new Refusal(404, '活动不存在。')
}

/** What the server has heard of the user's drive on a stage. */
function progress(state: DevState, user: Account, event: DemoEvent, stage: Stage) {
  const { tracks, registrations } = state
  // The last match in the list counts, so a rerun hides the runs before it.
  const last = (userId: string) => tracks.list().findLast((one) => one.userId === userId && one.stageId === stage.id)
  // The driver's track stands in when the user has none on this stage, and then only once it is
  // finished. While the driver is still under way, a navigator without a track sees `none` and can
  // start.
  const driven = last(registrations.driverOf(event.id, user.id))
  // A navigator's phone is a second one for the same car.
  const track = last(user.id) ?? (driven?.finished ? driven : undefined)
  if (!track) return { track_status: 'none', can_start: true }
  if (!track.finished) return { track_status: 'running', can_start: true }
  const points = tracks.pointsOfRun(track)
  // Uses the track's own user, who may be the driver and not the one who asks; the start has to
  // belong to the same person as the points.
  const start = startOfDrive(state, { userId: track.userId, stageId: stage.id }, event, points)
  // Can be undefined although the track is finished. The stage then still counts as completed,
  // with null for its time and its elapsed seconds. With both ends known, 90,500 milliseconds
  // between them become 90.5.
  const end = endOfDrive(points, boxesOf(event.id, stage.id))
  // Only the first stage of a demo event stays open after a finish. `rerun_from` is then the time
  // of the track's last point, or the present if it has no points.
  const isRerun = stage.no === 1 && event.isDemo
  return {
    track_status: 'completed',
    completed_at: end === undefined ? null : iso(end),
    completed_elapsed_s: !start || end === undefined ? null : (end - start.at) / 1000,
    // The stage that the desk drives can be run again and again.
    ...(isRerun && { rerun_from: iso(track.points.at(-1)?.device_time ?? Date.now()) }),
    can_start: isRerun,
  }
}

function assignment(state: DevState, user: Account, event: DemoEvent, stage: Stage) {
  // The order also makes the bib number: order 3 wears 103.
  const order = orderOf(state, user.id, event)
  const plannedStart = plannedStartOf(state, user.id, event, stage)
  return {
    group_id: 'group-car',
    group_name: '汽车组',
    bib_no: String(100 + order),
    planned_start_time: plannedStart === null ? null : iso(plannedStart),
    actual_start_time: null,
    start_order: order,
    status: 'assigned',
  }
}

function stageTask(state: DevState, user: Account, event: DemoEvent, stage: Stage) {
  const roadbook = state.events.roadbooks.get(event.id, stage.id)
  // A plain error and not a refusal, since a stage without a roadbook is a mistake in the server's
  // data and nothing the user can mend.
  if (!roadbook) throw new Error(`${stage.id} has no roadbook`)
  // Whoever may preview doesn't count as driving, even when taking part: the access mode becomes
  // `admin_preview` and the assignment is left out.
  const drives = state.events.takesPart(user, event) && !state.events.mayPreview(user)
  return {
    event: { event_id: event.id, name: event.name, is_demo: event.isDemo },
    access_mode: drives ? 'participant' : 'admin_preview',
    stage: stageRecord(event, stage),
    schedule: {
      id: `schedule-${stage.id}`,
      name: `第 ${stage.day} 天发车表`,
      version_no: 1,
      start_time: iso(stage.startTime),
      status: 'published',
      start_mode: stage.startMode,
      ...(stage.window && {
        rolling_window_from: iso(stage.window.from),
        rolling_window_to: iso(stage.window.to),
      }),
    },
    ...(drives && { assignment: assignment(state, user, event, stage) }),
    roadbook: {
      roadbook_id: roadbook.id,
      version_id: roadbook.versionId,
      version_no: roadbook.versionNo,
      checksum: roadbook.checksum,
      item_count: roadbook.boxes.length,
      published_at: iso(roadbook.publishedAt),
    },
    visibility: gatesOf(stage, Date.now()),
    my_progress: progress(state, user, event, stage),
  }
}

export const eventRoutes = [
  open('GET /api/v1/mobile/public-events', {}, ({ state, origin }) => ({
    events: state.events.list().map((event) => publicEventRecord(event, origin)),
  })),

  openOrSignedIn('GET /api/v1/mobile/public-events/{event}', {}, ({ state, params, user, origin }) => {
    // Looks through the same list that the public overview shows, so an event absent there can't
    // be opened by its id either.
    const event = state.events.list().find((one) => one.id === params.event)
    if (!event) throw new Refusal(404, 'event not found')
    return publicEventDetail(state, event, { origin, user })
  }),

  signedIn('GET /api/v1/mobile/events', {}, ({ state, user, origin }) => ({
    events: state.events.of(user).map((event) => ({
      ...myEvent(state, user, event, origin),
      is_demo: event.isDemo,
    })),
  })),

  signedIn('GET /api/v1/mobile/events/{event}/stage-tasks', {}, ({ state, user, params }) => {
    const event = ownEvent(state, user, params.event)
    // The time is sent along so that the phone can compare its own clock with the one that the
    // gates go by.
    return { server_time: iso(Date.now()), tasks: stagesOf(event).map((stage) => stageTask(state, user, event, stage)) }
  }),

  signedIn('GET /api/v1/mobile/events/{event}/roadbook/current', {}, ({ state, user, params, origin }) => {
    const event = ownEvent(state, user, params.event)
    // Null in place of a stage asks for the roadbook of the event as a whole, which may not exist.
    const roadbook = state.events.roadbooks.get(event.id, null)
    if (!roadbook) throw new Refusal(404, '活动还没有发布路书。')
    return { event: myEvent(state, user, event, origin), ...roadbookRecord(roadbook, origin) }
  }),

  signedIn(
    'GET /api/v1/mobile/events/{event}/stages/{stage}/roadbook/current',
    {},
    ({ state, user, params, origin }) => {
      const event = ownEvent(state, user, params.event)
      const stage = stagesOf(event).find((one) => one.id === params.stage)
      // An unknown stage skips the lookup, and both cases end in the same 404.
      const roadbook = stage && state.events.roadbooks.get(event.id, stage.id)
      if (!stage || !roadbook) throw new Refusal(404, '赛段不存在。')
      // Asked at the time of the request and after the stage is known to exist, so a closed gate
      // gives a 403 with its own message. The task list shows the same gates, but a phone may hold
      // an old copy of it, so the download has to check again.
      const gate = gatesOf(stage, Date.now())['roadbook.download']
      if (!gate.allowed) throw new Refusal(403, gate.message ?? '')
      return {
        event: myEvent(state, user, event, origin),
        stage: stageRecord(event, stage),
        ...roadbookRecord(roadbook, origin),
      }
    },
  ),

  ...boxPictureRoutes,
]
