import { useRouter } from 'expo-router'

/**
 * Leads to a tab from anywhere. A screen above the tabs makes way for it: pushed on top, the tab would come with a
 * second frame of tabs, and everything would start twice.
 */
export function useOpenTab(): (name: 'discover' | 'trips' | 'messages' | 'profile' | 'events' | 'capture') => void {
  const router = useRouter()
  return (name) => (router.canDismiss() ? router.dismissTo(`/(tabs)/${name}`) : router.push(`/(tabs)/${name}`))
}
