import { type ReactNode, useEffect } from 'react'
import { Keyboard, StyleSheet, View } from 'react-native'

interface LockedProps {
  /** The fields are being sent. */
  isLocked: boolean
  /** The space between the fields: as large as in what is around them, by default a page. */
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
