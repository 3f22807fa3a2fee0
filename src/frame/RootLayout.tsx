/*
 * Mounts what surrounds the screens and decides by the consent status which parts may run. Loading
 * the module registers the handler for a change of user before any component renders. Frame then
 * renders inside OneTabOnly, so its effects and hosts don't start while the app is open in another
 * tab. Its first effect loads the consent status; a change to that status mounts or unmounts
 * workers and screens, and agreement also starts the hydration of the session.
 */
import { Stack } from 'expo-router'
import { StatusBar } from 'expo-status-bar'
import { useEffect } from 'react'
import { View } from 'react-native'
import { SafeAreaProvider } from 'react-native-safe-area-context'
import { PrivacyGateHost } from '@/consent/PrivacyGateHost'
import { PermissionRationaleHost } from '@/consent/permissions/PermissionRationaleHost'
import { PolicyReaderHost } from '@/consent/policies/PolicyReader'
import { usePrivacyStore } from '@/consent/privacyStore'
import { OrganizerEndWatcher } from '@/execution/finish/OrganizerEndWatcher'
import { setWindowBackground } from '@/platform/screen/windowBackground'
import { changeUserBy, useAuthStore } from '@/session/authStore'
import { ContactSheetHost } from '@/support/contact/ContactSheetHost'
import { AppUpdateHost } from '@/support/updates/AppUpdateHost'
import { AppDialogHost } from '@/ui/dialogs/AppDialogHost'
import { Browsing } from '@/ui/screen/browsing'
import { SecondTapCover } from '@/ui/sheets/SecondTapCover'
import { isDarkTheme, palette } from '@/ui/theme'
import { OneTabOnly } from './OneTabOnly'
import { ScreenBoundary } from './ScreenBoundary'
import { SingleTap } from './SingleTap'
import { UnderStorageWarning } from './StorageWarning'
import { AppStateDiagnostics } from './workers/AppStateDiagnostics'
import { BackgroundSync } from './workers/BackgroundSync'
import { CheckKeeper } from './workers/CheckKeeper'
import { ExploreWorker } from './workers/ExploreWorker'
import { NotificationBootstrap } from './workers/NotificationBootstrap'
import { PendingToolOpener } from './workers/PendingToolOpener'
import { ScreenKeeper } from './workers/ScreenKeeper'
import { SystemAppearanceWatcher } from './workers/SystemAppearanceWatcher'

// A sign-in for an ended session that turns out to be another user's is a sign-out as well.
changeUserBy(async (change) => {
  // Loaded only once a change of user comes up. A failed import becomes null, and the optional
  // call below then answers false instead of rejecting.
  const signingOut = await import('@/support/signingOut/signOut').catch(() => null)
  return signingOut?.leave(change) ?? false
})

/**
 * The frame above all screens. Nothing that needs consent is mounted before it was given: the screens come with
 * the agreement or with browse mode, the workers with the agreement alone.
 */
export const RootLayout = () => (
  <OneTabOnly>
    <Frame />
  </OneTabOnly>
)

function Frame() {
  const status = usePrivacyStore((state) => state.status)
  const agreed = status === 'agreed'
  // In browse mode agreed is false and entered true: the Stack mounts with Browsing set to true,
  // while BackgroundSync and the other workers behind agreed stay out. With a status besides these
  // two, both are false and a plain background takes the place of the screens.
  const entered = agreed || status === 'browse'

  useEffect(() => {
    void usePrivacyStore.getState().load()
    // A failure to colour the window is swallowed, as nothing rendered here depends on it.
    setWindowBackground(palette.bg).catch(() => {})
  }, [])

  useEffect(() => {
    // Read through getState rather than subscribed to, so this runs when agreed changes and not on
    // each change of the store. isHydrated prevents a second hydration when agreement is given
    // anew or Frame mounts again.
    const { isHydrated, hydrate } = useAuthStore.getState()
    if (agreed && !isHydrated) void hydrate()
  }, [agreed])

  return (
    <SafeAreaProvider>
      {agreed && <BackgroundSync />}
      {agreed && <ExploreWorker />}
      {agreed && <AppStateDiagnostics />}
      {agreed && <ScreenKeeper />}
      {agreed && <CheckKeeper />}
      {agreed && <PendingToolOpener />}
      {agreed && <NotificationBootstrap />}
      {entered && <SystemAppearanceWatcher />}
      <StatusBar style={isDarkTheme ? 'light' : 'dark'} />
      {entered ? (
        <UnderStorageWarning>
          <Browsing value={!agreed}>
            <Stack
              screenOptions={{ headerShown: false, contentStyle: { backgroundColor: palette.bg } }}
              screenLayout={({ children, navigation }) => (
                <SingleTap navigation={navigation}>
                  <ScreenBoundary>{children}</ScreenBoundary>
                </SingleTap>
              )}
            />
          </Browsing>
        </UnderStorageWarning>
      ) : (
        <View style={{ flex: 1, backgroundColor: palette.bg }} />
      )}
      <OrganizerEndWatcher />
      <PrivacyGateHost />
      <PolicyReaderHost />
      {entered && <ContactSheetHost />}
      <PermissionRationaleHost />
      <AppDialogHost />
      {agreed && <AppUpdateHost />}
      <SecondTapCover />
    </SafeAreaProvider>
  )
}
