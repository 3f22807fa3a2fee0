import { SignedInOnly } from '@/accounts/SignedInOnly'
import { Onboarding } from './Onboarding'
import { PreferencesPage } from './PreferencesPage'

/** Another user starts on a page of their own. */
export const PreferencesScreen = ({ onboarding }: { onboarding: boolean }) => (
  <SignedInOnly notice="登录后可以设置出行偏好。">
    {(user) =>
      onboarding ? <Onboarding key={user.userId} user={user} /> : <PreferencesPage key={user.userId} user={user} />
    }
  </SignedInOnly>
)
