import { type ReactNode, useEffect } from 'react'
import { Keyboard, StyleSheet, View } from 'react-native'

interface LockedProps {
  /** What stands in the fields is on its way. */
  isLocked: boolean
  /** Between them, as around them; as in a page where nothing is said. */
  gap?: number
  children: ReactNode
}

/** The fields of a form, which hold still while they are being sent. */
export function Locked({ isLocked, gap = 16, children }: LockedProps) {
  useEffect(() => {
    if (isLocked) Keyboard.dismiss()
  }, [isLocked])
  return (
    <View aria-busy={isLocked} style={[{ gap }, isLocked && styles.locked]}>
      {children}
    </View>
  )
}

const styles = StyleSheet.create({ locked: { pointerEvents: 'none', opacity: 0.6 } })
