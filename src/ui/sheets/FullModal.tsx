import { usePathname } from 'expo-router'
import { type ReactNode, useEffect, useEffectEvent, useState } from 'react'
import { Modal, StyleSheet, View } from 'react-native'
import { holdBrowserBack } from '@/platform/screen/backKey'
import { DOUBLE_TAP_MS } from './doubleTap'
import { SecondTapCover, TapCover, useCoverAfter } from './SecondTapCover'

export interface FullModalProps {
  visible: boolean
  /** What a screen reader calls it. */
  name: string
  /** The back key of the phone; a browser's own back button, and Escape. */
  onBack: () => void
  children: ReactNode
  /** Lies over the children, inside the same modal. */
  overlay?: ReactNode
  /** Whether the overlay shows something just now: a screen reader then leaves the children alone. */
  covered?: boolean
  /** "none" for content that brings its own entrance. */
  animation?: 'fade' | 'none'
  /** What is asked, for a modal that asks one thing after another. */
  subject?: unknown
}

function useTakesTaps(subject: unknown): boolean {
  const [settled, setSettled] = useState<unknown>()
  useEffect(() => {
    const timer = setTimeout(() => setSettled(subject), DOUBLE_TAP_MS)
    return () => clearTimeout(timer)
  }, [subject])
  return settled === subject
}

/** A browser's back button is for what lies on top, not for the page below. */
function useBrowserBack(visible: boolean, onBack: () => void): void {
  const path = usePathname()
  const back = useEffectEvent(onBack)
  useEffect(() => (visible ? holdBrowserBack(path, () => back()) : undefined), [visible, path])
}

/** A transparent layer over the whole screen, the system's bars included. */
export function FullModal(props: FullModalProps) {
  const { visible, name, onBack, children, overlay, covered = false, animation = 'fade', subject = true } = props
  const takesTaps = useTakesTaps(visible && subject)
  useCoverAfter(visible)
  useBrowserBack(visible, onBack)
  return (
    <Modal
      visible={visible}
      aria-label={name}
      transparent
      animationType={animation}
      statusBarTranslucent
      navigationBarTranslucent
      onRequestClose={onBack}
    >
      {/* A browser moves the focus to the first thing that takes it; a link or button would look chosen. */}
      <View tabIndex={-1} style={styles.layer}>
        <View style={styles.layer} aria-hidden={covered || undefined}>
          {children}
        </View>
        {overlay}
        {takesTaps ? <SecondTapCover /> : <TapCover />}
      </View>
    </Modal>
  )
}

const styles = StyleSheet.create({ layer: { flex: 1, outlineStyle: 'solid', outlineWidth: 0 } })
