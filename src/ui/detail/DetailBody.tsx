/*
 * Scrolls the content of a page and lets the caller hold the scroll view through a ref.
 */
import type { ReactNode, Ref } from 'react'
import { ScrollView } from 'react-native'
import { detailStyles } from './detailStyles'
import { usePageSide } from './pageSide'

/** The scrolling part of a detail page, hero first. */
export function DetailBody({ scroll, children }: { scroll?: Ref<ScrollView>; children: ReactNode }) {
  // Listed after the shared body style, so it replaces the fixed padding there.
  const side = usePageSide()
  return (
    <ScrollView ref={scroll} contentContainerStyle={[detailStyles.body, { paddingHorizontal: side }]}>
      {children}
    </ScrollView>
  )
}
