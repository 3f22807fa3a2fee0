import type { ReactNode } from 'react'
import { Animated, Keyboard, KeyboardAvoidingView, Pressable, ScrollView, StyleSheet, View } from 'react-native'
import { isTyping } from '@/platform/screen/typing'
import { useCarStyles } from '../screen/inCar'
import { useInsets } from '../screen/insets'
import { useIsLying } from '../screen/useIsLying'
import { palette } from '../theme'
import { FullModal, type FullModalProps } from './FullModal'
import { useEntrance } from './useEntrance'

interface BottomSheetProps extends Omit<FullModalProps, 'onBack'> {
  /** A press outside the sheet; also the back key, unless `onBack` takes it. */
  onClose: () => void
  onBack?: () => void
  /** Something was typed that closing loses: while one still types, a press outside hides the keyboard alone. */
  hasTyped?: boolean
  /** What the press outside is called. */
  closeLabel?: string
  /** Stay in reach of the thumb when the rest has to scroll; on a phone that lies they stand beside it. */
  buttons: ReactNode
}

/** In a browser the press would take the cursor out of a field before anybody can ask whether it stands there. */
const leavesCursor = { onMouseDown: (press: { preventDefault: () => void }) => press.preventDefault() }

/** A question that slides up from the bottom of the screen. */
export function BottomSheet(props: BottomSheetProps) {
  const { onClose, onBack = onClose, closeLabel = '关闭', hasTyped, children, buttons, ...modal } = props
  const pressOutside = () => (hasTyped && isTyping() ? Keyboard.dismiss() : onClose())
  return (
    <FullModal {...modal} onBack={onBack}>
      <Pressable
        {...leavesCursor}
        style={STYLES.backdrop}
        accessibilityRole="button"
        accessibilityLabel={closeLabel}
        onPress={pressOutside}
      />
      <Sheet buttons={buttons}>{children}</Sheet>
    </FullModal>
  )
}

function Sheet({ children, buttons }: Pick<BottomSheetProps, 'children' | 'buttons'>) {
  const styles = useCarStyles(STYLES)
  const { top, bottom } = useInsets()
  const isLying = useIsLying() && buttons !== null
  const entrance = useEntrance()
  const translateY = entrance.interpolate({ inputRange: [0, 1], outputRange: [160, 0] })
  return (
    <KeyboardAvoidingView behavior="padding" style={[styles.area, { marginTop: top + 28 }]} pointerEvents="box-none">
      <Animated.View
        style={[styles.sheet, isLying && styles.wide, { paddingBottom: bottom + 16, transform: [{ translateY }] }]}
      >
        <View style={styles.grabBar} />
        <View style={isLying ? styles.beside : styles.below}>
          <ScrollView
            style={isLying ? styles.side : styles.body}
            contentContainerStyle={styles.content}
            keyboardShouldPersistTaps="handled"
            alwaysBounceVertical={false}
          >
            {children}
          </ScrollView>
          <View style={[styles.buttons, isLying && styles.sideButtons]}>{buttons}</View>
        </View>
      </Animated.View>
    </KeyboardAvoidingView>
  )
}

const STYLES = StyleSheet.create({
  backdrop: { ...StyleSheet.absoluteFill, backgroundColor: 'rgba(0, 0, 0, 0.55)' },
  area: { flex: 1, justifyContent: 'flex-end', alignItems: 'center' },
  sheet: {
    width: '100%',
    maxWidth: 560,
    maxHeight: '100%',
    borderTopLeftRadius: 24,
    borderTopRightRadius: 24,
    backgroundColor: palette.surface,
  },
  grabBar: {
    alignSelf: 'center',
    width: 36,
    height: 4,
    marginTop: 10,
    marginBottom: 6,
    borderRadius: 2,
    backgroundColor: palette.borderStrong,
  },
  wide: { maxWidth: 800 },
  below: { flexShrink: 1 },
  beside: { flexShrink: 1, flexDirection: 'row' },
  side: { flex: 1 },
  sideButtons: { width: '42%', justifyContent: 'center', paddingLeft: 0 },
  // The margin keeps a text that has to scroll off the buttons.
  body: { flexGrow: 0, flexShrink: 1, marginBottom: 12 },
  content: { gap: 10, paddingHorizontal: 24, paddingTop: 12, paddingBottom: 8 },
  buttons: { gap: 8, paddingHorizontal: 24 },
})
