import { router, useFocusEffect } from 'expo-router'
import { useCallback } from 'react'
import { tabHref } from '@/ui/screen/openTab'

/** Links of earlier versions lead here. The way back from the archive is the tab beneath it. */
export default function LegacyResultsRedirect() {
  useFocusEffect(
    useCallback(() => {
      router.navigate(tabHref('trips'))
      router.push('/results-archive')
    }, []),
  )
  return null
}
