import { useRouter } from 'expo-router'
import { tabHref } from './openTab'

/** Back to the screen beneath. A screen that was opened first has none, and leads to this tab instead. */
export function useGoBack(home: 'profile' | 'trips' | 'discover' | 'messages' = 'profile'): () => void {
  const router = useRouter()
  return () => (router.canGoBack() ? router.back() : router.replace(tabHref(home)))
}
