/*
 * Shows the total and the partial distance as two keys and places the children below or beside
 * them. Both keys are built once, and "stacked" then picks the frame they go into. Each key
 * measures its own width and fits its figure to the longest text it may have to hold. Resetting
 * the total takes a double press, while the partial reacts to a single one.
 */
import { type ReactNode, useId, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { spokenContent } from '@/ui/spokenContent'
import { fitFontSizeToWidth } from '../../fittedFigures'
import { InstrumentKey } from '../../InstrumentKey'
import { INSTRUMENT_PALETTE, instrumentStyles } from '../../instrumentPalette'
import { formatOdometer } from '../../odometer'
import { ThumbRest } from '../../ThumbRest'
import { useDoublePress } from '../../useDoublePress'
import { InstrumentFigure } from './InstrumentFigure'
import { fitToRow, isTallRow } from './instrumentTexts'

/**
 * The longest pause between two presses that still makes them a pair.
 */
const DOUBLE_TAP_MS = 320

interface OdometerPanelProps {
  /**
   * In metres, as all distances here; 12,340 reads "12.34".
   */
  totalM: number
  partialM: number
  /** The longest distance of the stage: from the start the figures are as large as they will be at its end. */
  longestM?: number | null
  onResetTotal: () => void
  onResetPartial: () => void
  /** Total and partial side by side, above the compass. */
  stacked: boolean
  /** Held at its edges. */
  tablet?: boolean
  /**
   * Has an effect only when stacked; otherwise the preferred sizes are fixed.
   */
  rowHeight: number
  /**
   * May be null: when stacked, the place below is then left out.
   */
  children: ReactNode
}

/** The two distances, and the way to the next waypoint beside them. */
export function OdometerPanel(props: OdometerPanelProps) {
  const { totalM, partialM, longestM = null, stacked, rowHeight } = props
  const pressTotal = useDoublePress(props.onResetTotal, DOUBLE_TAP_MS)
  // Without a longest distance zero is formatted, so there is still a text to compare with.
  const longest = formatOdometer(longestM ?? 0)
  // A row of 125 gives 55 and one of 100 gives 44; one of 250 counts as tall and gives about 75.6.
  const stackedSize = fitToRow(rowHeight, 55, 34)
  const total = (
    <Distance
      longest={longest}
      preferred={stacked ? stackedSize : 56}
      label="大里程"
      hint="双击将大里程校准为当前路书格总里程"
      metres={totalM}
      style={[styles.total, stacked && styles.stackedTotal]}
      onPress={pressTotal}
    />
  )
  const partial = (
    <Distance
      longest={longest}
      preferred={stacked ? stackedSize : 44}
      label="小里程"
      hint="点击将小里程归零"
      metres={partialM}
      style={[styles.partial, stacked && styles.stackedPartial]}
      onPress={props.onResetPartial}
    />
  )
  // The stack takes two shares of the height, one for the figures and one for what is below.
  // Without children it asks for one share, so the figures do not grow into the free space.
  if (stacked) {
    return (
      <View style={[styles.stack, !props.children && styles.figuresOnly]}>
        <View style={[styles.bar, isTallRow(rowHeight) && styles.lines]}>
          {total}
          {partial}
          {props.tablet && <ThumbRest side="left" />}
        </View>
        {props.children ? <View style={styles.below}>{props.children}</View> : null}
      </View>
    )
  }
  return (
    <View style={styles.row}>
      <View style={styles.distances}>
        {total}
        {partial}
        {props.tablet && <ThumbRest side="left" />}
      </View>
      <View style={styles.beside}>{props.children}</View>
    </View>
  )
}

interface DistanceProps {
  label: string
  hint: string
  metres: number
  longest: string
  preferred: number
  style: React.ComponentProps<typeof View>['style']
  onPress: () => void
}

/**
 * One distance as a key. The width starts at zero and is set by the key's own layout, which brings
 * the render with the fitted size.
 */
function Distance({ label, hint, metres, longest, preferred, style, onPress }: DistanceProps) {
  const [width, setWidth] = useState(0)
  const text = formatOdometer(metres)
  // The same id must reach both the spoken content and the figure.
  const figureId = useId()
  // The text with the most characters sets the size: "1.18" on a stage whose longest distance
  // reads "123.45" is already drawn at the size for six characters. The fallback is there for the
  // type, as the list is never empty.
  const widest = [text, longest, '00.00'].sort((a, b) => b.length - a.length)[0] ?? text
  const fontSize = fitFontSizeToWidth({
    label: widest,
    availableWidth: width - 8,
    preferredFontSize: preferred,
    minFontSize: 15,
  })
  return (
    <InstrumentKey
      accessibilityLabel={label}
      {...spokenContent(text, figureId)}
      accessibilityHint={hint}
      style={[instrumentStyles.panel, styles.box, style]}
      onLayout={({ nativeEvent }) => setWidth(Math.floor(nativeEvent.layout.width))}
      onPress={onPress}
    >
      <InstrumentFigure id={figureId} size={fontSize}>
        {text}
      </InstrumentFigure>
    </InstrumentKey>
  )
}

/**
 * "stackedTotal" and "stackedPartial" take away the panel's frame and leave only dividing lines.
 * Their flex values split the width, or the height in tall rows, 112 to 100.
 */
const styles = StyleSheet.create({
  row: { flexDirection: 'row', gap: 6 },
  distances: { flex: 50, gap: 4 },
  beside: { flex: 50 },
  box: { minHeight: 58, alignItems: 'center', justifyContent: 'center' },
  total: { backgroundColor: '#D7F2EE', borderColor: '#8FD4CC' },
  partial: { minHeight: 58, backgroundColor: INSTRUMENT_PALETTE.surface },
  stack: { flex: 2 },
  figuresOnly: { flex: 1 },
  bar: { flex: 1, flexDirection: 'row' },
  lines: { flexDirection: 'column' },
  stackedTotal: { flex: 112, borderRadius: 0, borderWidth: 0, borderBottomWidth: 2 },
  stackedPartial: { flex: 100, borderRadius: 0, borderWidth: 0, borderBottomWidth: 2, borderLeftWidth: 1 },
  below: { flex: 1 },
})
