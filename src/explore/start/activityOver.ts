import { now } from '@/platform/clock'
import { appAlert } from '@/ui/dialogs/dialogs'
import type { ExploreTrip } from '../trip/exploreTrip'

/** From then on no new journey begins, also for who was on the way to the start. */
export const isActivityOver = ({ activityEndTime }: Pick<ExploreTrip, 'activityEndTime'>): boolean =>
  activityEndTime !== null && Date.parse(activityEndTime) < now()

export const tellActivityIsOver = () => appAlert('活动已经结束', '这条路线暂时不能再出发，已经记录的旅程仍然保留。')
