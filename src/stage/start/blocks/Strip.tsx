import { StyleSheet, Text, View } from 'react-native'
import { fixedDarkPalette as dark } from '@/ui/theme'

const TONES = {
  ok: { color: dark.success, title: dark.successText, tint: 'rgba(63, 191, 127, 0.14)' },
  warn: { color: dark.warning, title: dark.warningText, tint: 'rgba(242, 181, 68, 0.14)' },
  danger: { color: dark.danger, title: dark.dangerText, tint: 'rgba(230, 83, 75, 0.16)' },
  info: { color: '#5A96FF', title: '#A9C7FF', tint: 'rgba(90, 150, 255, 0.14)' },
}

export interface StripContent {
  tone: keyof typeof TONES
  title: string
  note: string | null
}

/** A line about the start that can be read from the driver's seat. */
export function Strip({ tone, title, note }: StripContent) {
  const { color, title: titleColor, tint } = TONES[tone]
  return (
    <View style={[styles.strip, { borderColor: color, backgroundColor: tint }]}>
      <Text style={[styles.title, { color: titleColor }]}>{title}</Text>
      {note ? <Text style={styles.note}>{note}</Text> : null}
    </View>
  )
}

const styles = StyleSheet.create({
  strip: { gap: 2, paddingHorizontal: 14, paddingVertical: 10, borderRadius: 14, borderWidth: 1 },
  title: { fontSize: 17, lineHeight: 24, fontWeight: '800' },
  note: { fontSize: 13, lineHeight: 19, color: dark.textSoft, fontVariant: ['tabular-nums'] },
})
