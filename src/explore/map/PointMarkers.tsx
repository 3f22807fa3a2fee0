/*
 * Turns a route's points into symbols laid out in pixels on the map's sheet. Each point is
 * projected at the current zoom, shifted by the sheet's origin and dropped when it is too far
 * outside the window; the rest go to a memoized marker that chooses size, tick, label and whether
 * it can be pressed. No state is held here: what is checked or in focus comes from the parent as
 * point keys. Both components compare props by identity, so a handler or set created anew on each
 * render makes them draw again.
 */
import { memo } from 'react'
import { Pressable, StyleSheet, Text, View } from 'react-native'
import { Glyph } from '@/ui/Glyph'
import { PointSymbol } from '../points/PointSymbol'
import { isMinorPoint } from '../points/pointTexts'
import type { TripPoint } from '../trip/exploreTrip'
import type { MapWindow } from './mapWindow'
import { project } from './tileMath'

/** Markers reach so far beyond their places. */
const SLACK_PX = 30
/** Around a marker, for fingers. */
const TOUCH_SLOP_PX = 8

interface PointMarkersProps extends MapWindow {
  points: readonly TripPoint[]
  /**
   * Holds point keys. As it is compared by identity, a change needs a new set; adding to the old
   * one would not show.
   */
  checked: ReadonlySet<string>
  focusKey: string | null
  thumbnail: boolean
  /** The markers stand upright on a map that is turned by so many degrees. */
  rotation: number
  /**
   * Without a handler the markers are plain views and no buttons.
   */
  onPress: ((point: TripPoint) => void) | undefined
}

/** The symbols of a route's places, on the sheet of their zoom. */
export const PointMarkers = memo(function PointMarkers(props: PointMarkersProps) {
  const { points, checked, focusKey, thumbnail, rotation, onPress } = props
  const { zoom, sheetX, sheetY, left, top, right, bottom } = props
  return points.map((point) => {
    // Turns belong to the points but get no symbol on the map.
    if (point.kind === 'turn') return null
    const place = project(point, zoom)
    // The window's edges are measured from the sheet's origin too, so the place has to be shifted
    // before it is compared with them.
    const x = place.x - sheetX
    const y = place.y - sheetY
    // With left at 0, a marker at x = -30 is still drawn and one at -31 is not, so symbols don't
    // vanish while part of them is in view.
    if (x < left - SLACK_PX || x > right + SLACK_PX || y < top - SLACK_PX || y > bottom + SLACK_PX) return null
    return (
      <Marker
        key={point.pointKey}
        point={point}
        x={x}
        y={y}
        isChecked={checked.has(point.pointKey)}
        isFocus={point.pointKey === focusKey}
        thumbnail={thumbnail}
        rotation={rotation}
        onPress={onPress}
      />
    )
  })
})

interface MarkerProps extends Pick<PointMarkersProps, 'thumbnail' | 'rotation' | 'onPress'> {
  point: TripPoint
  x: number
  y: number
  isChecked: boolean
  isFocus: boolean
}

const Marker = memo(function Marker({ point, x, y, isChecked, isFocus, thumbnail, rotation, onPress }: MarkerProps) {
  const isMinor = isMinorPoint(point)
  // Minor points are smaller in both looks: 12 instead of 16 in a thumbnail, 16 instead of 24
  // otherwise.
  const size = thumbnail ? (isMinor ? 12 : 16) : isMinor ? 16 : 24
  // The box includes the slop on both sides: a symbol of 24 gets 40, and its left edge lies at x -
  // 20, which keeps the centre on the place.
  const side = size + 2 * TOUCH_SLOP_PX
  // Turning back by the map's rotation happens about the centre of the box, so the symbol stays on
  // its place.
  const place = {
    left: x - side / 2,
    top: y - side / 2,
    width: side,
    height: side,
    ...(rotation !== 0 && { transform: [{ rotate: `${-rotation}deg` }] }),
  }
  // The tick and the label are left out of thumbnails. Minor points never get the label or the
  // required look, even when they are in focus or their check-in is required.
  const symbol = (
    <>
      <View style={isChecked && styles.checked}>
        <PointSymbol size={size} symbol={point.symbol} required={point.checkin === 'required' && !isMinor} />
      </View>
      {isChecked && !thumbnail ? (
        <View style={styles.done}>
          <Glyph name="checkmark" size={9} color="#FFFFFF" />
        </View>
      ) : null}
      {isFocus && !thumbnail && !isMinor ? (
        <View style={[styles.label, { top: side - 4, left: side / 2 - LABEL_WIDTH / 2 }]}>
          <Text numberOfLines={1} style={styles.name}>
            {point.name}
          </Text>
        </View>
      ) : null}
    </>
  )
  // A thumbnail ignores presses even if a handler was given.
  if (!onPress || thumbnail) return <View style={[styles.marker, place]}>{symbol}</View>
  return (
    <Pressable role="button" aria-label={point.name} onPress={() => onPress(point)} style={[styles.marker, place]}>
      {symbol}
    </Pressable>
  )
})

/**
 * Fixed, so that the label can be centred without measuring the text: in a box of 40 it starts at
 * 20 - 60 = -40. Longer names are cut to one line.
 */
const LABEL_WIDTH = 120

const styles = StyleSheet.create({
  marker: { position: 'absolute', alignItems: 'center', justifyContent: 'center' },
  checked: { opacity: 0.55 },
  done: {
    position: 'absolute',
    top: 3,
    right: 3,
    width: 14,
    height: 14,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: 7,
    borderWidth: 1,
    borderColor: '#FFFFFF',
    backgroundColor: '#177245',
  },
  label: { position: 'absolute', width: LABEL_WIDTH, alignItems: 'center' },
  name: {
    maxWidth: LABEL_WIDTH,
    paddingHorizontal: 6,
    paddingVertical: 2,
    overflow: 'hidden',
    borderRadius: 6,
    backgroundColor: 'rgba(255,255,255,0.92)',
    fontSize: 11.5,
    lineHeight: 16,
    fontWeight: '700',
    color: '#1A1714',
  },
})
