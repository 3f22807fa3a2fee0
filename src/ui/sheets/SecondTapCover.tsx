import { useLayoutEffect } from 'react'
import { StyleSheet, View } from 'react-native'
import { create } from '@/platform/store'
import { DOUBLE_TAP_MS } from './doubleTap'

const useClosing = create(() => ({ isRecent: false }))
let timer: ReturnType<typeof setTimeout> | undefined

function noteClosed(): void {
  clearTimeout(timer)
  timer = setTimeout(() => useClosing.setState({ isRecent: false }), DOUBLE_TAP_MS)
  useClosing.setState({ isRecent: true })
}

/** How many sheets and dialogs lie over the page. */
let open = 0

export const isPageCovered = (): boolean => open > 0

/** For everything that lies over the page: what it uncovers takes no taps for a moment, see `SecondTapCover`. */
export function useCoverAfter(isOpen: boolean): void {
  // Before the next drawing, so that nothing is ever uncovered without it.
  useLayoutEffect(() => {
    if (!isOpen) return
    open += 1
    return () => {
      open -= 1
      noteClosed()
    }
  }, [isOpen])
}

/** Takes the taps. Android leaves out a view that shows nothing unless it is told not to. */
export const TapCover = () => <View collapsable={false} style={StyleSheet.absoluteFill} />

/** Lies over the page, and over each modal, for a moment after another one has closed. */
export const SecondTapCover = () => (useClosing(({ isRecent }) => isRecent) ? <TapCover /> : null)
