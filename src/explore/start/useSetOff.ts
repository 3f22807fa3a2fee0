import { router, useNavigation } from 'expo-router'
import { useRef, useState } from 'react'
import { requirePrivacyConsent } from '@/consent/privacyStore'
import { isStageRunActive } from '@/execution/executionStore'
import { isOnline } from '@/platform/network'
import { atMost } from '@/platform/patience'
import { ask, askAgain } from '@/server/answers'
import type { SignedInUser } from '@/session/authSession'
import { appAlert } from '@/ui/dialogs/dialogs'
import { fullySynced } from '../journey/journeyCounts'
import { journeysOf, openElsewhere } from '../openTrips'
import { isActivityOver } from '../trip/activityOver'
import type { ExploreTrip } from '../trip/exploreTrip'
import type { ServerJourney } from '../trip/serverJourney'
import { PATIENCE_MS, useExploreTripStore } from '../tripStore'
import { tellActivityIsOver } from './tellActivityIsOver'
import { lookAtLocation, mendLocation } from './useStartChecks'
import { askForTrip } from './useTrip'

/** On a good network the answer is there before anybody could read that it is waited for. */
const SHOWN_AFTER_MS = 300

const store = () => useExploreTripStore.getState()

/** Tells what has to be over before another journey may begin, if anything is still under way. */
function hasToldObstacle(): boolean {
  const { journey } = store()
  if (journey && journey.status !== 'finished') {
    appAlert('还有一段旅程没结束', '一次只能走一条路线。先回到那段旅程把它结束，再出发这一条。')
  } else if (!fullySynced(journey)) {
    appAlert('先保留好上一段旅程', '上一段还有数据未同步。请先联网补传，确认保存到服务器后再开始新旅程。', [
      { text: '稍后', style: 'cancel' },
      { text: '查看数据同步', onPress: () => router.push('/data-sync') },
    ])
  } else if (isStageRunActive()) appAlert('赛段还在进行', '先结束正在跑的赛段，再出发探索路线。')
  else return false
  return true
}

interface SetOffFrom {
  trip: ExploreTrip
  /** The journey along this route that the server still holds open. */
  openJourney: ServerJourney | null
  user: SignedInUser
  /** A new journey may begin. */
  onReady: () => void
}

/** What happens between the press on the button and the next page. The server is waited for, but not for long. */
export function useSetOff({ trip, openJourney, user, onReady }: SetOffFrom) {
  const navigation = useNavigation()
  const [waitsFor, setWaitsFor] = useState<string | null>(null)
  /** A second tap would ask everything twice. */
  const isAtWork = useRef(false)

  async function showing<T>(words: string, work: Promise<T>): Promise<T> {
    const timer = setTimeout(() => setWaitsFor(words), SHOWN_AFTER_MS)
    return work.finally(() => {
      clearTimeout(timer)
      setWaitsFor(null)
    })
  }

  async function setOff(): Promise<void> {
    const { journey, flush } = store()
    const isUnsent = journey?.status === 'finished' && !fullySynced(journey)
    if (isUnsent && isOnline()) await showing('正在上传上一段旅程…', atMost(PATIENCE_MS, flush()))
    if (!navigation.isFocused() || hasToldObstacle() || !requirePrivacyConsent()) return
    const location = await lookAtLocation()
    if (location.tone === 'bad') {
      appAlert('定位还没准备好', `${location.value}。打卡要靠定位，先把它打开。`, [
        { text: '取消', style: 'cancel' },
        { text: '去打开', onPress: () => void mendLocation(location) },
      ])
    } else if (openJourney) {
      if (store().adopt(trip, openJourney)) router.push('/explore-trip')
    } else await beginAnew()
  }

  async function beginAnew(): Promise<void> {
    const isOver = isActivityOver(trip)
    const answers = Promise.all([
      atMost(PATIENCE_MS, ask(journeysOf(user))),
      // It may have been extended since.
      isOver ? askForTrip(trip.routeId, user) : null,
    ])
    const [journeys, latest] = await showing('正在联网确认…', answers)
    if (!navigation.isFocused()) return
    if (isOver && isActivityOver(latest ?? trip)) return void tellActivityIsOver()
    const open = openElsewhere(journeys ?? [], store())
    if (!open) return onReady()
    const { routeId, routeName } = open
    const look = () => {
      // Begun on this very route a moment ago: the page offers to go on with it as soon as it knows.
      if (routeId === trip.routeId) void askAgain()
      else router.push({ pathname: '/explore-start', params: { routeId } })
    }
    appAlert(
      '还有一段旅程没结束',
      `「${routeName}」可能正在另一台手机上进行。它结束之前，新的旅程没有成绩。`,
      [
        { text: '去看看', onPress: look },
        { text: '照样出发', onPress: onReady },
      ],
      { onDismiss: () => {} },
    )
  }

  return {
    /** What the user waits for. */
    waitsFor,
    async setOff() {
      if (isAtWork.current) return
      isAtWork.current = true
      await setOff().finally(() => {
        isAtWork.current = false
      })
    },
  }
}
