/*
 * Gives a button that steps once for a tap and keeps stepping while it is held. A long press sets
 * `isHeld`, which starts the interval in `useRepeat`; lifting the finger clears it, and the
 * effect's cleanup stops the timer.
 */
import { useEffect, useEffectEvent, useState } from 'react'
import { StyleSheet } from 'react-native'
import { Glyph, type GlyphName } from '@/ui/Glyph'
import { Tappable } from '@/ui/Tappable'
import { tp } from './toolPalette'

const LONG_PRESS_MS = 350
const STEP_MS = 90

/** Steps again and again while it is on. */
export function useRepeat(isOn: boolean, everyMs: number, onStep: () => void): void {
  // Lets the timer call the newest `onStep` without being a dependency. Callers pass a new
  // function on each drawing, which would otherwise restart the interval after every step.
  const step = useEffectEvent(onStep)
  useEffect(() => {
    if (!isOn) return
    const timer = setInterval(() => step(), everyMs)
    return () => clearInterval(timer)
  }, [isOn, everyMs])
}

interface RepeatButtonProps {
  icon: GlyphName
  label: string
  onStep: () => void
}

/** One step for a tap, and one after another while it is held. */
export function RepeatButton({ icon, label, onStep }: RepeatButtonProps) {
  const [isHeld, setHeld] = useState(false)
  // The first repeat comes one interval after the long press, at about 350 + 90 = 440 ms.
  useRepeat(isHeld, STEP_MS, onStep)
  return (
    <Tappable
      aria-label={label}
      delayLongPress={LONG_PRESS_MS}
      onPress={onStep}
      onLongPress={() => setHeld(true)}
      onPressOut={() => setHeld(false)}
      style={styles.button}
      dim={0.5}
    >
      <Glyph name={icon} size={24} color={tp.text} />
    </Tappable>
  )
}

const styles = StyleSheet.create({
  button: { alignSelf: 'stretch', height: 48, alignItems: 'center', justifyContent: 'center' },
})
