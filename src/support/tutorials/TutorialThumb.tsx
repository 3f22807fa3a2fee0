/*
 * Draws the preview of a tutorial: its cover, or a glyph for its kind where there is none, with a
 * badge in the corner. The caller sets only the width and the height follows at 16:9, so a width
 * of 112 gives 63.
 */
import { Image, StyleSheet, Text, View } from 'react-native'
import { Glyph, type GlyphName } from '@/ui/Glyph'
import { palette } from '@/ui/theme'
import type { TutorialItem, TutorialKind } from './tutorial'
import { badgeOf } from './tutorialTexts'

/**
 * Typed over TutorialKind, so a new kind doesn't compile without a glyph.
 */
const GLYPHS: Record<TutorialKind, GlyphName> = {
  article: 'document-text-outline',
  images: 'images-outline',
  audio: 'musical-notes-outline',
  video: 'play',
}

/**
 * Hidden from screen readers, as the rows and cards around it have labels of their own. The disc
 * is drawn only over a video's cover; without a cover the glyph is the play sign already.
 */
export const TutorialThumb = ({ item, width }: { item: TutorialItem; width: number }) => (
  <View aria-hidden style={[styles.box, { width }]}>
    {item.coverUrl ? (
      <>
        <Image source={{ uri: item.coverUrl }} style={styles.cover} />
        {item.kind === 'video' ? (
          <View style={styles.disc}>
            <Glyph name="play" size={14} color="#FFFFFF" />
          </View>
        ) : null}
      </>
    ) : (
      <Glyph name={GLYPHS[item.kind]} size={24} color={palette.textMuted} />
    )}
    <Text style={styles.badge}>{badgeOf(item)}</Text>
  </View>
)

/**
 * The cover lies absolutely in the box, so it takes no room from the centred disc, and overflow
 * clips it to the round corners.
 */
const styles = StyleSheet.create({
  box: {
    aspectRatio: 16 / 9,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: 10,
    overflow: 'hidden',
    backgroundColor: palette.surfaceRaised,
  },
  cover: { ...StyleSheet.absoluteFill, width: '100%', height: '100%' },
  disc: {
    width: 30,
    height: 30,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: 15,
    backgroundColor: 'rgba(11, 11, 11, 0.55)',
  },
  badge: {
    position: 'absolute',
    right: 4,
    bottom: 4,
    paddingHorizontal: 5,
    paddingVertical: 1,
    borderRadius: 5,
    overflow: 'hidden',
    fontSize: 10.5,
    lineHeight: 15,
    fontWeight: '700',
    fontVariant: ['tabular-nums'],
    color: '#FFFFFF',
    backgroundColor: 'rgba(11, 11, 11, 0.72)',
  },
})
