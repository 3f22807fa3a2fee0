import { useFocusEffect, useRouter } from 'expo-router'
import { useCallback } from 'react'

/** Leads back to the tabs, which lie below every page that starts the app; a second set of them would start all twice. */
export default function IndexRedirect() {
  const router = useRouter()
  useFocusEffect(useCallback(() => router.dismissTo('/(tabs)/discover'), [router]))
  return null
}
