/*
 * Draws a message box with a coloured stripe at its left edge, an optional glyph beside the title
 * and an optional text below. The tone picks one pair of colours, which the stripe, glyph and
 * title share out.
 */
import { StyleSheet, Text, View } from 'react-native'
import { Glyph, type GlyphName } from '../Glyph'
import { palette } from '../theme'

const TONES = {
  ok: { stripe: palette.success, title: palette.successText },
  muted: { stripe: palette.borderStrong, title: palette.textSoft },
  warn: { stripe: palette.warning, title: palette.warningText },
}

interface BannerProps {
  title: string
  glyph?: GlyphName
  body?: string
  tone?: keyof typeof TONES
}

/** A message that belongs to the page. */
export function Banner({ title, glyph, body, tone = 'warn' }: BannerProps) {
  // The default in the parameters covers only `undefined`. A tone that is not in the table at run
  // time, such as null, ends up as `warn` here.
  const colors = TONES[tone] ?? TONES.warn
  return (
    <View style={styles.banner}>
      <View style={[styles.stripe, { backgroundColor: colors.stripe }]} />
      <View style={styles.head}>
        {glyph ? <Glyph name={glyph} size={16} color={colors.title} /> : null}
        <Text style={[styles.title, { color: colors.title }]}>{title}</Text>
      </View>
      {body ? <Text style={styles.body}>{body}</Text> : null}
    </View>
  )
}

/**
 * The stripe is positioned absolutely and takes no room, so the left padding makes up for it: 3
 * for the stripe and 14 as on the right.
 */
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
  head: { flexDirection: 'row', alignItems: 'center', gap: 6 },
  title: { flexShrink: 1, fontSize: 13.5, lineHeight: 20, fontWeight: '800' },
  body: { fontSize: 13, lineHeight: 19, color: palette.textSoft },
})
