/*
 * Draws something that looks like a search field but takes no typing: a press pushes the
 * `/discover-search` route, where the query is entered. The label is both the visible text and the
 * name that screen readers announce.
 */
import { router } from 'expo-router'
import { Pressable, StyleSheet, Text } from 'react-native'
import { Glyph } from '@/ui/Glyph'
import { CARD, palette } from '@/ui/theme'

/** Looks like a field, and leads to the page where one searches. */
export const SearchBox = ({ label }: { label: string }) => (
  <Pressable role="searchbox" aria-label={label} onPress={() => router.push('/discover-search')} style={styles.search}>
    <Glyph name="search" size={18} color={palette.textMuted} />
    <Text style={styles.text}>{label}</Text>
  </Pressable>
)

const styles = StyleSheet.create({
  search: {
    minHeight: 48,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 10,
    paddingHorizontal: 14,
    paddingVertical: 8,
    borderRadius: 14,
    ...CARD,
  },
  text: { flex: 1, fontSize: 14.5, color: palette.textMuted },
})
