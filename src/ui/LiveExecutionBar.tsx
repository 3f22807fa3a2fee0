/*
 * Draws a one-line-per-text bar pinned over its container, with a dot, two texts and a pill. The
 * caller owns the state: it passes the texts, the place and what a press does. The bar is a single
 * button, so the pill only looks like one and has no handler of its own.
 */
import { StyleSheet, Text, View } from 'react-native'
import { Glyph } from './Glyph'
import { Tappable } from './Tappable'
import { palette } from './theme'

/** What a run tells of itself; urgent when the driver has to act. */
export interface LiveBarStatus {
  /**
   * Second line of the bar; a screen reader hears it between the title and the action.
   */
  status: string
  urgent: boolean
}

interface LiveExecutionBarProps {
  /**
   * Distance from the container's lower edge; the caller has to leave room for what lies below.
   */
  bottom: number
  title: string
  text: LiveBarStatus
  /**
   * Words on the pill, also spoken at the end of the bar's label.
   */
  action?: string
  onPress: () => void
}

/** Floats above the tab bar while a run is under way; the whole bar leads back to it, or to what it needs. */
export function LiveExecutionBar({ bottom, title, text, action = '回到路书', onPress }: LiveExecutionBarProps) {
  // Colours the border and the dot alone; the pill keeps the accent colour even when urgent.
  const tint = text.urgent ? palette.warning : palette.accent
  return (
    <View style={[styles.place, { bottom }]}>
      <Tappable
        accessibilityLabel={`${title} ${text.status}，${action}`}
        style={[styles.bar, { borderColor: tint }]}
        dim={0.85}
        onPress={onPress}
      >
        <View style={[styles.dot, { backgroundColor: tint }]} />
        <View style={styles.texts}>
          <Text numberOfLines={1} style={styles.title}>
            {title}
          </Text>
          <Text numberOfLines={1} style={styles.status}>
            {text.status}
          </Text>
        </View>
        <View style={styles.pill}>
          <Text style={styles.pillLabel}>{action}</Text>
          <Glyph name="chevron-forward" size={14} color={palette.onAccent} />
        </View>
      </Tappable>
    </View>
  )
}

/**
 * `box-none` lets touches through the placing view itself, while the bar inside still takes them.
 */
const styles = StyleSheet.create({
  place: { position: 'absolute', left: 12, right: 12, pointerEvents: 'box-none' },
  bar: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 10,
    paddingVertical: 8,
    paddingLeft: 14,
    paddingRight: 8,
    borderRadius: 18,
    borderWidth: 1,
    backgroundColor: palette.dialog,
  },
  dot: { width: 10, height: 10, borderRadius: 5 },
  texts: { flex: 1 },
  title: { color: palette.text, fontSize: 14, fontWeight: '700' },
  status: { color: palette.textSoft, fontSize: 12 },
  pill: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 2,
    minHeight: 36,
    paddingLeft: 14,
    paddingRight: 10,
    borderRadius: 18,
    backgroundColor: palette.accent,
  },
  pillLabel: { color: palette.onAccent, fontSize: 13, fontWeight: '700' },
})
