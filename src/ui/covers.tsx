import { type ReactNode, useId, useState } from 'react'
import {
  Image,
  type ImageSourcePropType,
  type ImageStyle,
  type LayoutChangeEvent,
  type StyleProp,
  StyleSheet,
  Text,
  type TextStyle,
  View,
  type ViewStyle,
} from 'react-native'
import Svg, { Defs, LinearGradient, Rect, Stop } from 'react-native-svg'
import desertPicture from '../../assets/home-desert-offroad.png'
import motorcyclePicture from '../../assets/home-motorcycle-scenic.png'
import { palette } from './theme'
import { CONDENSED } from './typefaces'

const BUILT_IN_PICTURES: ImageSourcePropType[] = [motorcyclePicture, desertPicture]

/** The picture that replaces a missing cover. Neighbours in a list alternate when each passes its position. @public */
export const fallbackEventImage = (index: number): ImageSourcePropType =>
  BUILT_IN_PICTURES[Math.abs(index) % BUILT_IN_PICTURES.length] as ImageSourcePropType

/** For large figures: stage codes, ranks, result times, countdowns. */
export const DISPLAY_NUMBER: TextStyle = { fontFamily: CONDENSED, fontWeight: '700' }

interface EventCoverProps {
  coverImageUrl?: string | null
  fallbackIndex: number
  style?: StyleProp<ViewStyle>
  imageStyle?: StyleProp<ImageStyle>
  children?: ReactNode
}

/** A cover picture that fills its box, with the children on top. */
export function EventCover({ coverImageUrl, fallbackIndex, style, imageStyle, children }: EventCoverProps) {
  const [attempt, setAttempt] = useState({ url: coverImageUrl, failed: false })
  if (attempt.url !== coverImageUrl) setAttempt({ url: coverImageUrl, failed: false })
  const remote = coverImageUrl && !attempt.failed ? coverImageUrl : null
  return (
    <View style={[styles.cover, style]}>
      <Image
        aria-hidden
        source={remote ? { uri: remote } : fallbackEventImage(fallbackIndex)}
        onError={remote ? () => setAttempt({ url: remote, failed: true }) : undefined}
        resizeMode="cover"
        style={[styles.picture, imageStyle]}
      />
      {children}
    </View>
  )
}

type Shade = 'tall' | 'low'

const DARK = '#0B0B0B'

/** From the top to the bottom of a cover: offset, opacity. The first stop is dark, the others the card's colour. */
const SHADES: Record<Shade, [offset: number, opacity: number][]> = {
  tall: [
    [0, 0.3],
    [0.3, 0.05],
    [0.62, 0.72],
    [0.86, 0.97],
    [1, 1],
  ],
  low: [
    [0, 0.22],
    [0.42, 0],
    [0.7, 0.6],
    [0.88, 0.93],
    [1, 1],
  ],
}

interface CoverHeaderProps {
  coverImageUrl?: string | null
  height: number
  /** Padding, corner radius and background of the card that this header tops. */
  inset: number
  radius: number
  surface: string
  shade?: Shade
  fallbackIndex?: number
  children?: ReactNode
}

/** The top of a card: a cover that reaches the card's edges and fades into its surface. Goes in as its first child. */
export function CoverHeader({
  coverImageUrl,
  height,
  inset,
  radius,
  surface,
  shade = 'tall',
  fallbackIndex = 0,
  children,
}: CoverHeaderProps) {
  const [size, setSize] = useState({ width: 0, height: 0 })
  const measure = ({ nativeEvent: { layout } }: LayoutChangeEvent) => {
    if (layout.width !== size.width || layout.height !== size.height) {
      setSize({ width: layout.width, height: layout.height })
    }
  }
  const corners = { borderTopLeftRadius: radius - 1, borderTopRightRadius: radius - 1 }
  return (
    <View onLayout={measure} style={{ marginTop: -inset, marginHorizontal: -inset, marginBottom: -2 }}>
      <EventCover
        coverImageUrl={coverImageUrl}
        fallbackIndex={fallbackIndex}
        style={[{ height }, corners]}
        // The last line is the shade's alone: where a screen's pixels don't fit, the picture would shine through.
        imageStyle={{ height: height - 1 }}
      >
        {size.width > 0 ? (
          <CoverShade
            width={Math.ceil(size.width) + 1}
            height={Math.ceil(size.height) + 1}
            stops={SHADES[shade] ?? SHADES.tall}
            surface={surface}
          />
        ) : null}
        <View style={[styles.onCover, { paddingTop: inset, paddingHorizontal: inset }]}>{children}</View>
      </EventCover>
    </View>
  )
}

interface CoverShadeProps {
  width: number
  height: number
  stops: [offset: number, opacity: number][]
  surface: string
}

function CoverShade({ width, height, stops, surface }: CoverShadeProps) {
  const gradient = useId()
  return (
    <View aria-hidden style={styles.shade}>
      <Svg width={width} height={height}>
        <Defs>
          <LinearGradient id={gradient} x1="0" y1="0" x2="0" y2="1">
            {stops.map(([offset, opacity]) => (
              <Stop key={offset} offset={offset} stopColor={offset === 0 ? DARK : surface} stopOpacity={opacity} />
            ))}
          </LinearGradient>
        </Defs>
        <Rect width={width} height={height} fill={`url(#${gradient})`} />
      </Svg>
    </View>
  )
}

interface ScreenHeaderProps {
  title: string
  subtitle?: string
  right?: ReactNode
}

export function ScreenHeader({ title, subtitle, right }: ScreenHeaderProps) {
  return (
    <View style={styles.header}>
      <View style={styles.headerTexts}>
        <Text role="heading" style={styles.headerTitle}>
          {title}
        </Text>
        {subtitle ? <Text style={styles.headerSubtitle}>{subtitle}</Text> : null}
      </View>
      {right}
    </View>
  )
}

const styles = StyleSheet.create({
  cover: { overflow: 'hidden' },
  picture: { ...StyleSheet.absoluteFill, width: '100%', height: '100%' },
  shade: { position: 'absolute', top: 0, left: 0, pointerEvents: 'none' },
  onCover: { flex: 1, justifyContent: 'space-between', paddingBottom: 6 },
  header: { minHeight: 44, flexDirection: 'row', alignItems: 'center', gap: 12 },
  headerTexts: { flex: 1, minWidth: 0, gap: 2 },
  headerTitle: { fontSize: 26, lineHeight: 34, fontWeight: '800', color: palette.text },
  headerSubtitle: { fontSize: 13, lineHeight: 19, color: palette.textMuted },
})
