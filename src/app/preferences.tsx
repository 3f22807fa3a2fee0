import { useLocalSearchParams } from 'expo-router'
import { PreferencesScreen } from '@/accounts/preferences/PreferencesScreen'

export default function PreferencesRoute() {
  const { onboarding } = useLocalSearchParams<'/preferences'>()
  return <PreferencesScreen onboarding={onboarding === '1'} />
}
