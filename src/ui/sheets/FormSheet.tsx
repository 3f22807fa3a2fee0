/*
 * Shows a form in a sheet that rises from the bottom over a dimmed page. The modal part owns the
 * backdrop and the back key, and mounts its children only while it is visible; the sheet part,
 * placed inside by the caller, draws the head and the scrolling body. Because the sheet is mounted
 * anew at each opening, its entrance and any state kept in the form start over as well. Both parts
 * only report a wish to close: the caller has to turn `visible` off.
 */
import type { ReactNode } from 'react'
import {
  Animated,
  KeyboardAvoidingView,
  Pressable,
  ScrollView,
  StyleSheet,
  Text,
  useWindowDimensions,
  View,
} from 'react-native'
import { Glyph } from '../Glyph'
import { useInsets } from '../screen/insets'
import { palette } from '../theme'
import { FullModal } from './FullModal'
import { useEntrance } from './useEntrance'

interface FormSheetModalProps {
  visible: boolean
  /** What a screen reader calls it. */
  name: string
  /**
   * Called by a press on the backdrop and handed to `FullModal` as its `onBack`.
   */
  onClose: () => void
  /** Has a `FormSheet` in it. */
  children: ReactNode
}

/** What of the screen's height a sheet takes at most: the page behind it stays in sight. */
const MOST_OF_SCREEN = 0.88

/** A form that slides up over the page. What it holds begins anew with each opening. */
export const FormSheetModal = ({ visible, name, onClose, children }: FormSheetModalProps) => (
  <FullModal name={name} visible={visible} onBack={onClose}>
    <Pressable role="button" aria-label="关闭表单" style={styles.backdrop} onPress={onClose} />
    {visible ? children : null}
  </FullModal>
)

interface FormSheetProps {
  title: string
  subtitle?: string
  /**
   * Called by the cross in the head alone. The modal has its own `onClose`, so a caller passes a
   * handler to both.
   */
  onClose: () => void
  children: ReactNode
}

/**
 * The head stays put while the body scrolls. Its area covers the whole modal, and `box-none` lets
 * presses beside the sheet through to the backdrop.
 */
export function FormSheet({ title, subtitle, onClose, children }: FormSheetProps) {
  // Added to the padding of the scrolled content, so the last field can be scrolled clear of the
  // lower edge.
  const { bottom } = useInsets()
  // Read through the hook so that the limit follows a rotation: a height of 800 allows a sheet of
  // 704.
  const { height } = useWindowDimensions()
  // The sheet starts 160 below its place and is 80 below it when the entrance is at 0.5.
  const translateY = useEntrance().interpolate({ inputRange: [0, 1], outputRange: [160, 0] })
  return (
    <KeyboardAvoidingView behavior="padding" style={styles.area} pointerEvents="box-none">
      <Animated.View style={[styles.sheet, { maxHeight: height * MOST_OF_SCREEN, transform: [{ translateY }] }]}>
        <View style={styles.head}>
          <View style={styles.titles}>
            <Text role="heading" numberOfLines={1} style={styles.title}>
              {title}
            </Text>
            {subtitle ? <Text style={styles.subtitle}>{subtitle}</Text> : null}
          </View>
          <Pressable role="button" aria-label="关闭" onPress={onClose} style={styles.close}>
            <Glyph name="close" size={22} color={palette.textMuted} />
          </Pressable>
        </View>
        <ScrollView
          style={styles.body}
          contentContainerStyle={[styles.content, { paddingBottom: bottom + 16 }]}
          keyboardShouldPersistTaps="handled"
          alwaysBounceVertical={false}
        >
          {children}
        </ScrollView>
      </Animated.View>
    </KeyboardAvoidingView>
  )
}

/**
 * `flexShrink` on the sheet and its body lets them give way when the keyboard's padding takes
 * room; the body then scrolls, and the head keeps its size.
 */
const styles = StyleSheet.create({
  backdrop: { ...StyleSheet.absoluteFill, backgroundColor: 'rgba(0, 0, 0, 0.55)' },
  area: { flex: 1, justifyContent: 'flex-end', alignItems: 'center' },
  sheet: {
    width: '100%',
    maxWidth: 560,
    flexShrink: 1,
    borderTopLeftRadius: 24,
    borderTopRightRadius: 24,
    backgroundColor: palette.surface,
  },
  head: {
    flexDirection: 'row',
    alignItems: 'flex-start',
    gap: 8,
    paddingLeft: 20,
    paddingRight: 8,
    paddingTop: 14,
    paddingBottom: 12,
    borderBottomWidth: StyleSheet.hairlineWidth,
    borderBottomColor: palette.border,
  },
  titles: { flex: 1, gap: 2, paddingTop: 6 },
  title: { fontSize: 18, lineHeight: 25, fontWeight: '800', color: palette.text },
  subtitle: { fontSize: 12.5, lineHeight: 18, color: palette.textMuted },
  close: { width: 44, height: 44, alignItems: 'center', justifyContent: 'center' },
  body: { flexGrow: 0, flexShrink: 1 },
  content: { gap: 14, paddingHorizontal: 20, paddingTop: 14 },
})
