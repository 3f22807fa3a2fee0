import type { ReactNode } from 'react'
import { Modal, StyleSheet, View } from 'react-native'

interface FullModalProps {
  visible: boolean
  /** The back key of the phone, Escape in a browser. */
  onBack: () => void
  children: ReactNode
}

/** A transparent layer over the whole screen, the system's bars included, that fades in and out. */
export function FullModal({ visible, onBack, children }: FullModalProps) {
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
        {children}
      </View>
    </Modal>
  )
}

const styles = StyleSheet.create({ layer: { flex: 1, outlineStyle: 'solid', outlineWidth: 0 } })
