/*
 * Endpoints for a driver around one stage: checking the phone, finding a run begun on another
 * phone, and reading the penalties. Those under an event first resolve it for the user through
 * `ownEvent`, then look for the stage within it.
 */
import { ownEvent } from '../events/eventRoutes'
import { gatesOf, plannedStages, stagesOf } from '../events/stages'
import type { Track } from '../tracks/tracks'
import { Answer, Refusal } from '../wire/answers'
import { type SignedInCall, signedIn } from '../wire/routes'
import { penaltySheet } from './penaltySheet'
import { judge, phoneReport } from './phoneReport'

function stageOf({ state, user, params }: SignedInCall<null>) {
  const event = ownEvent(state, user, params.event)
  const stage = stagesOf(event).find((one) => one.id === params.stage)
  if (!stage) throw new Refusal(404, '赛段不存在。')
  return { event, stage }
}

export const stageRoutes = [
  signedIn('POST /api/v1/mobile/tracks/{track}/precheck', { body: phoneReport }, ({ state, user, params, body }) => {
    // The report is kept on the track whatever the verdict, so a blocked phone leaves a trace too.
    state.tracks.ownedBy(user.id, params.track ?? '').prechecks.push(body)
    return judge(body)
  }),

  /** The driver's unfinished run of the stage on another phone. */
  signedIn('GET /api/v1/mobile/events/{event}/stages/{stage}/handover', { query: ['device_id'] }, (call) => {
    const { state, user, params, query } = call
    // Also one that the organiser has taken off the list while it is driven.
    const stage = plannedStages(ownEvent(state, user, params.event)).find(({ id }) => id === params.stage)
    if (!stage) throw new Refusal(404, '赛段不存在。')
    const deviceId = query.get('device_id')
    // An empty value is refused like a missing one.
    if (!deviceId) throw new Refusal(422, 'query.device_id: it is missing')
    const isOpen = (track: Track) => !track.handedOver && !track.finished && !track.endedByOrganizer
    // The last match in list order wins. Runs of the asking phone are skipped, as there is nothing
    // to hand over to itself.
    const track = state.tracks
      .list()
      .findLast((one) => one.userId === user.id && one.stageId === stage.id && one.deviceId !== deviceId && isOpen(one))
    // Having nothing to take over is a normal answer, not an error.
    if (!track) return { candidate: null }
    const passes = state.nodePasses.of(track.id)
    const lastAt = track.points.at(-1)?.device_time
    // Passes numbered 3, 7 and 5 give a count of 3 and a last number of 7. Without passes
    // `Math.max` would return minus infinity, hence the null; a track without points has no time
    // either.
    return {
      candidate: {
        track_id: track.id,
        device_id: track.deviceId,
        last_upload_at: lastAt === undefined ? null : new Date(lastAt).toISOString(),
        passed_count: passes.length,
        last_seq_no: passes.length > 0 ? Math.max(...passes.map((pass) => pass.seq_no)) : null,
        roadbook_version_id: track.roadbookVersionId,
      },
    }
  }),

  signedIn('GET /api/v1/mobile/events/{event}/stages/{stage}/penalties', {}, (call) => {
    const { event, stage } = stageOf(call)
    // Asked before the roadbook is looked up, so a locked stage answers 403 even when none is
    // published. The gate's message travels in `detail` for the app to show.
    const gate = gatesOf(stage, Date.now())['penalty.view']
    if (!gate.allowed) return new Answer(403, { detail: { locked_message: gate.message } })
    const roadbook = call.state.events.roadbooks.get(event.id, stage.id)
    if (!roadbook) throw new Refusal(404, '赛段还没有发布路书。')
    return penaltySheet(stage, roadbook)
  }),
]
