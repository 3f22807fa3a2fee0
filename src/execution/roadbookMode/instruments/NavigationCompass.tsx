/*
 * Draws the way to the next waypoint as a turned arrow, with its bearing and distance as figures.
 * The distance read-out and the arrow are built once and then placed in one of two frames, a
 * landscape one sized from the row height and a portrait one that also shows the car's own
 * heading. Sizes that depend on the screen come in two passes: the first render works with zero,
 * then the layout callbacks store what was measured and the next render fits the text and the
 * arrow to it.
 */
import { useState } from 'react'
import { type LayoutChangeEvent, StyleSheet, View } from 'react-native'
import { FixedText } from '@/ui/FixedText'
import { fitFontSizeToWidth } from '../../fittedFigures'
import { INSTRUMENT_PALETTE, instrumentStyles } from '../../instrumentPalette'
import { formatOdometer } from '../../odometer'
import { normalizeDegrees } from '../../roadbook/navigation'
import { InstrumentFigure } from './InstrumentFigure'
import { courseText, fitToRow, isTallRow } from './instrumentTexts'

interface CompassProps {
  /** Clockwise from the car's heading; null while the direction is withheld. */
  relativeBearingDeg: number | null
  /**
   * Null shows a dash instead of a figure.
   */
  distanceM: number | null
  /**
   * Read by the portrait frame alone; null shows as "---°".
   */
  headingDeg: number | null
  /**
   * Takes the arrow's place while the bearing is null, with a dash if this is null too.
   */
  withheldLabel: string | null
  /** No fix has come for a while. */
  isOld?: boolean
  landscape: boolean
  /**
   * Counts only in landscape. Zero leaves the figures and the arrow at their base sizes.
   */
  rowHeight: number
}

/**
 * Bearings may be negative: -90 reads "270°". Null has to go round the normalizing to reach the
 * placeholder.
 */
const bearingText = (degrees: number | null) => courseText(degrees === null ? null : normalizeDegrees(degrees))

/** Where the next waypoint lies, and how far away it is. */
export function NavigationCompass(props: CompassProps) {
  const { relativeBearingDeg, distanceM, headingDeg, landscape, rowHeight } = props
  const old = props.isOld && instrumentStyles.old
  // The shorter side of the portrait dial, zero until it has been laid out.
  const [dial, setDial] = useState(0)
  const [width, setWidth] = useState(0)
  const isTall = landscape && isTallRow(rowHeight)
  const distance = distanceM === null ? '—' : formatOdometer(distanceM)
  // Short distances are fitted as if they were "00.00", so the size does not jump when a digit
  // comes or goes. The share of the width follows the frame: in portrait a panel of 200 leaves 200
  // * 0.6 - 8 = 112, while a tall row gives the read-out a line of its own.
  const distanceSize = fitFontSizeToWidth({
    label: distance.length < 5 ? '00.00' : distance,
    availableWidth: width * (isTall ? 1 : landscape ? 0.5 : 0.6) - 8,
    preferredFontSize: landscape ? fitToRow(rowHeight, 40, 34) : 34,
    minFontSize: 15,
  })
  // Two headings of three digits stand side by side.
  const headSize = width > 0 && width < 160 ? 27 : 32
  const measure = ({ nativeEvent }: LayoutChangeEvent) => setWidth(Math.floor(nativeEvent.layout.width))
  const readOut = (
    <View style={[styles.readOut, isTall && styles.lowerLine, old]}>
      <FixedText style={[instrumentStyles.caption, styles.dtw]}>DTW</FixedText>
      <InstrumentFigure size={distanceSize} style={styles.target}>
        {distance}
      </InstrumentFigure>
    </View>
  )
  // The arrow turns by the raw bearing, since a rotation takes negative degrees as they are. The
  // height has no effect on the text that stands in for it.
  const pointer = (height: number) =>
    relativeBearingDeg === null ? (
      <FixedText style={styles.withheld}>{props.withheldLabel ?? '—'}</FixedText>
    ) : (
      <View style={{ transform: [{ rotate: `${relativeBearingDeg}deg` }] }}>
        <CompassArrow height={height} />
      </View>
    )

  // Here the arrow follows the row height: 70 in a row of 125, 56 in one of 100, and never below
  // 34.
  if (landscape) {
    return (
      <View style={[instrumentStyles.panel, styles.wide, isTall && styles.lines]} onLayout={measure}>
        <View style={[styles.wideDial, isTall && styles.upperLine, old]}>
          {pointer(fitToRow(rowHeight, 70, 34))}
          <InstrumentFigure size={fitToRow(rowHeight, 20, 13)} style={styles.target}>
            {bearingText(relativeBearingDeg)}
          </InstrumentFigure>
        </View>
        {readOut}
      </View>
    )
  }
  // The arrow takes 0.72 of the measured dial, so a dial of 100 gets one of 72. The shorter side
  // counts because the dial may shrink in width.
  return (
    <View style={[instrumentStyles.panel, styles.narrow]} onLayout={measure}>
      <View style={[styles.head, old]}>
        <InstrumentFigure size={headSize} lineHeight={38} style={styles.target}>
          {bearingText(relativeBearingDeg)}
        </InstrumentFigure>
        <View style={styles.heading}>
          <InstrumentFigure size={headSize} lineHeight={38}>
            {courseText(headingDeg)}
          </InstrumentFigure>
        </View>
      </View>
      <View style={styles.body}>
        <View
          style={[styles.dial, old]}
          onLayout={({ nativeEvent: { layout } }) => setDial(Math.floor(Math.min(layout.width, layout.height)))}
        >
          {pointer(dial > 0 ? Math.round(0.72 * dial) : DEFAULT_ARROW)}
        </View>
        {readOut}
      </View>
    </View>
  )
}

/**
 * Also the portrait arrow's height until the dial has been measured.
 */
const DEFAULT_ARROW = 84
const ARROW = '#2A3BE8'

/** Points upward. @public */
export function CompassArrow({ height = DEFAULT_ARROW }: { height?: number }) {
  // The default height has whole-number sizes of its own; others are scaled. At 100 the tip is
  // 43.5 high and the shaft 65.2, together more than the arrow, so they overlap and no gap shows
  // between them.
  const isDefault = height === DEFAULT_ARROW
  const width = isDefault ? 52 : 0.63 * height
  return (
    <View style={{ width, height, alignItems: 'center', justifyContent: 'space-between' }}>
      <View
        style={[
          styles.tip,
          {
            borderLeftWidth: width / 2,
            borderRightWidth: width / 2,
            borderBottomWidth: isDefault ? 36 : 0.435 * height,
          },
        ]}
      />
      <View
        style={[styles.shaft, { width: isDefault ? 21 : 0.26 * height, height: isDefault ? 55 : 0.652 * height }]}
      />
    </View>
  )
}

/**
 * Later entries in a style array win, so the variants for tall rows must come after the styles
 * they change: "upperLine" lifts the full height of "wideDial" to make room for the read-out
 * below.
 */
const styles = StyleSheet.create({
  narrow: { flex: 1, paddingBottom: 2 },
  head: { flexDirection: 'row', justifyContent: 'space-between', paddingLeft: 3 },
  heading: {
    minWidth: 78,
    alignItems: 'center',
    borderBottomLeftRadius: 6,
    backgroundColor: INSTRUMENT_PALETTE.heading,
  },
  target: { color: INSTRUMENT_PALETTE.target },
  body: { flex: 1, flexDirection: 'row', alignItems: 'center', justifyContent: 'space-between' },
  dial: {
    height: '94%',
    aspectRatio: 1,
    flexShrink: 1,
    alignItems: 'center',
    justifyContent: 'center',
    marginLeft: 4,
    borderWidth: 1.5,
    borderStyle: 'dashed',
    borderColor: INSTRUMENT_PALETTE.border,
    borderRadius: 60,
  },
  readOut: { alignItems: 'flex-end', justifyContent: 'flex-end', paddingRight: 6 },
  dtw: { color: INSTRUMENT_PALETTE.target, fontSize: 14, lineHeight: 17 },
  // Four characters a line fit the dial.
  withheld: {
    maxWidth: 54,
    textAlign: 'center',
    fontSize: 12,
    lineHeight: 15,
    fontWeight: '600',
    color: INSTRUMENT_PALETTE.muted,
  },
  wide: { flex: 1, flexDirection: 'row', alignItems: 'center', borderRadius: 0, borderWidth: 0 },
  wideDial: { flex: 1, height: '100%', alignItems: 'center', justifyContent: 'center', gap: 3, paddingHorizontal: 4 },
  lines: { flexDirection: 'column' },
  upperLine: { height: 'auto' },
  lowerLine: { alignItems: 'center', paddingRight: 0, paddingBottom: 12 },
  tip: {
    width: 0,
    height: 0,
    borderLeftColor: 'transparent',
    borderRightColor: 'transparent',
    borderBottomColor: ARROW,
  },
  shaft: { position: 'absolute', bottom: 0, backgroundColor: ARROW },
})
