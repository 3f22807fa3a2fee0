/*
 * Merges races and explore activities into `Trip` values, sorts them into active and ended ones,
 * and words their lines. The phase is set when a trip is put into a list: for races it follows
 * from the group they come in, for activities from `exploreGroupOf`. `tripLine` later turns a trip
 * into texts, using `nextStepOf` for races. The current time is always handed in, so one `now`
 * should serve both steps, or phase and badge may disagree.
 */
import { describeDaysUntil, formatEventWindow, shortDate } from '@/events/eventFormats'
import { isCancelled } from '@/events/eventGroups'
import type { MyEvent } from '@/events/myEvents'
import type { PendingRegistration } from '@/events/registration/pendingRegistrations'
import type { StageTask } from '@/events/stageTasks'
import { participantEventStatus } from '@/events/statusLabels'
import { formatStageCode } from '@/results/resultFormats'
import { timeOf } from '@/ui/texts/localTime'
import { isStageDone, nextStageOf, startTextOf } from '../nextUp'
import type { PrimaryTrip } from '../primaryTrip'
import {
  type ExploreGroup,
  exploreBadge,
  exploreGroupOf,
  exploreNextStep,
  type MyExploreActivity,
} from './myExploreActivities'

// What the trips tab lists, and how each line says what comes next.

/** A race or an activity that the user takes part in. */
export type Trip = { phase: ExploreGroup } & ({ event: MyEvent } | { activity: MyExploreActivity })

const isOngoing = ({ phase }: Trip) => phase === 'ongoing'
/**
 * Both sorts of trip name their times `startTime` and `endTime`, so sorting needn't tell them
 * apart.
 */
const timesOf = (trip: Trip) => ('event' in trip ? trip.event : trip.activity)

/** What goes on or comes up, besides the event that has its own card. */
export function activeTrips(
  { primary, groups }: PrimaryTrip<MyEvent>,
  activities: readonly MyExploreActivity[],
  now: number,
): Trip[] {
  const trips: Trip[] = [
    ...groups.ongoing.map((event) => ({ phase: 'ongoing' as const, event })),
    ...groups.upcoming.map((event) => ({ phase: 'upcoming' as const, event })),
    ...activities
      .map((activity) => ({ phase: exploreGroupOf(activity, now), activity }))
      .filter(({ phase }) => phase !== 'ended'),
  ]
  // Trips without a usable start go last within their phase. Two of them compare as 0, where
  // Infinity minus Infinity would give NaN and upset the sort.
  const start = (trip: Trip) => timeOf(timesOf(trip).startTime) ?? Number.MAX_VALUE
  // The first difference puts ongoing trips ahead. It is 0 for two of the same phase, and then the
  // earlier start decides.
  return trips
    .filter((trip) => !('event' in trip) || trip.event.eventId !== primary?.eventId)
    .sort((a, b) => Number(isOngoing(b)) - Number(isOngoing(a)) || start(a) - start(b))
}

/**
 * Expects the result of `activeTrips`. One ongoing trip is enough for the heading to speak of what
 * goes on, and "其他" makes sense just when another event has its card above.
 */
export const activeHeading = (trips: readonly Trip[], hasPrimary: boolean): string => {
  if (!trips.some(isOngoing)) return '即将开始'
  return hasPrimary ? '其他活动' : '进行中'
}

/** What is over, the latest first. */
export function endedTrips(events: readonly MyEvent[], activities: readonly MyExploreActivity[], now: number): Trip[] {
  const trips: Trip[] = [
    ...events.map((event) => ({ phase: 'ended' as const, event })),
    ...activities
      .map((activity) => ({ phase: exploreGroupOf(activity, now), activity }))
      .filter(({ phase }) => phase === 'ended'),
  ]
  // An empty end time falls back to the start as well, hence `||`. Without either, the trip counts
  // as 0 and lands at the bottom.
  const end = (trip: Trip) => timeOf(timesOf(trip).endTime || timesOf(trip).startTime) ?? 0
  // Sorting in place is fine here, as the array was made above and the caller's lists stay as they
  // were.
  return trips.sort((a, b) => end(b) - end(a))
}

/** A trip that has ended on this phone is under way for the server until it hears of that. */
export const withoutEnded = (
  activities: readonly MyExploreActivity[],
  ended: { activityId: string; routeName: string } | null,
): readonly MyExploreActivity[] =>
  activities.map((activity) => {
    // The route name has to match too, so that another route begun in the same activity stays
    // under way. With `ended` null the first comparison is already false, and its route name isn't
    // read.
    const isEnded = activity.id === ended?.activityId && activity.inProgressRouteName === ended.routeName
    return isEnded ? { ...activity, inProgressRouteName: null } : activity
  })

const exploreWindow = ({ startTime, endTime }: MyExploreActivity): string =>
  startTime || endTime ? formatEventWindow(startTime, endTime) : '随时出发'

export type TripLine = ReturnType<typeof tripLine>

/** What a line of a list says of a trip. */
export function tripLine(trip: Trip, tasks: Record<string, StageTask[]>, now: number) {
  // The two branches return the same fields, so a list can draw either sort of trip without asking
  // which it is.
  if ('activity' in trip) {
    const { activity } = trip
    return {
      id: activity.id,
      kind: '探索' as const,
      title: activity.name,
      coverUrl: activity.coverUrl,
      time: exploreWindow(activity),
      place: activity.city,
      badge: exploreBadge(activity, now),
      nextStep: exploreNextStep(activity, now),
    }
  }
  // A race without a location says that the place is still open, but not once it has ended, when
  // nobody waits for it any more.
  const { event, phase } = trip
  return {
    id: event.eventId,
    kind: '赛事' as const,
    title: event.name,
    coverUrl: event.coverImageUrl,
    time: formatEventWindow(event.startTime, event.endTime),
    place: event.location || (phase === 'ended' ? null : '地点待定'),
    badge: participantEventStatus(event, { now }).label,
    nextStep: nextStepOf(event, { tasks: tasks[event.eventId], isUpcoming: phase === 'upcoming', now }),
  }
}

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
  // Comes before the tasks are looked at, so a cancelled race announces no stage even if some are
  // still listed.
  if (isCancelled(event)) return null
  // Missing and empty tasks are treated alike: a race that is still to come counts the days, one
  // under way says nothing.
  if (!tasks?.length) return isUpcoming && startTime ? describeDaysUntil(startTime, now) : null
  const done = tasks.filter(isStageDone).length
  const next = nextStageOf(tasks, now)
  // No next stage doesn't mean that the user finished them. With 2 of 2 done the line says so,
  // while 1 done and 1 cancelled just gives "赛段都已结束".
  if (!next) return done === tasks.length ? `${done} 个赛段已完成` : '赛段都已结束'
  const code = formatStageCode(next.stage)
  const start = startTextOf(next, now)
  // A rerun has its own wording, without the number of stages done, and keeps the stage's name
  // even if there is no start text to add.
  if (next.myProgress.rerunFrom) {
    return [`${code} ${next.event.isDemo ? '可以再跑' : '安排重跑'}`, start].filter(Boolean).join(' · ')
  }
  // Without a start text there is no line. Otherwise one done stage and SS2 at noon give "下一段 SS2
  // · 12:00 发车（已完成 1 段）", and with none done the bracket is left out.
  return start && `下一段 ${code} · ${start}${done > 0 ? `（已完成 ${done} 段）` : ''}`
}

/**
 * Parts that are empty drop out together with their dot, so a registration without a place ends
 * with its dates.
 */
export const pendingMeta = ({ kind, startTime, endTime, place }: PendingRegistration): string =>
  [kind === 'race' ? '赛事' : '探索', formatEventWindow(startTime, endTime), place].filter(Boolean).join(' · ')

/**
 * Without a readable date of submission, the line just says that the organizer still has to
 * approve.
 */
export function pendingStep({ submittedAt }: PendingRegistration): string {
  const day = shortDate(submittedAt)
  return [day && `${day}提交`, '等组织方审核'].filter(Boolean).join(' · ')
}
