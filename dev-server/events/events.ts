import type { Account } from '../accounts/accounts'
import { DAY_MS, type DemoEvent, demoEvents, HOUR_MS, type StageChange, soon } from './catalogue'
import { type Roadbook, Roadbooks } from './roadbooks'
import { plannedStages, stagesOf } from './stages'

/** A server that runs for days sets the demo event's start anew, but not under somebody who is driving. */
const DEMO_LASTS_MS = 12 * HOUR_MS

const OVER = ['finished', 'cancelled', 'archived']

/** Sets new times. */
function replan(event: DemoEvent, times: Partial<DemoEvent>, now = Date.now()): void {
  const earlier = [...(event.earlier ?? []), { until: now, event: { ...event } }]
  Object.assign(event, times, { earlier })
}

export class Events {
  private readonly events: DemoEvent[]
  readonly roadbooks: Roadbooks

  /** An earlier time gives a demo event that was set up then: its gates have had time to open. */
  constructor(now = Date.now()) {
    this.events = demoEvents(now)
    this.roadbooks = new Roadbooks(now)
  }

  list(now = Date.now()): DemoEvent[] {
    for (const event of this.events) {
      if (!event.isDemo || now - event.startTime <= DEMO_LASTS_MS) continue
      const startTime = soon(now)
      replan(event, { setAt: now, startTime, endTime: startTime + 2 * DAY_MS, movedStarts: {} }, now)
    }
    return this.events
  }

  get(id: string): DemoEvent | undefined {
    return this.events.find((event) => event.id === id)
  }

  /** What is for all, and what the user has registered for. */
  of(user: Account): DemoEvent[] {
    return this.list().filter((event) => this.mayPreview(user) || this.takesPart(user, event))
  }

  takesPart = (user: Account, event: DemoEvent) => event.isForAll || event.members.includes(user.id)

  /** The demo event is for all, or only for those whom the organiser lets in, as real ones are. */
  letInByHand(byHand: boolean): void {
    const event = this.events.find(({ id }) => id === 'event-yadan')
    if (!event) return
    const now = Date.now()
    const begun = now - HOUR_MS
    const access = { isDemo: !byHand, isForAll: !byHand }
    // The event has begun: the roadbooks are out, and the start window is open. The first car of SS1 still starts soon.
    const movedStarts = { 'stage-yadan-1': soon(now), 'stage-yadan-2': soon(now) + HOUR_MS }
    const times = byHand
      ? { setAt: begun, startTime: begun, movedStarts }
      : { setAt: now, startTime: soon(now), movedStarts: {} }
    replan(event, { ...access, ...times }, now)
    event.registration.approval = byHand
    event.members = []
  }

  get isLetInByHand(): boolean {
    return this.get('event-yadan')?.isForAll === false
  }

  /** Registrations that are open or running; they block the deletion of an account. */
  registrationsOf(userId: string): DemoEvent[] {
    return this.events.filter((event) => event.members.includes(userId) && !OVER.includes(event.status))
  }

  /** From then on the server takes nothing more for the event. */
  archive(id: string): void {
    const event = this.get(id)
    if (event) event.status = 'archived'
  }

  /** Sets the planned start of a stage; the cars after the first follow in their order. */
  moveStart(stageId: string, startTime: number): void {
    const event = this.events.find((one) => stagesOf(one).some((stage) => stage.id === stageId))
    if (event) replan(event, { movedStarts: { ...event.movedStarts, [stageId]: startTime } })
  }

  /** Without another roadbook. */
  changeStage(stageId: string, change: StageChange): void {
    const event = this.events.find((one) => plannedStages(one).some((stage) => stage.id === stageId))
    if (event) event.changes = { ...event.changes, [stageId]: { ...event.changes?.[stageId], ...change } }
  }

  /** Publishes a new version of a stage's roadbook, or of the event's own: a changed box, other pictures. */
  publishRoadbook(eventId: string, stageId: string | null = null): Roadbook {
    return this.roadbooks.publish(eventId, stageId, Date.now())
  }

  mayPreview = (user: Account) => user.role === 'platform_admin'
}
