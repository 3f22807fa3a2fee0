import { type TimeText, timeOf } from '@/ui/texts/localTime'

// Where events stand in time, and the order in which lists show them.

const DAY_MS = 86_400_000

/** So long a cancelled event stays in sight of those who may not have heard of it. */
const CANCELLED_VISIBLE_MS = 7 * DAY_MS

const ENDED = ['finished', 'cancelled', 'archived']
const RUNNING = ['in_progress', 'ongoing']

/** One of the user's own events. The trips tab, which lists them, was called "home" before. */
export interface HomeEvent {
  eventId: string
  status: string
  startTime?: TimeText
  endTime?: TimeText
}

export interface HomeContext {
  now: number
  /** The events of which the user is running a stage on this phone. */
  activeEventIds?: ReadonlySet<string>
}

export type HomeGroup = 'ongoing' | 'upcoming' | 'ended' | 'archived'

export function homeGroupOf(event: HomeEvent, { now, activeEventIds }: HomeContext): HomeGroup {
  const start = timeOf(event.startTime)
  const end = timeOf(event.endTime)
  const last = end ?? start
  if (event.status === 'archived') return 'archived'
  if (activeEventIds?.has(event.eventId)) return 'ongoing'
  if (event.status === 'cancelled' && last !== null && now - last > CANCELLED_VISIBLE_MS) return 'ended'
  if (event.status === 'finished' || (end !== null && now > end)) return 'ended'
  return RUNNING.includes(event.status) || (start !== null && now >= start) ? 'ongoing' : 'upcoming'
}

export function groupHomeEvents<T extends HomeEvent>(
  events: readonly T[],
  context: HomeContext,
): Record<HomeGroup, T[]> {
  const of = (group: HomeGroup) => events.filter((event) => homeGroupOf(event, context) === group)
  const isActive = ({ eventId }: T) => Number(context.activeEventIds?.has(eventId) ?? false)
  return {
    ongoing: of('ongoing').sort((a, b) => isActive(b) - isActive(a) || soonerFirst(a.startTime, b.startTime)),
    upcoming: of('upcoming').sort((a, b) => soonerFirst(a.startTime, b.startTime)),
    ended: of('ended').sort(latestFirst),
    archived: of('archived').sort(latestFirst),
  }
}

export const isCancelled = ({ status }: Partial<Pick<HomeEvent, 'status'>>): boolean => status === 'cancelled'

/** Unknown times come last. */
function soonerFirst(a: TimeText, b: TimeText): number {
  const [first, second] = [timeOf(a), timeOf(b)]
  if (first === null || second === null) return Number(first === null) - Number(second === null)
  return first - second
}

type Span = Pick<HomeEvent, 'startTime' | 'endTime'>
const lastTime = ({ startTime, endTime }: Span) => timeOf(endTime) ?? timeOf(startTime) ?? 0
const latestFirst = (a: Span, b: Span) => lastTime(b) - lastTime(a)

/** What public events and explore activities have in common. */
export interface Race extends Span {
  status: string
  registrationStartTime?: TimeText
  registrationEndTime?: TimeText
}

export interface RaceTiming {
  phase: 'ended' | 'ongoing' | 'registering' | 'upcoming'
  label: string
  /** Until the registration closes, where that is known. */
  daysLeft: number | null
}

const PHASE_LABELS = { ended: '已结束', ongoing: '进行中', registering: '报名中', upcoming: '即将开始' }

export function raceTiming(race: Race, now: number): RaceTiming {
  const phase = racePhase(race, now)
  const closes = phase === 'registering' ? timeOf(race.registrationEndTime) : null
  return {
    phase,
    label: race.status === 'cancelled' ? '已取消' : PHASE_LABELS[phase],
    daysLeft: closes === null || now > closes ? null : Math.max(1, Math.ceil((closes - now) / DAY_MS)),
  }
}

function racePhase(race: Race, now: number): RaceTiming['phase'] {
  if (ENDED.includes(race.status)) return 'ended'
  if (RUNNING.includes(race.status)) return 'ongoing'
  if (race.status === 'registration_open') return 'registering'

  const start = timeOf(race.startTime)
  const end = timeOf(race.endTime)
  const opens = timeOf(race.registrationStartTime)
  const closes = timeOf(race.registrationEndTime)
  if (end !== null && now > end) return 'ended'
  if (start !== null && now >= start) return 'ongoing'
  return closes === null || now > closes || (opens !== null && now < opens) ? 'upcoming' : 'registering'
}

export const registrationHint = ({ daysLeft }: RaceTiming): string =>
  daysLeft === null ? '报名中' : `报名还剩 ${daysLeft} 天`

/** `soon` holds what one can still join, by the date that matters next. */
export function groupRaces<T extends Race>(races: readonly T[], now: number): { soon: T[]; others: T[] } {
  const phases = new Map(races.map((race) => [race, racePhase(race, now)]))
  const isSoon = (race: T) => ['registering', 'upcoming'].includes(phases.get(race) ?? '')
  const nextDate = (race: T) => (phases.get(race) === 'registering' ? race.registrationEndTime : race.startTime)
  const isOngoing = (race: T) => Number(phases.get(race) === 'ongoing')
  return {
    soon: races.filter(isSoon).sort((a, b) => soonerFirst(nextDate(a), nextDate(b))),
    others: races.filter((race) => !isSoon(race)).sort((a, b) => isOngoing(b) - isOngoing(a) || latestFirst(a, b)),
  }
}

/** Neither blanks nor capitals matter. */
export function matchesQuery(texts: readonly (string | null | undefined)[], query: string): boolean {
  const plain = (text: string) => text.replace(/\s/g, '').toLowerCase()
  return texts.some((text) => plain(text ?? '').includes(plain(query))) || plain(query) === ''
}
