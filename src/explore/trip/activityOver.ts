import { now } from '@/platform/clock'
import type { ExploreTrip } from './exploreTrip'

type Activity = Pick<ExploreTrip, 'activityEndTime'>

const WEEK_MS = 7 * 86_400_000

const hasEndedBefore = ({ activityEndTime }: Activity, time: number): boolean =>
  activityEndTime !== null && Date.parse(activityEndTime) < time

/** Then no new journey begins, not even for somebody who was on the way to the start. */
export const isActivityOver = (activity: Activity): boolean => hasEndedBefore(activity, now())

/** Then nobody needs the activity's routes on the phone any more. */
export const isActivityLongOver = (activity: Activity): boolean => hasEndedBefore(activity, now() - WEEK_MS)
