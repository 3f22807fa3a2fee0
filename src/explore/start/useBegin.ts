import { router, useNavigation } from 'expo-router'
import { useRef, useState } from 'react'
import type { SignedInUser } from '@/session/authSession'
import { tapFeedback } from '@/ui/cues'
import { appAlert } from '@/ui/dialogs/dialogs'
import { isActivityOver } from '../trip/activityOver'
import type { ExploreTrip } from '../trip/exploreTrip'
import { scopeAllowed, type UploadScope } from '../trip/uploadScope'
import { useExploreTripStore } from '../tripStore'
import { tellActivityIsOver } from './tellActivityIsOver'
import { askForTrip, useLatestTrip } from './useTrip'

const mayBegin = (trip: ExploreTrip) => trip.canStart && !isActivityOver(trip)

/**
 * Begins the journey, by the route as the operator has it now: they may have changed it while the user was on the way to
 * its start. Without network the phone's copy counts.
 */
export function useBegin(copy: ExploreTrip, chosen: UploadScope, user: SignedInUser) {
  const navigation = useNavigation()
  const known = useLatestTrip(copy, user)
  const [scope, setScope] = useState(chosen)
  const [isChoosing, setChoosing] = useState(false)
  const [isAsking, setAsking] = useState(false)
  /** The button stays in reach until the journey's page has come: a second tap is no second start. */
  const hasBegun = useRef(false)

  function hasSetOff(trip: ExploreTrip, by: UploadScope): boolean {
    if (isActivityOver(trip)) tellActivityIsOver()
    else if (!trip.canStart) appAlert('现在开始不了', trip.startBlockReason ?? '现在还不能出发')
    else if (!scopeAllowed(by, trip.minUploadScope)) setChoosing(true)
    else if (useExploreTripStore.getState().start({ ...trip, activeJourney: null }, by)) return true
    else appAlert('现在开始不了', '可能还有一段旅程没结束，或者上一段的数据没传完。回到路线详情看看。')
    return false
  }

  async function latest(): Promise<ExploreTrip> {
    setAsking(true)
    const asked = await askForTrip(copy.routeId, user)
    setAsking(false)
    return asked ?? known
  }

  async function begin(by = scope): Promise<void> {
    if (hasBegun.current) return
    hasBegun.current = true
    tapFeedback()
    const trip = mayBegin(known) ? known : await latest()
    hasBegun.current = navigation.isFocused() && hasSetOff(trip, by)
    if (hasBegun.current) router.replace('/explore-trip')
  }

  return {
    scope,
    isAsking,
    begin: () => void begin(),
    /** More must be uploaded by now than was chosen. */
    scopeSheet: {
      visible: isChoosing,
      last: scope,
      minimum: known.minUploadScope,
      onCancel: () => setChoosing(false),
      onContinue: (next: UploadScope) => {
        setChoosing(false)
        setScope(next)
        void begin(next)
      },
    },
  }
}
