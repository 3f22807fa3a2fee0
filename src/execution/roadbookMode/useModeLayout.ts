import { useState } from 'react'
import { type LayoutChangeEvent, useWindowDimensions } from 'react-native'
import { isTablet } from '@/ui/screen/isTablet'

/** How many boxes are shown. */
export const SLOTS = 3
const WIDE_FROM = 700
/** Where the speed, the distances and the compass have less together, the compass gives way to the figures. */
const LEAST_FOR_COMPASS = 165
/** On a lower phone a banner above the boxes would cost them their words. */
const ROOMY_FROM = 800
const BOX_HEIGHT_UNMEASURED = 120
const HIGHEST_BOX = 200
/** On a tablet the boxes fill the height that they have. */
const HIGHEST_TABLET_BOX = 420

interface Measured {
  height: number
  landscape: boolean
}

/** What the window and the measured parts give to the boxes and instruments. */
export function useModeLayout(hasRoadbook: boolean) {
  const { width, height } = useWindowDimensions()
  const landscape = width > height
  const [stack, setStack] = useState<Measured | null>(null)
  const [area, setArea] = useState<Measured | null>(null)

  /** What was measured before the phone was turned says nothing any more. */
  const heightOf = (measured: Measured | null) => (measured?.landscape === landscape ? measured.height : null)
  const measure =
    (keep: (measured: Measured) => void) =>
    ({ nativeEvent }: LayoutChangeEvent) =>
      keep({ height: Math.floor(nativeEvent.layout.height), landscape })

  const stackHeight = heightOf(stack)
  const areaHeight = heightOf(area)
  const tablet = isTablet({ width, height })
  const hasCompass = !landscape || tablet || stackHeight === null || stackHeight >= LEAST_FOR_COMPASS
  const wide = hasRoadbook && (landscape || width >= WIDE_FROM)
  const highest = tablet ? HIGHEST_TABLET_BOX : HIGHEST_BOX
  return {
    landscape,
    tablet,
    wide,
    /** The phone stands upright, with no height to spare. */
    low: hasRoadbook && !wide && height < ROOMY_FROM,
    hasCompass,
    rowHeight: stackHeight === null ? 0 : Math.max(0, (stackHeight - 6) / (hasCompass ? 3 : 2)),
    boxHeight: areaHeight === null ? BOX_HEIGHT_UNMEASURED : Math.min(highest, Math.floor((areaHeight - 12) / SLOTS)),
    bannersHeight: Math.round(height * 0.4),
    onStackLayout: measure(setStack),
    onAreaLayout: measure(setArea),
  }
}

export type ModeLayout = ReturnType<typeof useModeLayout>
