/*
 * Chooses what the trip screen shows to a signed-in user: the running trip, or a notice when there
 * is none or it has ended. Journey reads the trip and the journey from the shared store, once
 * useOwnTrips says that this user's stored trips are read, and hands both to TripPage.
 */
import { router } from 'expo-router'
import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import type { SignedInUser } from '@/session/authSession'
import { SignedInOnly } from '@/ui/SignedInOnly'
import { InCar } from '@/ui/screen/inCar'
import { openTab } from '@/ui/screen/openTab'
import { AppScreen, EmptyState, PrimaryButton } from '@/ui/screenKit'
import { useExploreTripStore } from '../tripStore'
import { useOwnTrips } from '../useStoredTrips'
import { TripPage } from './TripPage'

/** Where a journey is walked or driven. */
export const ExploreTripScreen = () => (
  <SignedInOnly notice="登录后才能走探索路线。">{(user) => <Journey user={user} />}</SignedInOnly>
)

function Journey({ user }: { user: SignedInUser }) {
  const isRead = useOwnTrips(user.userId)
  const trip = useExploreTripStore((state) => state.trip)
  const journey = useExploreTripStore((state) => state.journey)
  // Until the store has been read, an empty trip means nothing yet. Without this blank screen the
  // notice that no journey is running could flash up before a stored one appears.
  if (!isRead) return <AppScreen hideAuthButton />
  if (!trip || !journey) {
    return (
      <Alone>
        <EmptyState
          icon="trail-sign-outline"
          title="没有正在走的旅程"
          body="在路线详情里点「出发」，开始一段探索旅程。"
          action={<PrimaryButton label="去发现页挑路线" icon="compass-outline" onPress={() => openTab('discover')} />}
        />
      </Alone>
    )
  }
  if (journey.status === 'finished') {
    return (
      <Alone>
        <EmptyState
          icon="flag-outline"
          title={trip.routeName}
          body={journey.finish?.isFromElsewhere ? '这段旅程已经在别处结束，这里不再记录了。' : '这段旅程已经结束了。'}
          action={
            <PrimaryButton label="看成绩" icon="ribbon-outline" onPress={() => router.replace('/explore-result')} />
          }
        />
      </Alone>
    )
  }
  // The key ties the page to one journey. When another begins, React builds the page anew, so no
  // local state of the last one is carried over.
  return (
    <InCar value>
      <TripPage key={journey.clientJourneyId} trip={trip} journey={journey} user={user} />
    </InCar>
  )
}

const Alone = ({ children }: { children: ReactNode }) => (
  <AppScreen hideAuthButton compactTop>
    <View style={styles.alone}>{children}</View>
  </AppScreen>
)

const styles = StyleSheet.create({ alone: { marginTop: 24 } })
