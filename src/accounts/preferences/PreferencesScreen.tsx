/*
 * Sends a signed-in user to the onboarding or the preferences page, and shows others a notice to
 * sign in.
 */
import { SignedInOnly } from '@/ui/SignedInOnly'
import { Onboarding } from './Onboarding'
import { PreferencesPage } from './PreferencesPage'

export const PreferencesScreen = ({ onboarding }: { onboarding: boolean }) => (
  <SignedInOnly notice="登录后可以设置出行偏好。">
    {(user) => (onboarding ? <Onboarding user={user} /> : <PreferencesPage user={user} />)}
  </SignedInOnly>
)
