import { memo } from 'react'
import { StyleSheet, View } from 'react-native'
import type { RoadbookItem } from '@/events/roadbook/roadbookDocument'
import { FixedText } from '@/ui/FixedText'
import { ThumbRest } from '../../ThumbRest'
import { isPassageControl } from '../waypoints'
import { BoxDistances } from './BoxDistances'
import { BoxNotes } from './BoxNotes'
import { Tulip } from './boxPictures'

export interface RoadbookBoxProps {
  item: RoadbookItem
  /** The odometer stands in this box. */
  active: boolean
  passed: boolean
  waypointOrdinal: number | null
  speedZoneActive: boolean
  averageSpeedZoneActive?: boolean
  /** Smaller type, for the list of all boxes. */
  previewLayout: boolean
  landscapeLayout: boolean
  wide: boolean
  /** A tablet is held at its edges, where nothing may be pressed. */
  tablet?: boolean
  height?: number
  onDoublePressTotalDistance?: (item: RoadbookItem) => void
  onPressNotes?: (item: RoadbookItem) => void
}

const BASE_HEIGHT = 184
const SMALLEST_LANDSCAPE_SCALE = 0.78
/** The notes grow no further: a high box on a tablet is no wider than a low one. */
const LARGEST_NOTES = 1.2
/** In a lower box the notes need the room more than the drawing does. */
const LOW_BOX = 100
/** A column that is wider than this makes no drawing larger. */
const DRAWING_ASPECT = 240 / 174
const NARROWEST_DISTANCES = 122
const WIDEST_DISTANCES = 170

const frameOf = ({ active, speedZoneActive, averageSpeedZoneActive }: RoadbookBoxProps) =>
  (averageSpeedZoneActive && styles.averageSpeedZone) ||
  (speedZoneActive && styles.speedZone) ||
  (active && styles.active)

/** One line of the roadbook: the distances, the way through, and what to mind. The same in light and dark. */
export const RoadbookBox = memo(function RoadbookBox(props: RoadbookBoxProps) {
  const { item, height = BASE_HEIGHT, landscapeLayout, previewLayout, wide } = props
  const scale = Math.max(height / BASE_HEIGHT, landscapeLayout ? SMALLEST_LANDSCAPE_SCALE : 0)
  const line = { borderRightWidth: landscapeLayout ? 2 : 1.5 }
  // The distances keep the width that their figures need, whatever the screen.
  const minWidth = Math.max(NARROWEST_DISTANCES, Math.min(0.62 * height, WIDEST_DISTANCES))
  const share = { width: landscapeLayout ? ('27%' as const) : wide ? ('15%' as const) : ('28%' as const), minWidth }
  const isLow = landscapeLayout || height < LOW_BOX
  const look = { item, height, scale, previewLayout, landscapeLayout }
  return (
    <View style={[styles.box, { height }, props.passed && (landscapeLayout ? styles.passedWide : styles.passed)]}>
      <View style={[styles.column, line, share]}>
        <BoxDistances {...look} onDoublePressTotal={props.onDoublePressTotalDistance} />
      </View>
      <View
        style={[styles.column, styles.diagram, line, isLow && styles.lowDiagram, { maxWidth: DRAWING_ASPECT * height }]}
      >
        <Tulip item={item} />
        {isPassageControl(item) && <View style={[styles.over, styles.control]} />}
      </View>
      <View style={[styles.column, isLow ? styles.lowNotes : styles.notes]}>
        <BoxNotes
          {...look}
          scale={landscapeLayout ? scale : Math.min(scale, LARGEST_NOTES)}
          waypointOrdinal={props.waypointOrdinal}
          onPress={props.onPressNotes}
        />
        {props.tablet && <ThumbRest side="right" />}
      </View>
      <View style={[styles.over, styles.frame, landscapeLayout && styles.boldFrame, frameOf(props)]} />
      {props.active && (
        <View style={styles.here}>
          <FixedText style={styles.hereText}>当前</FixedText>
        </View>
      )}
    </View>
  )
})

const styles = StyleSheet.create({
  box: { flexDirection: 'row', backgroundColor: '#FFFFFF', overflow: 'hidden' },
  passed: { opacity: 0.52 },
  passedWide: { opacity: 0.9 },
  column: { overflow: 'hidden', borderColor: '#111111' },
  diagram: { flex: 40, alignItems: 'center', justifyContent: 'center' },
  notes: { flex: 32 },
  // A low box leaves room beside its tulip.
  lowDiagram: { flex: 34 },
  lowNotes: { flex: 42 },
  over: { ...StyleSheet.absoluteFill, pointerEvents: 'none' },
  control: { borderWidth: 7, borderColor: '#F26DE1' },
  frame: { borderWidth: 1.5, borderColor: '#111111' },
  boldFrame: { borderWidth: 2 },
  active: { borderWidth: 3, borderColor: '#1677FF' },
  speedZone: { borderWidth: 3, borderColor: '#FF9400' },
  averageSpeedZone: { borderWidth: 3, borderColor: '#3857a5' },
  here: {
    position: 'absolute',
    top: 0,
    left: '30%',
    paddingHorizontal: 6,
    borderBottomLeftRadius: 7,
    borderBottomRightRadius: 7,
    backgroundColor: '#1677FF',
    pointerEvents: 'none',
  },
  hereText: { color: '#FFFFFF', fontSize: 10, lineHeight: 15, fontWeight: '800' },
})
