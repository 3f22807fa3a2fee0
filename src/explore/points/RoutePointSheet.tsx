/*
 * Shows one point of a route in a bottom sheet: name, distances, tags, tip, facts, introduction
 * and photos. The same parts serve two situations: by default a large photo pager opens the sheet,
 * while with textFirst the words lead and thumbnails follow. The sheet works out its content width
 * once and hands it down, for the size of the photos and for judging how long the introduction is.
 * What the user has expanded or scrolled to is kept in the small components and ends with the
 * sheet.
 */
import { type ReactNode, useState } from 'react'
import { Pressable, ScrollView, StyleSheet, Text, useWindowDimensions, View } from 'react-native'
import { formatDistanceM } from '@/events/eventFormats'
import { InfoRows } from '@/ui/detailKit'
import { Glyph } from '@/ui/Glyph'
import { palette } from '@/ui/screenKit'
import { BottomSheet } from '@/ui/sheets/BottomSheet'
import { PointPhotoView } from './PointPhotoView'
import { PointSymbol } from './PointSymbol'
import { PointTags } from './PointTags'
import type { PointPhoto, PointTexts } from './pointRecords'
import { introNeedsExpand, introParagraphs, pointInfoRows, pointMeta } from './pointTexts'
import { RequiredTag } from './RequiredTag'

interface RoutePointSheetProps {
  /** Null shows nothing. */
  point: PointTexts | null
  /**
   * Called by the sheet itself and by the close button in the head. The caller has to set the
   * point to null, as nothing here hides the sheet.
   */
  onClose: () => void
  /** On the way the words come first, the photos as small pictures after them. */
  textFirst?: boolean
  /**
   * Metres between the user and the point; null, also the default, leaves this part out.
   */
  awayM?: number | null
  /**
   * Comes last, below the introduction and any thumbnails.
   */
  footer?: ReactNode
}

const INTRO_LINES = 4
/**
 * Equals the introduction's font size, as a Chinese character is about as wide as its type is
 * high. Change both together.
 */
const CHARACTER_PX = 14.5
/**
 * Taken off the width on both sides, and used again by the photo pager to reach out to the sheet's
 * edge.
 */
const SIDE_PX = 24
const PHOTO_GAP = 8
const WIDEST_SHEET = 560

/** Everything about one place of a route. */
export const RoutePointSheet = ({ point, ...props }: RoutePointSheetProps) =>
  point ? <Sheet key={point.name} {...props} point={point} /> : null

/**
 * Mounted under the point's name as key, so another point starts with its text folded and its
 * first photo in view.
 */
function Sheet({
  point,
  onClose,
  textFirst = false,
  awayM = null,
  footer,
}: RoutePointSheetProps & { point: PointTexts }) {
  // On a window 390 wide this gives 342, so the pager's photos are 320 wide and a line holds about
  // 23 characters. From 560 on it stays at 512.
  const width = Math.min(useWindowDimensions().width, WIDEST_SHEET) - 2 * SIDE_PX
  const away = awayM === null ? null : formatDistanceM(awayM)
  // A part that is missing is filtered out before joining, so no dot is left standing alone.
  const distances = [formatDistanceM(point.alongM), away && `离你 ${away}`].filter(Boolean).join(' · ')
  return (
    <BottomSheet name={point.name} visible onClose={onClose} buttons={null}>
      {textFirst ? null : <PhotoPager photos={point.photos} width={Math.min(width - PHOTO_GAP, 320)} />}
      <View style={styles.head}>
        <PointSymbol size={30} symbol={point.symbol} required={point.checkin === 'required'} />
        <View style={styles.names}>
          <Text role="heading" numberOfLines={2} style={styles.name}>
            {point.name}
          </Text>
          {distances ? <Text style={styles.muted}>{distances}</Text> : null}
        </View>
        {point.checkin === 'required' ? <RequiredTag /> : null}
        <Pressable role="button" aria-label="关闭" onPress={onClose} style={styles.close}>
          <Glyph name="close" size={20} color={palette.textMuted} />
        </Pressable>
      </View>
      <PointTags tags={pointMeta(point)} />
      {point.tip ? (
        <View style={styles.tip}>
          <Glyph name="bulb-outline" size={17} color={palette.accentText} />
          <Text style={styles.tipText}>{point.tip}</Text>
        </View>
      ) : null}
      <InfoRows rows={pointInfoRows(point)} />
      <Introduction text={point.intro} charsPerLine={width / CHARACTER_PX} />
      {textFirst ? <Thumbnails photos={point.photos} width={width} /> : null}
      {footer}
    </BottomSheet>
  )
}

/**
 * Folded, it shows only the first paragraph, cut to four lines if need be; unfolded, all of them.
 * There is no way back until the sheet is opened again.
 */
function Introduction({ text, charsPerLine }: { text: string; charsPerLine: number }) {
  const [isExpanded, setExpanded] = useState(false)
  const paragraphs = introParagraphs(text)
  // Judged on all paragraphs, since the button is the only way to those after the first. It must
  // therefore be true whenever a later paragraph is hidden.
  const isCut = !isExpanded && introNeedsExpand(paragraphs, charsPerLine, INTRO_LINES)
  return (
    <>
      {(isExpanded ? paragraphs : paragraphs.slice(0, 1)).map((paragraph) => (
        <Text key={paragraph} numberOfLines={isCut ? INTRO_LINES : undefined} style={styles.intro}>
          {paragraph}
        </Text>
      ))}
      {isCut ? (
        <Pressable role="button" onPress={() => setExpanded(true)} style={styles.expand}>
          <Text style={styles.expandLabel}>展开全文</Text>
        </Pressable>
      ) : null}
    </>
  )
}

function PhotoPager({ photos, width }: { photos: readonly PointPhoto[]; width: number }) {
  const [index, setIndex] = useState(0)
  // Nothing at this index, as with an empty list, means that no pager is drawn.
  const [current] = photos.slice(index)
  if (!current) return null
  // The count appears only with several photos. Caption and credit belong to the photo in view,
  // and empty parts are filtered out below.
  const note = [
    photos.length > 1 && `${index + 1} / ${photos.length}`,
    current.caption,
    current.credit && `图：${current.credit}`,
  ]
  return (
    <View style={styles.pager}>
      <ScrollView
        horizontal
        showsHorizontalScrollIndicator={false}
        snapToInterval={width + PHOTO_GAP}
        decelerationRate="fast"
        scrollEventThrottle={32}
        onScroll={({ nativeEvent }) => {
          // One step is a photo and its gap. With 320 and 8 an offset of 164 is half a step and
          // already rounds to the second photo, so the note changes midway.
          const passed = Math.round(nativeEvent.contentOffset.x / (width + PHOTO_GAP))
          // Bouncing past either end gives offsets below zero or beyond the last photo; the limits
          // keep the index on a real one.
          setIndex(Math.max(0, Math.min(photos.length - 1, passed)))
        }}
        style={styles.photos}
        contentContainerStyle={{ gap: PHOTO_GAP, paddingHorizontal: SIDE_PX }}
      >
        {photos.map(({ url }) => (
          <PointPhotoView key={url} url={url} style={[styles.photo, { width, height: width * 0.6 }]} />
        ))}
      </ScrollView>
      <Text style={styles.muted}>{note.filter(Boolean).join(' · ')}</Text>
    </View>
  )
}

/**
 * Small pictures in a row; a tap shows that one large above them, and a tap on the large one folds
 * it away.
 */
function Thumbnails({ photos, width }: { photos: readonly PointPhoto[]; width: number }) {
  // The address of the enlarged photo, or null. Tapping another thumbnail simply replaces it, so
  // at most one is large.
  const [large, setLarge] = useState<string | null>(null)
  if (photos.length === 0) return null
  return (
    <View style={styles.pager}>
      {large ? (
        <Pressable role="button" aria-label="收起大图" onPress={() => setLarge(null)}>
          <PointPhotoView url={large} style={[styles.photo, { width: '100%', height: width * 0.66 }]} />
        </Pressable>
      ) : null}
      <ScrollView horizontal showsHorizontalScrollIndicator={false} contentContainerStyle={{ gap: PHOTO_GAP }}>
        {photos.map(({ url }) => (
          <Pressable key={url} role="button" aria-label="看大图" onPress={() => setLarge(url)}>
            <PointPhotoView url={url} style={styles.thumbnail} />
          </Pressable>
        ))}
      </ScrollView>
    </View>
  )
}

/**
 * The close button is 44 square to be easy to hit, though its icon is only 20. The icon would sit
 * 12 from the edge; the margin of -10 brings it to 2, nearly in line with the content below.
 */
const styles = StyleSheet.create({
  pager: { gap: 6 },
  // Up to the sheet's edge, where the next one looks out.
  photos: { marginHorizontal: -SIDE_PX },
  photo: { borderRadius: 14, backgroundColor: palette.surfaceRaised },
  thumbnail: { width: 84, height: 62, borderRadius: 10, backgroundColor: palette.surfaceRaised },
  head: { flexDirection: 'row', alignItems: 'center', gap: 12 },
  names: { flex: 1, gap: 1 },
  name: { fontSize: 18, lineHeight: 25, fontWeight: '800', color: palette.text },
  muted: { fontSize: 12.5, lineHeight: 18, color: palette.textMuted },
  close: { width: 44, height: 44, marginRight: -10, alignItems: 'center', justifyContent: 'center' },
  tip: { flexDirection: 'row', gap: 10, padding: 12, borderRadius: 12, backgroundColor: palette.accentSoft },
  tipText: { flex: 1, fontSize: 14, lineHeight: 21, color: palette.text },
  intro: { fontSize: 14.5, lineHeight: 24, color: palette.textSoft },
  expand: { minHeight: 44, justifyContent: 'center', alignSelf: 'flex-start' },
  expandLabel: { fontSize: 14, lineHeight: 20, fontWeight: '700', color: palette.accentText },
})
