import { StyleSheet, Text, View } from 'react-native'
import { palette } from '../theme'

const TONES = {
  ok: { stripe: palette.success, title: palette.successText },
  muted: { stripe: palette.borderStrong, title: palette.textSoft },
  warn: { stripe: palette.warning, title: palette.warningText },
}

interface BannerProps {
  title: string
  body?: string
  tone?: keyof typeof TONES
}

/** A message that belongs to the page. */
export function Banner({ title, body, tone = 'warn' }: BannerProps) {
  const colors = TONES[tone] ?? TONES.warn
  return (
    <View style={styles.banner}>
      <View style={[styles.stripe, { backgroundColor: colors.stripe }]} />
      <Text style={[styles.title, { color: colors.title }]}>{title}</Text>
      {body ? <Text style={styles.body}>{body}</Text> : null}
    </View>
  )
}

const styles = StyleSheet.create({
  banner: {
    marginTop: 14,
    gap: 4,
    paddingLeft: 17,
    paddingRight: 14,
    paddingVertical: 12,
    overflow: 'hidden',
    borderRadius: 14,
    backgroundColor: palette.hairlineSoft,
  },
  stripe: { position: 'absolute', top: 0, bottom: 0, left: 0, width: 3 },
  title: { fontSize: 13.5, lineHeight: 20, fontWeight: '800' },
  body: { fontSize: 13, lineHeight: 19, color: palette.textSoft },
})
