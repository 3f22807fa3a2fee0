/*
 * Draws a bar pinned to the bottom edge of a page, with a title, an optional second line and an
 * optional button. The texts and the button are separate press targets, each with its own handler.
 * The side padding comes from the same hook as that of the page body, so the bar lines up with the
 * content it covers.
 */
import { StyleSheet, Text, View } from 'react-native'
import { usePageInsets } from '../screen/insets'
import { Tappable } from '../Tappable'
import { palette } from '../theme'
import { usePageSide } from './pageSide'

interface ActionBarProps {
  title: string
  body?: string
  /** For a line that names a place on the page: leads there. */
  onPress?: () => void
  /**
   * Without it there is no button at all; with `disabled` the button stays in view in muted
   * colours.
   */
  action?: { label: string; onPress: () => void; disabled?: boolean }
}

/** Stays at the bottom of a page, over the scrolling content. */
export function ActionBar({ title, body, onPress, action }: ActionBarProps) {
  const { bottom } = usePageInsets()
  // Built once and placed in either wrapper below, so the texts look the same whether or not they
  // can be pressed.
  const texts = (
    <>
      <Text style={styles.title}>{title}</Text>
      {body ? <Text style={styles.body}>{body}</Text> : null}
    </>
  )
  // `usePageSide` is a hook: here it runs on every render, but inside one of the conditional
  // branches it would break the order of hooks. The bottom padding adds to the inset, so an inset
  // of 34 gives 44.
  return (
    <View style={[styles.bar, { paddingBottom: bottom + 10, paddingHorizontal: usePageSide() }]}>
      {onPress ? (
        <Tappable onPress={onPress} style={[styles.texts, styles.leading]} dim={0.85}>
          {texts}
        </Tappable>
      ) : (
        <View style={styles.texts}>{texts}</View>
      )}
      {action ? (
        <Tappable
          disabled={action.disabled}
          onPress={action.onPress}
          style={[styles.button, action.disabled && styles.disabled]}
          dim={0.85}
        >
          <Text style={[styles.label, action.disabled && styles.disabledLabel]}>{action.label}</Text>
        </Tappable>
      ) : null}
    </View>
  )
}

const styles = StyleSheet.create({
  bar: {
    position: 'absolute',
    right: 0,
    bottom: 0,
    left: 0,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 14,
    paddingTop: 10,
    borderTopWidth: StyleSheet.hairlineWidth,
    borderTopColor: palette.border,
    backgroundColor: palette.surfaceDeep,
  },
  texts: { flex: 1, gap: 2 },
  leading: { minHeight: 44, justifyContent: 'center' },
  title: { fontSize: 14, lineHeight: 20, fontWeight: '800', color: palette.text },
  body: { fontSize: 12.5, lineHeight: 18, color: palette.textMuted },
  button: {
    minHeight: 44,
    justifyContent: 'center',
    paddingHorizontal: 22,
    paddingVertical: 8,
    borderRadius: 999,
    backgroundColor: palette.accent,
  },
  disabled: { backgroundColor: palette.surfaceRaised },
  label: { fontSize: 14.5, fontWeight: '800', color: palette.onAccent },
  disabledLabel: { color: palette.textMuted },
})
