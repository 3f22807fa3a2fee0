/*
 * Turns a press into a confirmation only after it has been held for the whole duration, while a
 * coloured band fills the button. Pressing in starts the animation, the repeated cue and the timer
 * that completes; letting go earlier stops the timers and runs the band back. The timer, not the
 * animation, decides completion. The stopTimers ref is shared by all of these steps: it is set
 * while a hold runs and null otherwise.
 */
import { useEffect, useRef, useState } from 'react'
import { Animated, Easing, Pressable, StyleSheet, Text, View } from 'react-native'
import { tapFeedback, warningFeedback } from '@/ui/cues'
import { useCarStyles } from '@/ui/screen/inCar'
import { palette } from '@/ui/theme'
import { EARLY_FINISH_HOLD_MS } from './finishRules'

const CUE_EVERY_MS = 1000
const RUN_BACK_MS = 180

interface HoldToConfirmProps {
  label: string
  holdingLabel: string
  disabledLabel?: string
  disabled?: boolean
  durationMs?: number
  onComplete: () => void
}

/** A button that has to be held, for what nobody may do by a tap on a rough road. */
export function HoldToConfirm(props: HoldToConfirmProps) {
  const { label, holdingLabel, disabledLabel = label, disabled = false, durationMs = EARLY_FINISH_HOLD_MS } = props
  const styles = useCarStyles(STYLES)
  // The lazy initialiser creates one Animated.Value for the life of the button, so renders during
  // a hold don't restart the band.
  const [fill] = useState(() => new Animated.Value(0))
  const [isHeld, setIsHeld] = useState(false)
  // Measured at layout, because the band grows in pixels up to it. The text inside the band gets
  // the full width too, so it lies exactly over the text below and is uncovered rather than
  // squeezed.
  const [width, setWidth] = useState(0)
  const stopTimers = useRef<(() => void) | null>(null)
  const text = disabled ? disabledLabel : isHeld ? holdingLabel : label

  // Without this, a button that unmounts during a hold would still call onComplete when its timer
  // fires.
  useEffect(
    () => () => {
      stopTimers.current?.()
      fill.stopAnimation()
    },
    [fill],
  )

  // The native driver can't animate width, so this has to run in JavaScript. A new timing on the
  // same value replaces the one that is running.
  const run = (toValue: number, duration: number, easing: (value: number) => number) =>
    Animated.timing(fill, { toValue, duration, easing, useNativeDriver: false }).start()

  const hold = () => {
    if (disabled) return
    setIsHeld(true)
    tapFeedback()
    // After a completed hold the band stays full, so each new hold has to start it from empty.
    fill.setValue(0)
    run(1, durationMs, Easing.linear)
    // With a duration of 3000 ms the cue comes at the press and again after about 1 and 2 seconds.
    const cues = setInterval(tapFeedback, CUE_EVERY_MS)
    const end = setTimeout(() => {
      // Releasing first empties stopTimers, so the finger lifting afterwards finds nothing to
      // cancel and letGo leaves the band full.
      release()
      warningFeedback()
      props.onComplete()
    }, durationMs)
    stopTimers.current = () => {
      clearInterval(cues)
      clearTimeout(end)
    }
  }

  const release = () => {
    stopTimers.current?.()
    stopTimers.current = null
    setIsHeld(false)
  }

  const letGo = () => {
    // After the end of the hold there is nothing to take back.
    if (!stopTimers.current) return
    release()
    run(0, RUN_BACK_MS, Easing.out(Easing.quad))
  }

  return (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel={text}
      accessibilityHint={`按住 ${Math.round(durationMs / 1000)} 秒确认，松手取消`}
      accessibilityActions={[{ name: 'activate', label }]}
      onAccessibilityAction={() => {
        // A screen reader's activate action can't be held, so it completes at once, and checks
        // disabled for itself.
        if (!disabled) props.onComplete()
      }}
      disabled={disabled}
      onPressIn={hold}
      onPressOut={letGo}
      onLayout={({ nativeEvent }) => setWidth(nativeEvent.layout.width)}
      style={[styles.button, disabled && styles.disabled]}
    >
      <Text style={styles.label}>{text}</Text>
      <Animated.View
        aria-hidden
        style={[styles.band, { width: fill.interpolate({ inputRange: [0, 1], outputRange: [0, width] }) }]}
      >
        <View style={[styles.bandText, { width }]}>
          <Text style={[styles.label, styles.labelOnBand]}>{text}</Text>
        </View>
      </Animated.View>
    </Pressable>
  )
}

const STYLES = StyleSheet.create({
  button: {
    minHeight: 56,
    justifyContent: 'center',
    borderRadius: 16,
    borderWidth: 1,
    borderColor: palette.danger,
    backgroundColor: palette.surfaceRaised,
    overflow: 'hidden',
    userSelect: 'none',
  },
  disabled: { opacity: 0.55, borderColor: palette.borderStrong },
  band: {
    position: 'absolute',
    left: 0,
    top: 0,
    bottom: 0,
    overflow: 'hidden',
    backgroundColor: palette.danger,
    pointerEvents: 'none',
  },
  bandText: { flex: 1, justifyContent: 'center' },
  label: { paddingHorizontal: 16, color: palette.text, fontSize: 16, fontWeight: '700', textAlign: 'center' },
  labelOnBand: { color: palette.onAccent },
})
