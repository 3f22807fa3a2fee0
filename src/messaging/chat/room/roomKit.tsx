/*
 * Draws the parts of a chat page that stand around the messages: the bar with the way back and the
 * group's titles, and the strip that can be pressed. Neither keeps any state. Texts and handlers
 * come in as props, and only the step back is fetched by the bar itself, through a hook.
 */
import { StyleSheet, Text, View } from 'react-native'
import { Glyph, type GlyphName } from '@/ui/Glyph'
import { useGoBack } from '@/ui/screen/goBack'
import { Tappable } from '@/ui/Tappable'
import { palette } from '@/ui/theme'

/**
 * The titles and the icon at the right do the same, so a press on either calls onInfo. Both titles
 * are held to one line, so a long group name is cut off and the bar keeps its height.
 */
export function RoomBar({ title, subtitle, onInfo }: { title: string; subtitle: string; onInfo: () => void }) {
  const goBack = useGoBack('messages')
  return (
    <View style={styles.bar}>
      <IconButton label="返回" icon="chevron-back" onPress={goBack} />
      <Tappable aria-label="群信息" onPress={onInfo} style={styles.titles}>
        <Text numberOfLines={1} style={styles.title}>
          {title}
        </Text>
        <Text numberOfLines={1} style={styles.subtitle}>
          {subtitle}
        </Text>
      </Tappable>
      <IconButton label="群信息" icon="ellipsis-horizontal" onPress={onInfo} />
    </View>
  )
}

/**
 * The glyph has no text of its own, so the label is what a screen reader has to go by.
 */
const IconButton = ({ label, icon, onPress }: { label: string; icon: GlyphName; onPress: () => void }) => (
  <Tappable aria-label={label} onPress={onPress} style={styles.icon}>
    <Glyph name={icon} size={22} color={palette.text} />
  </Tappable>
)

interface StripProps {
  icon: GlyphName
  /**
   * An empty string counts as no label: the text may then wrap.
   */
  label?: string
  text: string
  onPress: () => void
}

/** A strip above or below the messages that leads somewhere. With a label it has one line; the rest stands there. */
export const ChatStrip = ({ icon, label, text, onPress }: StripProps) => (
  <Tappable onPress={onPress} style={styles.strip}>
    <Glyph name={icon} size={16} color={palette.warningText} />
    <Text numberOfLines={label ? 1 : undefined} style={styles.stripText}>
      {label ? <Text style={styles.label}>{label}</Text> : null}
      {text}
    </Text>
    <Glyph name="chevron-forward" size={15} color={palette.textMuted} />
  </Tappable>
)

/**
 * The strip has a minimum height so that it can grow: with lines of 19 and padding of 4 above and
 * below, one line needs 27 and gets 44, two need 46.
 */
const styles = StyleSheet.create({
  bar: {
    minHeight: 56,
    flexDirection: 'row',
    alignItems: 'center',
    paddingHorizontal: 4,
    borderBottomWidth: StyleSheet.hairlineWidth,
    borderBottomColor: palette.border,
    backgroundColor: palette.surfaceDeep,
  },
  icon: { width: 44, height: 44, alignItems: 'center', justifyContent: 'center' },
  titles: { flex: 1, minWidth: 0, minHeight: 48, alignItems: 'center', justifyContent: 'center' },
  title: { fontSize: 16, lineHeight: 22, fontWeight: '800', color: palette.text },
  subtitle: { fontSize: 12, lineHeight: 17, color: palette.textMuted },
  strip: {
    minHeight: 44,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 8,
    paddingVertical: 4,
    paddingHorizontal: 14,
    borderBottomWidth: StyleSheet.hairlineWidth,
    borderBottomColor: palette.border,
    backgroundColor: palette.surface,
  },
  stripText: { flex: 1, fontSize: 13, lineHeight: 19, color: palette.textSoft },
  label: { fontWeight: '700', color: palette.warningText },
})
