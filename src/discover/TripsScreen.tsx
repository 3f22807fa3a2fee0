import { Pressable } from 'react-native'
import { useAuthStore } from '@/accounts/session/authStore'
import { useWorkbenchStore } from '@/events/workbenchStore'
import { ConsentRequiredNotice } from '@/frame/consent/ConsentNotices'
import { usePrivacyStore } from '@/frame/consent/privacyStore'
import { ScreenHeader } from '@/ui/covers'
import { AppScreen, EmptyState, LoginRequiredNotice, Panel, StatusTag } from '@/ui/screenKit'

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
  const { events, eventsStatus, eventsError, selectedEventId, selectEvent } = useWorkbenchStore()
  if (events.length === 0) {
    if (eventsStatus === 'loading' || eventsStatus === 'idle') return null
    return (
      <EmptyState icon="map-outline" title="还没有行程" body={eventsError ?? '加入活动后，你的行程会显示在这里。'} />
    )
  }
  return events.map(({ eventId, name, location }) => {
    const selected = eventId === selectedEventId
    return (
      <Pressable
        key={eventId}
        accessibilityRole="radio"
        accessibilityState={{ checked: selected }}
        onPress={() => selectEvent(eventId)}
      >
        <Panel
          title={name}
          subtitle={location}
          icon="flag-outline"
          headerAction={selected ? <StatusTag label="当前活动" /> : undefined}
        />
      </Pressable>
    )
  })
}
