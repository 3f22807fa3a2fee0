/*
 * Draws the top of the sign-in forms: a fixed brand line, then the title and the text that the
 * caller passes in. Only the title has the heading role, so that screen readers announce it as
 * one.
 */
import { StyleSheet, Text, View } from 'react-native'
import { palette } from '@/ui/theme'

export function SignInHeader({ title, body }: { title: string; body: string }) {
  return (
    <View style={styles.header}>
      <Text style={styles.brand}>Ranvik RANVIK</Text>
      <Text role="heading" style={styles.title}>
        {title}
      </Text>
      <Text style={styles.body}>{body}</Text>
    </View>
  )
}

const styles = StyleSheet.create({
  header: { gap: 6, paddingHorizontal: 4 },
  brand: { fontSize: 12, fontWeight: '800', letterSpacing: 1.2, color: palette.accentText },
  title: { fontSize: 28, lineHeight: 36, fontWeight: '800', color: palette.text },
  body: { fontSize: 14, lineHeight: 21, color: palette.textSoft },
})
