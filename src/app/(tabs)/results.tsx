import { useFocusEffect, useRouter } from 'expo-router'
import { useCallback } from 'react'
import { tabHref } from '@/ui/screen/openTab'

/** Links of earlier versions lead here. The way back from the archive is the tab beneath it. */
export default function LegacyResultsRedirect() {
  const router = useRouter()
  useFocusEffect(
    useCallback(() => {
      router.navigate(tabHref('trips'))
      router.push('/results-archive')
    }, [router]),
  )
  return null
}
