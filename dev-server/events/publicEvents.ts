/*
 * Turns a demo event into the JSON that clients read: a short record, and a detail that spreads
 * the short record first and adds the rest to it. The stages of the detail come from stagesOf, so
 * a withdrawn stage is absent and a moved start shows its new time. The registration part depends
 * on the user who asks, and that user may be missing. Nothing is kept here; each call builds its
 * answer anew from the event.
 */
import type { Account } from '../accounts/accounts'
import { raceRegistration } from '../registration/registrationRecords'
import type { DevState } from '../state'
import type { DemoEvent } from './catalogue'
import { stageRecord, stagesOf } from './stages'

const iso = (time: number) => new Date(time).toISOString()

/**
 * An invitation outranks an approval: an event with both set goes out as 'invite_only', and one
 * with neither as 'open'.
 */
export const publicEventRecord = (event: DemoEvent, origin: string) => ({
  event_id: event.id,
  name: event.name,
  slug: event.slug,
  description_summary: event.summary,
  cover_image_url: `${origin}/media/${event.cover}.png`,
  event_type: event.type,
  location: event.location,
  status: event.status,
  start_time: iso(event.startTime),
  end_time: iso(event.endTime),
  participant_count: event.registration.taken,
  registration_start_time: iso(event.registration.from),
  registration_end_time: iso(event.registration.to),
  participant_limit: event.registration.limit,
  start_location: event.startLocation,
  end_location: event.endLocation,
  join_policy: event.registration.invite ? 'invite_only' : event.registration.approval ? 'approval' : 'open',
  is_demo: event.isDemo,
})

export function publicEventDetail(
  state: DevState,
  event: DemoEvent,
  { origin, user }: { origin: string; user?: Account },
) {
  return {
    ...publicEventRecord(event, origin),
    description: event.description.join('\n\n'),
    stages: stagesOf(event).map((stage) => {
      // Only these fields of the stage record go out, so the start place and its coordinates stay
      // behind. The record has no start time, which is why it is taken from the stage.
      const { stage_no, stage_code, stage_name, stage_day, distance_km } = stageRecord(event, stage)
      return { stage_no, stage_code, stage_name, stage_day, start_time: iso(stage.startTime), distance_km }
    }),
    groups: [
      { group_name: '汽车组', description: '四驱车辆，每车两人。' },
      { group_name: '摩托组', description: null },
    ],
    registration: raceRegistration(state, event, user),
    intro_blocks: [
      { type: 'heading', text: '关于这条路线' },
      ...event.description.map((text) => ({ type: 'text', text })),
      { type: 'image', image_url: `${origin}/media/${event.cover}.png`, caption: event.location },
    ],
    notices: event.notices,
    organizer: {
      name: '远行探索俱乐部',
      logo_url: null,
      intro: '十年间在西北组织过六十多次探索活动。',
      phone: '0937-0000000',
      wechat: null,
    },
  }
}
