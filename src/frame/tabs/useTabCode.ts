import { ctx } from 'expo-router/_ctx'
import { useEffect } from 'react'
import { VISIBLE_TABS } from './tabRoutes'

/** Before that the page that is opening has the network to itself. */
const FETCH_AFTER_MS = 2000

/** What can't be fetched now is asked for again when its tab is opened. */
const fetchTab = async (name: string) => ctx(`./(tabs)/${name}.tsx`)

/** A browser fetches a screen's code when it is opened. The tabs are one press away, so theirs comes before. */
export function useTabCode(): void {
  useEffect(() => {
    const timer = setTimeout(() => {
      for (const { name } of VISIBLE_TABS) fetchTab(name).catch(() => {})
    }, FETCH_AFTER_MS)
    return () => clearTimeout(timer)
  }, [])
}
