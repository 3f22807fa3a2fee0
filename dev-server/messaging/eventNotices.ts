/*
 * Turns what happens around an event into notices for single accounts, each handed over with
 * `notices.tell`. The navigator and decision notices go to people the caller names, while the
 * results and start-time ones go to the listed accounts that take part and may not preview the
 * event. Nothing is returned, so a caller can't see whether anybody was told.
 */
import type { DemoEvent } from '../events/catalogue'
import { stagesOf } from '../events/stages'
import type { Release } from '../results/races'
import type { DevState } from '../state'

// What the server tells the people of an event by itself, as things happen.

const DEMO = 'event-yadan'

/** Everybody who takes part, without those who run it. */
const participants = ({ accounts, events }: DevState, event: DemoEvent) =>
  accounts.list().filter((one) => events.takesPart(one, event) && !events.mayPreview(one))

export function tellNavigator({ notices, accounts }: DevState, event: DemoEvent, driver: string, phone: string): void {
  const navigator = accounts.find(phone)
  // A phone number without an account ends it here, and nobody is told.
  if (!navigator) return
  const body = `活动：${event.name}。请到「行程」确认，确认后你们按同一台车参赛。`
  notices.tell(navigator.id, { kind: 'event_added', title: `${driver}请你做领航员`, body, eventId: event.id })
}

export function tellDecision({ notices }: DevState, event: DemoEvent, userIds: string[], isApproved: boolean): void {
  const told = isApproved
    ? { title: `报名已通过：${event.name}`, body: '去「行程」下载路书、查看发车时间。' }
    : { title: `报名没通过：${event.name}`, body: '可以联系组织方了解原因。' }
  const about = { kind: 'registration_result', eventId: event.id, path: 'event-detail' }
  for (const id of userIds) notices.tell(id, { ...about, ...told })
}

/** For a stage of the demo event, or for the whole event without one. */
export function tellResults(state: DevState, stageId: string | null, release: Release): void {
  const event = state.events.get(DEMO)
  // Only these two releases are announced; with another one the call ends silently.
  if (!event || (release !== 'preliminary' && release !== 'final')) return
  // Null, or an id that isn't among the stages, leaves this undefined, and the title then names
  // the whole event.
  const stage = stagesOf(event).find(({ id }) => id === stageId)
  const what = stage ? `SS${stage.no} ${stage.name}` : event.name
  const title = `${what}的${release === 'final' ? '最终' : '初步'}成绩公布了`
  const told = { kind: 'results', title, eventId: event.id, path: 'result-event' }
  for (const { id } of participants(state, event)) state.notices.tell(id, told)
}

export function tellStart(state: DevState, stageId: string): void {
  // Only the stage's id is given, so the event is searched for by its stages.
  const event = state.events.list().find((one) => stagesOf(one).some(({ id }) => id === stageId))
  const stage = event && stagesOf(event).find(({ id }) => id === stageId)
  if (!stage) return
  // Shifting by eight hours makes the UTC text read as UTC+8, whatever zone the server runs in: a
  // start at 00:30Z becomes 08:30, and the slice keeps just those five characters.
  const time = new Date(stage.startTime + 8 * 3_600_000).toISOString().slice(11, 16)
  const told = { kind: 'start_time', level: 'critical' as const, eventId: event.id }
  const title = `SS${stage.no} 首车改到 ${time} 发车`
  for (const { id } of participants(state, event)) {
    state.notices.tell(id, { ...told, title, body: '请按「行程」里自己的发车时间排队。' })
  }
}
