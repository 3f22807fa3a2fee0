/*
 * Draws one tutorial as a tappable row with thumbnail, title, a tag for its seen state and, if
 * there is one, the summary. It keeps no state: the caller passes the marks and decides what a
 * press does, so one page can push the tutorial where another replaces itself with it.
 */
import { StyleSheet, Text, View } from 'react-native'
import { palette, SmallTag } from '@/ui/screenKit'
import { Tappable } from '@/ui/Tappable'
import { type SeenState, seenStateOf } from './seenMarks'
import { TutorialThumb } from './TutorialThumb'
import type { TutorialItem } from './tutorial'
import { badgeOf } from './tutorialTexts'

interface TutorialRowProps {
  item: TutorialItem
  /** Null until the marks were read. */
  seen: readonly string[] | null
  onPress: () => void
}

/**
 * Typed over SeenState, so a further state doesn't compile until it has a label.
 */
const TAGS: Record<SeenState, string> = { seen: '已看', new: '新', updated: '有更新' }

export function TutorialRow({ item, seen, onPress }: TutorialRowProps) {
  // Null while the marks are unread; no tag is drawn then, rather than a wrong 新 on something
  // already seen.
  const state = seen && seenStateOf(item, seen)
  return (
    <Tappable aria-label={`${item.title}，${badgeOf(item)}`} onPress={onPress} style={styles.row} dim={0.7}>
      <TutorialThumb item={item} width={112} />
      <View style={styles.texts}>
        <View style={styles.top}>
          <Text numberOfLines={2} style={styles.title}>
            {item.title}
          </Text>
          {state ? <SmallTag tone={state === 'seen' ? 'muted' : 'accent'} label={TAGS[state]} /> : null}
        </View>
        {item.summary ? (
          <Text numberOfLines={2} style={styles.summary}>
            {item.summary}
          </Text>
        ) : null}
      </View>
    </Tappable>
  )
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', gap: 12, paddingVertical: 12 },
  texts: { flex: 1, gap: 4 },
  top: { flexDirection: 'row', alignItems: 'flex-start', gap: 8 },
  title: { flex: 1, fontSize: 14.5, lineHeight: 20, fontWeight: '700', color: palette.text },
  summary: { fontSize: 12.5, lineHeight: 18, color: palette.textMuted },
})
