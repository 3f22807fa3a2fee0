import { useEffect, useState } from 'react'
import { Animated, Easing } from 'react-native'
import { platformName } from '@/platform/buildSettings'

/** Runs from 0 to 1 when its component appears, for sheets that slide in. */
export function useEntrance(): Animated.Value {
  const [value] = useState(() => new Animated.Value(0))
  useEffect(() => {
    const easing = Easing.out(Easing.cubic)
    Animated.timing(value, { toValue: 1, duration: 220, easing, useNativeDriver: platformName !== 'web' }).start()
  }, [value])
  return value
}
