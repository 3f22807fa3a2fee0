import { useFocusEffect, useRouter } from 'expo-router'
import { useCallback } from 'react'
import { type Tab, tabHref } from './openTab'

/** For a page that has nothing to show: leads down to a tab. */
export function ToTab({ name }: { name: Tab }) {
  const router = useRouter()
  useFocusEffect(useCallback(() => router.dismissTo(tabHref(name)), [router, name]))
  return null
}
