/*
 * Turns the page's onboarding parameter into a boolean: only the text '1' counts as true.
 */
import { PreferencesScreen } from '@/accounts/preferences/PreferencesScreen'
import { usePageParams } from '@/ui/screen/pageParams'

export default function PreferencesRoute() {
  const { onboarding } = usePageParams<'/preferences'>()
  return <PreferencesScreen onboarding={onboarding === '1'} />
}
