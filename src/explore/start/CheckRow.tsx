/*
 * Draws a label on the left and a coloured state on the right, with a second line below for a hint
 * and a button where there is one. The tone alone decides the icon and the colour, so callers pass
 * meaning and no styling. The row keeps no state: whatever it shows comes from its props.
 */
import { StyleSheet, Text, View } from 'react-native'
import { Glyph, type GlyphName } from '@/ui/Glyph'
import { palette } from '@/ui/screenKit'
import { Tappable } from '@/ui/Tappable'

export interface CheckRowProps {
  label: string
  tone: 'ok' | 'warn' | 'bad' | 'muted'
  value: string
  /**
   * Null, undefined and an empty text count the same: without an action as well, the second line
   * isn't drawn.
   */
  hint?: string | null
  action?: { label: string; onPress: () => void } | null
}

/**
 * Typed as a Record over the tones, so that a new tone doesn't compile until it has its icon and
 * colour here.
 */
const TONES: Record<CheckRowProps['tone'], { icon: GlyphName; color: string }> = {
  ok: { icon: 'checkmark-circle', color: palette.successText },
  warn: { icon: 'alert-circle', color: palette.warningText },
  bad: { icon: 'close-circle', color: palette.dangerText },
  muted: { icon: 'ellipse', color: palette.textMuted },
}

/** One thing that is looked at before a trip, as a row of a `ListGroup`. */
export function CheckRow({ label, tone, value, hint, action }: CheckRowProps) {
  // The muted tone draws its dot at 8 instead of 16. The hint's Text is kept even when only an
  // action is given, since its flex pushes the button to the right edge.
  const { icon, color } = TONES[tone]
  return (
    <View style={styles.row}>
      <View style={styles.line}>
        <Text style={styles.label}>{label}</Text>
        <View style={styles.state}>
          <Glyph name={icon} size={tone === 'muted' ? 8 : 16} color={color} />
          <Text numberOfLines={2} style={[styles.value, { color }]}>
            {value}
          </Text>
        </View>
      </View>
      {hint || action ? (
        <View style={styles.line}>
          <Text style={styles.hint}>{hint}</Text>
          {action ? (
            <Tappable aria-label={`${label}：${action.label}`} onPress={action.onPress} style={styles.action}>
              <Text style={styles.actionLabel}>{action.label}</Text>
            </Tappable>
          ) : null}
        </View>
      ) : null}
    </View>
  )
}

const styles = StyleSheet.create({
  row: {
    gap: 6,
    paddingHorizontal: 14,
    paddingVertical: 12,
    borderBottomWidth: StyleSheet.hairlineWidth,
    borderBottomColor: palette.border,
  },
  line: { flexDirection: 'row', alignItems: 'center', gap: 12 },
  label: { fontSize: 14, lineHeight: 20, color: palette.text },
  state: { flex: 1, flexDirection: 'row', alignItems: 'center', justifyContent: 'flex-end', gap: 6 },
  value: { flexShrink: 1, textAlign: 'right', fontSize: 13.5, lineHeight: 19, fontWeight: '600' },
  hint: { flex: 1, fontSize: 12.5, lineHeight: 18, color: palette.textMuted },
  action: {
    minHeight: 44,
    justifyContent: 'center',
    paddingHorizontal: 16,
    borderRadius: 12,
    borderWidth: 1,
    borderColor: palette.borderStrong,
  },
  actionLabel: { fontSize: 13.5, lineHeight: 19, fontWeight: '700', color: palette.accentText },
})
