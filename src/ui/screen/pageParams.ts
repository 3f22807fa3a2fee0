import { useLocalSearchParams } from 'expo-router'
import type { Page, PageValues } from './pages'

/** What the address says. A link may name a parameter twice; then the first one counts. */
export function usePageParams<P extends Page>(): PageValues<P> {
  const params: Record<string, string | string[] | undefined> = useLocalSearchParams()
  return Object.fromEntries(
    Object.entries(params).map(([name, value]) => [name, Array.isArray(value) ? value[0] : value]),
  ) as PageValues<P>
}
