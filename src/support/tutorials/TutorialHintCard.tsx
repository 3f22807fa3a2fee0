/*
 * Picks one tutorial for a given place in the app and links to it, in one of two shapes. The list
 * and the seen marks come from useTutorials, pickForPlacement chooses the item, and seenStateOf
 * decides the shape. A seen tutorial shrinks to a one-line link for going through it again, while
 * the others get the full card with thumbnail and teaser.
 */
import { router } from 'expo-router'
import { Pressable, StyleSheet, Text, View } from 'react-native'
import { Glyph } from '@/ui/Glyph'
import { Tappable } from '@/ui/Tappable'
import { palette } from '@/ui/theme'
import { pickForPlacement, seenStateOf } from './seenMarks'
import { TutorialThumb } from './TutorialThumb'
import { teaserOf } from './tutorialTexts'
import { tutorialHref, useTutorials } from './useTutorials'

type Placement = 'messages_empty' | 'messages_owner' | 'trips_empty'

/** Offers the tutorial for a place where somebody may not know how to go on. */
export function TutorialHintCard({ placement }: { placement: Placement }) {
  const { list, seen } = useTutorials()
  const item = list && pickForPlacement(list.items, placement)
  // Waits for the marks as well as the item: without them a tutorial already seen could first
  // appear as the large card and then shrink.
  if (!item || !seen) return null
  const open = () => router.push(tutorialHref(item.id))

  // Only 'seen' gets the small link; 'updated' goes on to the large card, just as 'new' does.
  if (seenStateOf(item, seen) === 'seen') {
    return (
      <Pressable role="link" onPress={open} style={styles.link}>
        <Glyph name="refresh" size={14} color={palette.textMuted} />
        <Text numberOfLines={1} style={styles.linkText}>{`再看一遍：${item.title}`}</Text>
      </Pressable>
    )
  }
  return (
    <Tappable aria-label={`${teaserOf(item)}：${item.title}`} onPress={open} style={styles.card}>
      <TutorialThumb item={item} width={88} />
      <View style={styles.texts}>
        <Text style={styles.teaser}>{teaserOf(item)}</Text>
        <Text numberOfLines={2} style={styles.title}>
          {item.title}
        </Text>
      </View>
      <Glyph name="chevron-forward" size={16} color={palette.textMuted} />
    </Tappable>
  )
}

const styles = StyleSheet.create({
  link: { minHeight: 44, flexDirection: 'row', alignItems: 'center', justifyContent: 'center', gap: 6 },
  linkText: { flexShrink: 1, fontSize: 13, lineHeight: 19, color: palette.textMuted },
  card: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12,
    padding: 10,
    borderRadius: 14,
    borderWidth: 1,
    borderColor: palette.accent,
    backgroundColor: palette.accentSoft,
  },
  texts: { flex: 1, gap: 2 },
  teaser: { fontSize: 12.5, lineHeight: 18, color: palette.accentText },
  title: { fontSize: 14, lineHeight: 20, fontWeight: '700', color: palette.text },
})
