import { Pressable, StyleSheet, View } from 'react-native'
import { ConsentRequiredNotice } from '@/consent/ConsentNotices'
import { usePrivacyStore } from '@/consent/privacyStore'
import { chooseEvent } from '@/events/chooseEvent'
import { useWorkbenchStore } from '@/events/workbenchStore'
import { useAuthStore } from '@/session/authStore'
import { ScreenHeader } from '@/ui/covers'
import { useOpenTab } from '@/ui/screen/openTab'
import { AppScreen, EmptyState, LoginRequiredNotice, Panel, SecondaryButton, StatusTag } from '@/ui/screenKit'

/** The user's events. The selected one is what a drive is recorded for. */
export function TripsScreen() {
  const browsing = usePrivacyStore((state) => state.status === 'browse')
  const signedIn = useAuthStore((state) => state.session !== null)
  return (
    <AppScreen>
      <ScreenHeader title="行程" />
      {browsing ? <ConsentRequiredNotice what="行程" /> : signedIn ? <MyEvents /> : <LoginRequiredNotice />}
    </AppScreen>
  )
}

function MyEvents() {
  const { events, eventsStatus, eventsError, selectedEventId } = useWorkbenchStore()
  const openTab = useOpenTab()
  if (events.length === 0) {
    if (eventsStatus === 'loading' || eventsStatus === 'idle') return null
    return eventsStatus === 'error' ? (
      <EmptyState
        icon="cloud-offline-outline"
        title="行程没有加载出来"
        body={eventsError ?? ''}
        action={<LoadAgain />}
      />
    ) : (
      <EmptyState icon="map-outline" title="还没有行程" body="加入活动后，你的行程会显示在这里。" />
    )
  }
  return (
    <>
      {eventsStatus === 'error' ? (
        <Panel title="行程没有更新" icon="cloud-offline-outline" subtitle={eventsError ?? ''}>
          <LoadAgain />
        </Panel>
      ) : null}
      {events.map(({ eventId, name, location }) => {
        const selected = eventId === selectedEventId
        return (
          <View key={eventId} style={styles.event}>
            <Pressable role="radio" aria-checked={selected} onPress={() => chooseEvent(eventId)}>
              <Panel
                title={name}
                subtitle={location}
                icon="flag-outline"
                headerAction={selected ? <StatusTag label="当前活动" /> : undefined}
              />
            </Pressable>
            {selected ? <SecondaryButton label="路书" icon="map-outline" onPress={() => openTab('events')} /> : null}
          </View>
        )
      })}
    </>
  )
}

function LoadAgain() {
  const token = useAuthStore((state) => state.session?.accessToken)
  const loadEvents = useWorkbenchStore((state) => state.loadEvents)
  return <SecondaryButton label="重新加载" icon="refresh-outline" onPress={() => void (token && loadEvents(token))} />
}

const styles = StyleSheet.create({
  event: { gap: 8 },
})
