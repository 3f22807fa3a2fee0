/*
 * Shows the speed against the limit in force, with colours, a bar and a frame that change as the
 * car nears or passes it. The outer component compares the two once and puts the results into a
 * "look", which one of three inner layouts draws: a narrow panel, a line with the limit alone, or
 * two landscape cells with the heading. The wording and the excess come from "describeSpeedLimit";
 * the colours come from the ratio worked out here. A speed that has become old stays readable but
 * takes no part in the comparison.
 */
import { useState } from 'react'
import { StyleSheet, useWindowDimensions, View } from 'react-native'
import { FittedText } from '@/ui/FittedText'
import { FixedText } from '@/ui/FixedText'
import { fitFontSizeToWidth } from '../../fittedFigures'
import { INSTRUMENT_PALETTE, instrumentStyles } from '../../instrumentPalette'
import { InstrumentFigure } from './InstrumentFigure'
import {
  courseText,
  describeSpeedLimit,
  fitToRow,
  formatSpeedKph,
  isLowRow,
  isTallRow,
  type SpeedLimitText,
} from './instrumentTexts'
import { WideLimit } from './WideLimit'

/** From this share of the limit on the driver is warned. */
const NEAR_LIMIT = 0.85

export interface SpeedGaugeProps {
  speedKph: number | null
  /**
   * Null, zero or less means that no limit is shown and no warning given.
   */
  limitKph: number | null
  stageMaxKph: number | null
  inSpeedZone: boolean
  zoneLabel: string | null
  headingDeg: number | null
  /** No fix has come for a while: what is shown warns of nothing any more. */
  isOld?: boolean
  /** Shows what is allowed in one low line, and no speed. */
  isLimitOnly?: boolean
  /** Shows two cells, the other one with the heading. */
  landscape: boolean
  /**
   * Read by the landscape layout alone.
   */
  rowHeight: number
}

export function SpeedGauge(props: SpeedGaugeProps) {
  const { speedKph, limitKph, inSpeedZone, landscape, isOld } = props
  // Old speeds count as unknown for the limit and the colours.
  const currentKph = isOld ? null : speedKph
  // The speed must come after the spread, or the old reading would replace the null again.
  const limit = describeSpeedLimit({ ...props, speedKph: currentKph, inZone: inSpeedZone })
  // With no limit to tell, not even the empty panel is drawn.
  if (props.isLimitOnly && !limit) return null
  // An unknown speed counts as zero and so stays "ok". The check on the limit keeps zero out of
  // the division.
  const ratio = limitKph !== null && limitKph > 0 ? (currentKph ?? 0) / limitKph : 0
  // With a limit of 60 the warning starts at 51 and still holds at exactly 60; danger begins above
  // that.
  const state = ratio > 1 ? 'danger' : ratio >= NEAR_LIMIT ? 'warn' : 'ok'
  // The figure is made from the speed as given, not from "currentKph", so an old reading does not
  // vanish.
  const look = {
    speed: formatSpeedKph(speedKph),
    speedColor: state === 'ok' ? INSTRUMENT_PALETTE.text : INSTRUMENT_PALETTE[state],
    limit,
    limitColor: inSpeedZone ? INSTRUMENT_PALETTE.warn : INSTRUMENT_PALETTE.muted,
    bar: limit && <LimitBar ratio={ratio} color={INSTRUMENT_PALETTE[state]} />,
  }
  // All three take the look and the props together; a name used in both would be overwritten by
  // the prop.
  const Gauge = landscape ? WideGauge : props.isLimitOnly ? LimitLine : NarrowGauge
  // Being too fast comes before being in a zone, as only one of the two colours can frame the
  // panel.
  const frame = (state === 'danger' && styles.over) || (inSpeedZone && styles.inZone)
  return (
    <View style={[instrumentStyles.panel, landscape ? styles.wide : styles.narrow, frame]}>
      <Gauge {...look} {...props} />
    </View>
  )
}

/**
 * The ratio may exceed 1: 67 at a limit of 60 gives about 112 %, which is cut to a full bar.
 */
const LimitBar = ({ ratio, color }: { ratio: number; color: string }) => (
  <View style={styles.track}>
    <View style={[styles.fill, { width: `${Math.min(100, ratio * 100)}%`, backgroundColor: color }]} />
  </View>
)

/** Below this width what holds elsewhere gives way to how much the car is too fast. */
const ROOMY = 350

interface Look {
  speed: string
  speedColor: string
  limit: SpeedLimitText | null
  limitColor: string
  bar: React.ReactNode
}

/**
 * With little room and a speed above the limit, only the first part of the second line is kept:
 * "超速 +7.3 · 全程上限 80" becomes "超速 +7.3". This relies on the excess coming first and on the
 * separator that "describeSpeedLimit" joins with.
 */
function NarrowGauge({ speed, speedColor, limit, limitColor, bar, inSpeedZone, isOld }: Look & SpeedGaugeProps) {
  const isOver = limit !== null && limit.overBy !== null
  // The width of the whole window counts here, not that of the panel.
  const hasRoom = useWindowDimensions().width >= ROOMY
  return (
    <>
      <View style={styles.row}>
        <View style={[styles.speed, isOld && instrumentStyles.old]}>
          <InstrumentFigure size={42} lineHeight={46} style={{ color: speedColor }}>
            {speed}
          </InstrumentFigure>
          <FixedText style={[instrumentStyles.caption, styles.unit]}>km/h</FixedText>
        </View>
        {limit && (
          <>
            <View style={styles.limitTexts}>
              <FixedText style={[instrumentStyles.caption, inSpeedZone && styles.tag]}>
                {inSpeedZone ? limit.head : `${limit.head} km/h`}
              </FixedText>
              {limit.sub && (
                <FittedText
                  allowFontScaling={false}
                  style={[instrumentStyles.caption, styles.sub, isOver && styles.dangerText]}
                >
                  {isOver && !hasRoom ? limit.sub.split(' · ')[0] : limit.sub}
                </FittedText>
              )}
            </View>
            <InstrumentFigure size={36} lineHeight={42} style={isOver ? styles.dangerText : { color: limitColor }}>
              {String(limit.value)}
            </InstrumentFigure>
          </>
        )}
      </View>
      {bar}
    </>
  )
}

/**
 * Needs no measuring, since its sizes are fixed. The check for null satisfies the type, as the
 * caller has already left without a limit.
 */
const LimitLine = ({ limit, limitColor }: Look) =>
  limit && (
    <View style={styles.limitLine}>
      {limit.sub && <FixedText style={instrumentStyles.caption}>{limit.sub}</FixedText>}
      <FixedText style={instrumentStyles.caption}>{limit.head}</FixedText>
      <InstrumentFigure size={20} lineHeight={24} style={{ color: limitColor }}>
        {String(limit.value)}
      </InstrumentFigure>
    </View>
  )

function WideGauge(props: Look & SpeedGaugeProps) {
  const { speed, speedColor, limit, limitColor, bar, headingDeg, rowHeight, isOld } = props
  const old = isOld && instrumentStyles.old
  // The width of both cells together, from which each takes its share.
  const [width, setWidth] = useState(0)
  const isTall = isTallRow(rowHeight)
  // Texts shorter than five characters are fitted as "000.0", so the figure keeps its size between
  // 99.9 and 100.0. With a width of 300 side by side it has 300 * 0.56 - 8 = 160; one above the
  // other, each cell has the full width.
  const speedSize = fitFontSizeToWidth({
    label: speed.length < 5 ? '000.0' : speed,
    availableWidth: width * (isTall ? 1 : 0.56) - 8,
    preferredFontSize: fitToRow(rowHeight, 55, 34),
    minFontSize: 20,
  })
  // Always fitted to three digits, so turning the car does not change the size. The shares 0.56
  // and 0.44 repeat the flex values of "main" and "heading" and must change with them.
  const headingSize = fitFontSizeToWidth({
    label: '000°',
    availableWidth: width * (isTall ? 1 : 0.44) - 8,
    preferredFontSize: fitToRow(rowHeight, 44, 34),
    minFontSize: 16,
  })
  // The bar lies over the bottom of the speed cell, whose padding keeps the centred figure clear
  // of it.
  return (
    <View
      style={[styles.cells, isTall && styles.lines]}
      onLayout={({ nativeEvent }) => setWidth(Math.floor(nativeEvent.layout.width))}
    >
      <View style={[styles.main, isTall && styles.tallMain, isLowRow(rowHeight) && styles.lowMain]}>
        <InstrumentFigure size={speedSize} lineHeight={1.11 * speedSize} style={[{ color: speedColor }, old]}>
          {speed}
        </InstrumentFigure>
        {limit && <WideLimit limit={limit} color={limitColor} rowHeight={rowHeight} />}
        <View style={styles.wideBar}>{bar}</View>
      </View>
      <View style={styles.heading}>
        <InstrumentFigure size={headingSize} style={old}>
          {courseText(headingDeg)}
        </InstrumentFigure>
      </View>
    </View>
  )
}

/**
 * "wide" keeps only the bottom border, so in landscape the colours of "inZone" and "over" show on
 * that edge alone.
 */
const styles = StyleSheet.create({
  narrow: { paddingHorizontal: 10, paddingTop: 2, paddingBottom: 5 },
  wide: { flex: 1, borderRadius: 0, borderWidth: 0, borderBottomWidth: 2 },
  inZone: { borderColor: INSTRUMENT_PALETTE.warn },
  over: { borderColor: INSTRUMENT_PALETTE.danger },
  row: { height: 48, flexDirection: 'row', alignItems: 'center', gap: 8 },
  limitLine: { flexDirection: 'row', alignItems: 'center', justifyContent: 'flex-end', gap: 10 },
  // Room for three digits, so that the unit stands still.
  speed: { width: 158, flexDirection: 'row', alignItems: 'flex-end', gap: 4 },
  unit: { paddingBottom: 7 },
  limitTexts: { flex: 1, alignItems: 'flex-end', gap: 2 },
  tag: {
    paddingHorizontal: 5,
    borderRadius: 4,
    overflow: 'hidden',
    color: '#FFFFFF',
    backgroundColor: INSTRUMENT_PALETTE.warn,
  },
  sub: { textAlign: 'right' },
  dangerText: { color: INSTRUMENT_PALETTE.danger },
  track: { height: 6, borderRadius: 3, overflow: 'hidden', backgroundColor: '#E3E8ED' },
  fill: { height: 6, borderRadius: 3 },
  cells: { flex: 1, flexDirection: 'row' },
  lines: { flexDirection: 'column' },
  main: { flex: 56, alignItems: 'center', justifyContent: 'center', paddingBottom: 18 },
  // With the limit below the speed.
  tallMain: { flex: 80 },
  // With what is allowed to the right of it.
  lowMain: { alignItems: 'flex-start', paddingLeft: 6, paddingBottom: 9 },
  wideBar: { position: 'absolute', left: 8, right: 8, bottom: 4 },
  heading: {
    flex: 44,
    alignItems: 'center',
    justifyContent: 'center',
    borderLeftWidth: 1,
    borderColor: INSTRUMENT_PALETTE.border,
    backgroundColor: INSTRUMENT_PALETTE.heading,
  },
})
