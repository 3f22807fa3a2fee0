import { router, useFocusEffect } from 'expo-router'
import { useCallback } from 'react'
import { type Tab, tabHref } from './openTab'

/** For a page that has nothing to show: leads down to a tab. */
export function ToTab({ name }: { name: Tab }) {
  useFocusEffect(useCallback(() => router.dismissTo(tabHref(name)), [name]))
  return null
}
