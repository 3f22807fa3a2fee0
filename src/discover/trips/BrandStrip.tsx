/*
 * Shows a banner with a slogan in one of two drawings, chosen by the theme. The dark one lays a
 * gradient over a picture so that the text stays readable. The light one draws its route as
 * vectors, and waits for the layout to report a width before it can size them. Both share the
 * slogan and the outer strip style, which clips whatever reaches over the rounded corners.
 */
import { useId, useState } from 'react'
import { Image, type LayoutChangeEvent, StyleSheet, Text, View } from 'react-native'
import Svg, { Circle, Defs, LinearGradient, Path, Rect, Stop } from 'react-native-svg'
import { darkPalette, lightPalette, type Palette } from '@/ui/palettes'
import { isDarkTheme, palette } from '@/ui/theme'
import routePicture from '../../../assets/home-brand-route.png'

/**
 * The colors come in as a prop because each strip fixes its own palette. The maximum width keeps
 * the text on the left, off the busier part of the drawing.
 */
const Slogan = ({ colors, maxWidth }: { colors: Palette; maxWidth: `${number}%` }) => (
  <View style={[styles.texts, { maxWidth }]}>
    <Text style={[styles.title, { color: colors.text }]}>为探索而生</Text>
    <Text numberOfLines={1} style={[styles.line, { color: colors.textSoft }]}>
      让每一次出行，都成为故事。
    </Text>
  </View>
)

/** What the product is about, for those who don't know it yet. */
export const BrandStrip = () => (isDarkTheme ? <BrandStripDark /> : <BrandStripLight />)

function BrandStripDark() {
  // The gradient is found by its id through `url(#…)`, so a fresh id per instance keeps two strips
  // on one page from picking up each other's gradient.
  const shade = useId()
  return (
    <View style={[styles.strip, styles.dark]}>
      <Image aria-hidden source={routePicture} resizeMode="cover" style={styles.picture} />
      <View aria-hidden style={styles.picture}>
        <Svg width="100%" height="100%" preserveAspectRatio="none" viewBox="0 0 100 100">
          <Defs>
            <LinearGradient id={shade} x1="0" y1="0" x2="1" y2="0">
              <Stop offset={0} stopColor="#0B0B0B" stopOpacity={0.92} />
              <Stop offset={0.45} stopColor="#0B0B0B" stopOpacity={0.55} />
              <Stop offset={0.75} stopColor="#0B0B0B" stopOpacity={0} />
            </LinearGradient>
          </Defs>
          <Rect width={100} height={100} fill={`url(#${shade})`} />
        </Svg>
      </View>
      <Slogan colors={darkPalette} maxWidth="72%" />
    </View>
  )
}

/**
 * The coordinates of the route, the waypoints and the contours are in this 383 by 164 space. The
 * viewBox scales them to the real width, and the light strip's aspect ratio comes from the same
 * two numbers, so the drawing fills it.
 */
const WIDTH = 383
const HEIGHT = 164
/**
 * Starts at x = -10 and ends at 392, outside the 0 to 383 of the space, so that the line runs off
 * both edges without showing its round caps.
 */
const ROUTE = 'M-10 150 C 60 150, 96 132, 132 116 S 214 118, 236 92 S 258 44, 300 36 S 352 30, 392 14'
/** The glow around the route: width, opacity. */
const ROUTE_STROKES = [
  [16, 0.12],
  [7, 0.28],
  [2.6, 1],
] as const
/**
 * Center and radius of the circles. The centers are the points where the curves of `ROUTE` join,
 * so whoever moves one has to move the other. The x value is also the React key and must stay
 * distinct.
 */
const WAYPOINTS = [
  [132, 116, 5],
  [236, 92, 6],
  [300, 36, 5],
] as const

/**
 * A larger i moves the line to the right and lifts its far end. For i = 0 it runs from (170, 174)
 * to (403, 70), for i = 3 from (272, 174) to (403, 4). Both ends lie outside the drawing space, so
 * no line seems to stop short.
 */
const contour = (i: number) =>
  `M${170 + 34 * i} 174 C ${200 + 30 * i} ${110 - 10 * i}, ${262 + 26 * i} ${96 - 14 * i}, 403 ${70 - 22 * i}`

/** @public */
export function BrandStripLight() {
  const ground = useId()
  // Zero means not measured yet. The slogan shows at once, and the drawing follows after the first
  // layout.
  const [width, setWidth] = useState(0)
  // Rounding keeps changes of a fraction of a pixel from causing another render.
  const measure = ({ nativeEvent: { layout } }: LayoutChangeEvent) => setWidth(Math.round(layout.width))
  return (
    <View style={[styles.strip, styles.light]} onLayout={measure}>
      {width > 0 ? (
        <Svg
          aria-hidden
          width={width}
          height={(width * HEIGHT) / WIDTH}
          viewBox={`0 0 ${WIDTH} ${HEIGHT}`}
          style={styles.art}
        >
          <Defs>
            <LinearGradient id={ground} x1="0" y1="0" x2="1" y2="1">
              <Stop offset={0} stopColor="#FFFFFF" />
              <Stop offset={0.55} stopColor="#FFF6EE" />
              <Stop offset={1} stopColor="#FFE2D0" />
            </LinearGradient>
          </Defs>
          <Rect width={WIDTH} height={HEIGHT} fill={`url(#${ground})`} />
          {[0, 1, 2, 3].map((i) => (
            <Path key={i} d={contour(i)} stroke="#E9B99C" strokeOpacity={0.35} strokeWidth={1} fill="none" />
          ))}
          {ROUTE_STROKES.map(([strokeWidth, opacity]) => (
            <Path
              key={strokeWidth}
              d={ROUTE}
              stroke="#FF5A1F"
              strokeOpacity={opacity}
              strokeWidth={strokeWidth}
              strokeLinecap="round"
              fill="none"
            />
          ))}
          {WAYPOINTS.map(([cx, cy, r]) => (
            <Circle key={cx} cx={cx} cy={cy} r={r} fill="#FFFFFF" stroke="#FF5A1F" strokeWidth={2.4} />
          ))}
        </Svg>
      ) : null}
      <Slogan colors={lightPalette} maxWidth="70%" />
      <Text style={styles.mark}>RANVIK</Text>
    </View>
  )
}

const styles = StyleSheet.create({
  strip: {
    justifyContent: 'center',
    overflow: 'hidden',
    borderRadius: 24,
    borderWidth: 1,
    borderColor: palette.border,
  },
  dark: { aspectRatio: 1916 / 821 },
  // The texts stand above the route, which runs through the middle.
  light: {
    justifyContent: 'flex-start',
    paddingTop: 16,
    aspectRatio: WIDTH / HEIGHT,
    backgroundColor: lightPalette.surface,
  },
  picture: { ...StyleSheet.absoluteFill, width: '100%', height: '100%' },
  art: { position: 'absolute', top: 0, left: 0 },
  texts: { gap: 4, paddingLeft: 20 },
  title: { fontSize: 24, lineHeight: 32, fontWeight: '800' },
  line: { fontSize: 13, lineHeight: 19 },
  mark: {
    position: 'absolute',
    right: 16,
    bottom: 12,
    fontSize: 11,
    fontWeight: '800',
    letterSpacing: 3,
    color: lightPalette.accentText,
  },
})
