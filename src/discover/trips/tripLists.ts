import { describeDaysUntil, formatEventWindow, shortDate } from '@/events/eventFormats'
import { isCancelled } from '@/events/eventGroups'
import type { MyEvent } from '@/events/myEvents'
import type { PendingRegistration } from '@/events/registration/pendingRegistrations'
import type { StageTask } from '@/events/stageTasks'
import { timeOf } from '@/ui/texts/localTime'
import { isStageDone, nextStageOf, stageCodeOf, startTextOf } from '../nextUp'
import type { PrimaryTrip } from '../primaryTrip'
import { exploreGroupOf, type MyExploreActivity } from './myExploreActivities'

// What the trips tab lists, and how each line says what comes next.

/** A race or an activity that the user takes part in. */
export type Trip = { isOngoing: boolean } & ({ event: MyEvent } | { activity: MyExploreActivity })

const timesOf = (trip: Trip) => ('event' in trip ? trip.event : trip.activity)

/** What goes on or comes up, besides the event that has its own card. */
export function activeTrips(
  { primary, groups }: PrimaryTrip<MyEvent>,
  activities: readonly MyExploreActivity[],
  now: number,
): Trip[] {
  const trips: Trip[] = [
    ...groups.ongoing.map((event) => ({ isOngoing: true, event })),
    ...groups.upcoming.map((event) => ({ isOngoing: false, event })),
    ...activities
      .filter((activity) => exploreGroupOf(activity, now) !== 'ended')
      .map((activity) => ({ isOngoing: exploreGroupOf(activity, now) === 'ongoing', activity })),
  ]
  const start = (trip: Trip) => timeOf(timesOf(trip).startTime) ?? Number.MAX_VALUE
  return trips
    .filter((trip) => !('event' in trip) || trip.event.eventId !== primary?.eventId)
    .sort((a, b) => Number(b.isOngoing) - Number(a.isOngoing) || start(a) - start(b))
}

export const activeHeading = (trips: readonly Trip[], hasPrimary: boolean): string => {
  if (!trips.some(({ isOngoing }) => isOngoing)) return '即将开始'
  return hasPrimary ? '其他活动' : '进行中'
}

/** What is over, the latest first. */
export function endedTrips(events: readonly MyEvent[], activities: readonly MyExploreActivity[], now: number): Trip[] {
  const trips: Trip[] = [
    ...events.map((event) => ({ isOngoing: false, event })),
    ...activities
      .filter((activity) => exploreGroupOf(activity, now) === 'ended')
      .map((activity) => ({ isOngoing: false, activity })),
  ]
  const end = (trip: Trip) => timeOf(timesOf(trip).endTime || timesOf(trip).startTime) ?? 0
  return trips.sort((a, b) => end(b) - end(a))
}

export const exploreWindow = ({ startTime, endTime }: MyExploreActivity): string =>
  startTime || endTime ? formatEventWindow(startTime, endTime) : '随时出发'

interface NextStep {
  tasks: readonly StageTask[] | undefined
  isUpcoming: boolean
  now: number
}

/** The next-step line of a race; null when there is nothing to say, as of one that won't take place. */
export function nextStepOf(
  event: Pick<MyEvent, 'startTime'> & Partial<Pick<MyEvent, 'status'>>,
  { tasks, isUpcoming, now }: NextStep,
) {
  const { startTime } = event
  if (isCancelled(event)) return null
  if (!tasks?.length) return isUpcoming && startTime ? describeDaysUntil(startTime, now) : null
  const done = tasks.filter(isStageDone).length
  const next = nextStageOf(tasks)
  if (!next) return done === tasks.length ? `${done} 个赛段已完成` : '赛段都已结束'
  const code = stageCodeOf(next)
  const start = startTextOf(next, now)
  if (next.myProgress.rerunFrom) {
    return [`${code} ${next.event.isDemo ? '可以再跑' : '安排重跑'}`, start].filter(Boolean).join(' · ')
  }
  return start && `下一段 ${code} · ${start}${done > 0 ? `（已完成 ${done} 段）` : ''}`
}

export const pendingMeta = ({ kind, startTime, endTime, place }: PendingRegistration): string =>
  [kind === 'race' ? '赛事' : '探索', formatEventWindow(startTime, endTime), place].filter(Boolean).join(' · ')

export function pendingStep({ submittedAt }: PendingRegistration): string {
  const day = shortDate(submittedAt)
  return [day && `${day}提交`, '等组织方审核'].filter(Boolean).join(' · ')
}
