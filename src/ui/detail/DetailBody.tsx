import type { ReactNode } from 'react'
import { ScrollView } from 'react-native'
import { detailStyles } from './detailStyles'
import { usePageSide } from './pageSide'

/** The scrolling part of a detail page, hero first. */
export function DetailBody({ children }: { children: ReactNode }) {
  const side = usePageSide()
  return <ScrollView contentContainerStyle={[detailStyles.body, { paddingHorizontal: side }]}>{children}</ScrollView>
}
