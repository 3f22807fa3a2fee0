import { type ReactNode, useRef } from 'react'
import { View } from 'react-native'
import { monotonicNow } from '@/platform/monotonicClock'

const SECOND_TAP_MS = 1000

interface SingleTapProps {
  navigation: { isFocused: () => boolean }
  children: ReactNode
}

/**
 * A page that was just left lies under the finger until the next one is drawn. The second tap of a double tap would
 * open that one again, or go back two pages.
 */
export function SingleTap({ navigation, children }: SingleTapProps) {
  const missedAt = useRef<number | null>(null)
  function isSecondTap(): boolean {
    if (navigation.isFocused()) missedAt.current = null
    else missedAt.current ??= monotonicNow()
    // Not for long: a dialog of a page further down has to stay within reach.
    return missedAt.current !== null && monotonicNow() - missedAt.current < SECOND_TAP_MS
  }
  return (
    <View style={{ flex: 1 }} onStartShouldSetResponderCapture={isSecondTap}>
      {children}
    </View>
  )
}
