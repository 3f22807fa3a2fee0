import type { ReactNode } from 'react'
import { Modal, StyleSheet, View } from 'react-native'

export interface FullModalProps {
  visible: boolean
  /** The back key of the phone, Escape in a browser. */
  onBack: () => void
  children: ReactNode
  /** Lies over the children, inside the same modal. */
  overlay?: ReactNode
  /** Whether the overlay shows something just now: a screen reader then leaves the children alone. */
  covered?: boolean
}

/** A transparent layer over the whole screen, the system's bars included, that fades in and out. */
export function FullModal({ visible, onBack, children, overlay, covered = false }: FullModalProps) {
  return (
    <Modal
      visible={visible}
      transparent
      animationType="fade"
      statusBarTranslucent
      navigationBarTranslucent
      onRequestClose={onBack}
    >
      {/* A browser moves the focus to the first thing that takes it; a link or button would look chosen. */}
      <View tabIndex={-1} style={styles.layer}>
        <View style={styles.layer} importantForAccessibility={covered ? 'no-hide-descendants' : 'auto'}>
          {children}
        </View>
        {overlay}
      </View>
    </Modal>
  )
}

const styles = StyleSheet.create({ layer: { flex: 1, outlineStyle: 'solid', outlineWidth: 0 } })
