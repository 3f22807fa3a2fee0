/*
 * Draws the top of a detail page: a wide picture with a back button and an optional count on it,
 * and the block of titles that follows. The hero undoes the side padding of the page body to reach
 * both edges, whereas the titles stay within that padding.
 */
import { Image, Pressable, StyleSheet, Text, View } from 'react-native'
import { EventCover } from '../covers'
import { Glyph } from '../Glyph'
import { useInsets } from '../screen/insets'
import { palette } from '../theme'
import { RACE_BLUE } from './detailStyles'
import { usePageSide } from './pageSide'

/**
 * Fixed rather than taken from the palette, since it lies on a picture under a dark shade in
 * either theme.
 */
const ON_PICTURE = '#F5F1E8'

/**
 * The fallback cover, chosen by `fallbackIndex`, takes over when `imageUrl` is missing, null or
 * empty.
 */
interface DetailHeroProps {
  imageUrl?: string | null
  fallbackIndex?: number
  onBack: () => void
  count?: string
}

export function DetailHero({ imageUrl, fallbackIndex = 0, onBack, count }: DetailHeroProps) {
  // The back button sits 6 below the top inset but never higher than 48: an inset of 20 leaves it
  // at 48, one of 59 moves it to 65.
  const { top } = useInsets()
  // Used as a negative margin, which cancels the padding only while the parent takes its own from
  // the same hook, as `DetailBody` does.
  const side = usePageSide()
  return (
    <View style={[styles.hero, { marginHorizontal: -side }]}>
      {imageUrl ? (
        <Image aria-hidden source={{ uri: imageUrl }} resizeMode="cover" style={styles.picture} />
      ) : (
        <EventCover fallbackIndex={fallbackIndex} style={styles.picture} />
      )}
      <View style={styles.shade} />
      <Pressable role="button" aria-label="返回" onPress={onBack} style={[styles.back, { top: Math.max(48, top + 6) }]}>
        <Glyph name="chevron-back" size={20} color={ON_PICTURE} />
      </Pressable>
      {count ? (
        <View style={styles.count}>
          <Text style={styles.countLabel}>{count}</Text>
        </View>
      ) : null}
    </View>
  )
}

interface DetailTitleProps {
  kicker: string
  /**
   * Gives the kicker the blue of races; without it the accent colour stays.
   */
  kickerTone?: 'race'
  title: string
  subtitle?: string
}

export function DetailTitle({ kicker, kickerTone, title, subtitle }: DetailTitleProps) {
  return (
    <View style={styles.titleBlock}>
      <Text style={[styles.kicker, kickerTone === 'race' && styles.raceKicker]}>{kicker}</Text>
      <Text role="heading" style={styles.title}>
        {title}
      </Text>
      {subtitle ? <Text style={styles.subtitle}>{subtitle}</Text> : null}
    </View>
  )
}

/**
 * The shade covers the whole picture but lets touches through. The back button and the count come
 * after it in the hero, so they are drawn above it and are not darkened.
 */
const styles = StyleSheet.create({
  hero: { height: 270, overflow: 'hidden', backgroundColor: palette.surfaceRaised },
  picture: { ...StyleSheet.absoluteFill },
  shade: { ...StyleSheet.absoluteFill, backgroundColor: 'rgba(0,0,0,0.2)', pointerEvents: 'none' },
  back: {
    position: 'absolute',
    left: 16,
    width: 44,
    height: 44,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: 22,
    backgroundColor: 'rgba(14,14,14,0.6)',
  },
  count: {
    position: 'absolute',
    right: 16,
    bottom: 14,
    paddingHorizontal: 10,
    paddingVertical: 4,
    borderRadius: 999,
    backgroundColor: 'rgba(0,0,0,0.55)',
  },
  countLabel: { fontSize: 12, color: ON_PICTURE },
  titleBlock: { marginTop: 14, gap: 4 },
  kicker: { fontSize: 12.5, lineHeight: 18, fontWeight: '800', color: palette.accentText },
  raceKicker: { color: RACE_BLUE },
  title: { fontSize: 24, lineHeight: 31, fontWeight: '800', color: palette.text },
  subtitle: { fontSize: 14, lineHeight: 21, color: palette.textSoft },
})
