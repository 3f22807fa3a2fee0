/*
 * Draws a centred spinner in the accent colour, with a text beneath it only when one is given; an
 * empty string counts as none and leaves no gap.
 */
import { ActivityIndicator, StyleSheet, Text, View } from 'react-native'
import { palette } from '../theme'

/** In place of what is on its way. */
export const Loading = ({ text }: { text?: string }) => (
  <View style={styles.loading}>
    <ActivityIndicator color={palette.accent} />
    {text ? <Text style={styles.text}>{text}</Text> : null}
  </View>
)

const styles = StyleSheet.create({
  loading: { alignItems: 'center', gap: 10, paddingVertical: 24 },
  text: { textAlign: 'center', fontSize: 13.5, lineHeight: 20, color: palette.textMuted },
})
