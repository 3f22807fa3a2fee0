/*
 * Draws one row of the roadbook: distance, number and symbol on the left, the arrow, then title,
 * note and task. `RoadbookRow` passes its props on to `Place` and `Texts`, and both use `isLight`
 * so that sizes agree across the row. The key to the illustrated story is a second touch target
 * laid over the row rather than nested in it. `Texts` therefore keeps an invisible copy of it in
 * the text flow, so that the note makes room. Measured heights go back to the caller through
 * `onHeight`.
 */
import { memo } from 'react'
import { StyleSheet, Text, View } from 'react-native'
import { Rect, Svg } from 'react-native-svg'
import { tapFeedback } from '@/ui/cues'
import { useCarStyles, useCarTimes } from '@/ui/screen/inCar'
import { Tappable } from '@/ui/Tappable'
import { twoDigits } from '@/ui/texts/localTime'
import { PointSymbol } from '../../points/PointSymbol'
import type { TripPoint } from '../../trip/exploreTrip'
import { checkinChip, turnTitle } from '../../trip/tripTexts'
import { ExploreArrow } from './ExploreArrow'
import type { RowState } from './rowState'
import { distanceText, type RowType } from './rowType'

interface RoadbookRowProps extends RowState {
  point: TripPoint
  /** The next target. */
  current: boolean
  /**
   * Greys the row and dims its arrow just as a check-in does, but leaves the note as it is.
   */
  passed: boolean
  compact: boolean
  arrowStyle: string
  type: RowType
  /**
   * Comes from outside so that rows given the same width have their arrows in one column.
   */
  distanceWidth: number
  /**
   * Height of the task's text without its border; it is needed to place the story key above the
   * task.
   */
  tagHeight: number
  onPressRow: (point: TripPoint) => void
  /**
   * Without it the story key is not shown, even if the point has a story.
   */
  onPressDetail?: (point: TripPoint) => void
  /**
   * Gets the point along with the height, so one unchanging function can serve many rows and
   * `memo` is not defeated by a new closure for each.
   */
  onHeight: (point: TripPoint, height: number) => void
}

/**
 * The first case that fits wins: a turn shows its tip, whatever its check-in state; a checked
 * place shows the state and time, such as "已打卡 · 14:05". Otherwise ticket and opening texts are
 * joined, skipping empty ones, and `checkinChip` fills in when both are missing.
 */
function rowNote(point: TripPoint, { checkedAt, pending }: Pick<RowState, 'checkedAt' | 'pending'>): string {
  if (point.kind === 'turn') return point.tip
  if (checkedAt !== null) return `${pending ? '待确认' : '已打卡'} · ${checkedAt}`
  return [point.ticketText, point.openText].filter(Boolean).join('；') || checkinChip(point)
}

/** Turns, and places that one only passes, take less room. */
const isLight = ({ kind, checkin, task }: TripPoint) => kind === 'turn' || (checkin === 'none' && !task)

/**
 * A turn is never marked as compulsory, even if its `checkin` says "required".
 */
const isRequired = ({ kind, checkin }: TripPoint) => kind !== 'turn' && checkin === 'required'

/** A row of the roadbook. Its colours are those of a printed one, also at night. */
export const RoadbookRow = memo(function RoadbookRow(props: RoadbookRowProps) {
  const { point, current, compact, arrowStyle, tagHeight, onPressRow, onPressDetail, onHeight } = props
  // Only the story key is styled through `useCarStyles`; the other texts take their sizes from
  // `type`.
  const { detail } = useCarStyles(DETAIL_STYLES)
  const isTurn = point.kind === 'turn'
  const isDone = props.checkedAt !== null || props.passed
  const title = isTurn ? turnTitle(point) : point.name
  // `compact` matters only to full rows: 48 instead of 58. Light rows have 40 either way.
  const arrowSize = isLight(point) ? 40 : compact ? 48 : 58
  // Being a const, this also lets TypeScript know that `onPressDetail` is defined wherever
  // `hasDetail` has been tested.
  const hasDetail = point.hasDetail && !isTurn && onPressDetail !== undefined
  // Binds the row's point to a callback and gives feedback first; used for both touch targets.
  const withFeedback = (act: (point: TripPoint) => void) => () => {
    tapFeedback()
    act(point)
  }
  return (
    <View
      onLayout={({ nativeEvent }) => onHeight(point, nativeEvent.layout.height)}
      style={[
        styles.row,
        isLight(point) ? styles.light : styles.full,
        isDone && styles.done,
        current && styles.current,
      ]}
    >
      <Tappable aria-label={title} onPress={withFeedback(onPressRow)} style={styles.whole}>
        <Place {...props} />
        <ExploreArrow arrowStyle={arrowStyle} move={point.move} dim={isDone} size={arrowSize} />
        <Texts {...props} title={title} hasDetail={hasDetail} />
      </Tappable>
      {hasDetail ? (
        <Tappable
          aria-label={`${point.name}的图文介绍`}
          hitSlop={8}
          onPress={withFeedback(onPressDetail)}
          style={[detail, styles.detailPlace, point.task && { bottom: PADDING + tagHeight + 2 * TASK_BORDER + GAP }]}
        >
          <DetailLabel />
        </Tappable>
      ) : null}
    </View>
  )
})

/** How far along the route, with the number and the symbol. */
const Place = ({ point, type, distanceWidth }: RoadbookRowProps) => (
  <View style={[styles.left, { width: distanceWidth }]}>
    <Text numberOfLines={1} style={[styles.distance, isLight(point) ? type.smallDistance : type.distance]}>
      {distanceText(point)}
    </Text>
    <View style={styles.place}>
      <Text style={[styles.seq, type.seq]}>{twoDigits(point.seq)}</Text>
      {point.kind === 'turn' ? null : (
        <PointSymbol size={isLight(point) ? 18 : 24} symbol={point.symbol} required={isRequired(point)} />
      )}
    </View>
  </View>
)

function Texts({ point, type, title, hasDetail, ...state }: RoadbookRowProps & { title: string; hasDetail: boolean }) {
  // The same style as on the real key, because the invisible copy must take up exactly as much
  // room.
  const { detail } = useCarStyles(DETAIL_STYLES)
  const isTurn = point.kind === 'turn'
  // Leaves turns out because their note is a tip, which should not take the colour of a check-in.
  const isChecked = !isTurn && state.checkedAt !== null
  const note = rowNote(point, state)
  return (
    <View style={styles.right}>
      <View style={styles.line}>
        {isTurn ? <Text style={[styles.tag, type.tag]}>路口</Text> : null}
        <Text numberOfLines={2} style={[styles.title, isLight(point) ? type.smallTitle : type.title]}>
          {title}
        </Text>
        {isRequired(point) ? <Text style={[styles.tag, type.tag, styles.required]}>必打卡</Text> : null}
      </View>
      <View style={styles.line}>
        {note ? (
          <Text
            numberOfLines={2}
            style={[styles.note, type.note, isChecked && (state.pending ? styles.pending : styles.checked)]}
          >
            {note}
          </Text>
        ) : null}
        {hasDetail ? (
          <View aria-hidden style={[detail, styles.detailRoom]}>
            <DetailLabel />
          </View>
        ) : null}
      </View>
      {point.task ? (
        <Text numberOfLines={1} style={[styles.task, type.tag, state.taskDone && styles.taskDone]}>
          {state.taskDone ? '✓ ' : ''}任务 · {point.task.name}
          {point.task.required ? ' · 必做' : ''}
        </Text>
      ) : null}
    </View>
  )
}

/**
 * Colour of the icon and its label; the border of the key has a lighter orange of its own.
 */
const DETAIL = '#E0480F'

/** A picture with its text. @public */
export const DetailIcon = ({ size = 12 }: { size?: number }) => (
  <Svg width={size} height={size} viewBox="0 0 12 12">
    <Rect x={0.6} y={0.6} width={4.8} height={4.8} rx={0.8} fill="none" stroke={DETAIL} strokeWidth={1.2} />
    {[
      [7, 1, 5],
      [7, 4, 5],
      [0, 7.5, 12],
      [0, 10.5, 9],
    ].map(([x, y, width]) => (
      <Rect key={y} x={x} y={y} width={width} height={1.2} rx={0.6} fill={DETAIL} />
    ))}
  </Svg>
)

/**
 * Used by the real key and by its invisible copy, so that the two cannot differ in width.
 */
const DetailLabel = () => (
  <>
    <DetailIcon size={12 * useCarTimes()} />
    <Text style={useCarStyles(DETAIL_STYLES).label}>图文介绍</Text>
  </>
)

/** The distance above and below what the row says. */
const PADDING = 8
/**
 * Space between the lines of text. The story key's position counts it too, so both move together
 * when it changes.
 */
const GAP = 2
/**
 * Counted twice in the key's position, for the upper and lower edge. With a `tagHeight` of 18 the
 * key sits 8 + 18 + 2 + 2 = 30 from the bottom.
 */
const TASK_BORDER = 1

const TEXT = '#1B1714'
const MUTED = '#7A7068'
const CHECKED = '#177245'
const TASK = '#0E7C6B'

/**
 * Entries are combined in arrays where later ones win: `required` recolours `tag`, and `current`
 * replaces the border but not the background, so a row that is both done and current is grey with
 * an orange frame.
 */
const styles = StyleSheet.create({
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    borderRadius: 12,
    borderWidth: 1,
    borderColor: '#E4DED2',
    backgroundColor: '#FFFFFF',
  },
  light: { minHeight: 58 },
  full: { minHeight: 84 },
  done: { backgroundColor: '#F4F1EB' },
  current: { borderWidth: 2, borderColor: '#FF5A1F' },
  whole: {
    flex: 1,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 8,
    paddingVertical: PADDING,
    paddingHorizontal: 10,
  },
  left: { gap: 2 },
  distance: { fontWeight: '800', fontVariant: ['tabular-nums'], color: TEXT },
  place: { flexDirection: 'row', alignItems: 'center', gap: 7 },
  seq: { fontVariant: ['tabular-nums'], color: MUTED },
  right: { flex: 1, gap: GAP },
  line: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', columnGap: 6, rowGap: 2 },
  tag: { paddingHorizontal: 5, borderRadius: 5, overflow: 'hidden', backgroundColor: '#EFEAE0', color: MUTED },
  required: { fontWeight: '700', backgroundColor: '#FF5A1F', color: '#FFFFFF' },
  title: { flexShrink: 1, fontWeight: '800', color: TEXT },
  note: { flexShrink: 1, color: MUTED },
  checked: { fontWeight: '700', color: CHECKED },
  pending: { fontWeight: '700', color: '#B45309' },
  task: {
    alignSelf: 'flex-start',
    maxWidth: '100%',
    paddingHorizontal: 6,
    borderRadius: 6,
    borderWidth: TASK_BORDER,
    borderColor: TASK,
    color: TASK,
  },
  taskDone: { borderColor: CHECKED, color: CHECKED },
  /** The key to the place's story is beside the note, or below a long one; a task has the last line for itself. */
  detailPlace: { position: 'absolute', right: 10, bottom: PADDING },
  detailRoom: { marginLeft: 'auto', opacity: 0 },
})

/**
 * Kept apart from `styles` because `useCarStyles` takes a whole sheet, and only the story key is
 * to pass through it.
 */
const DETAIL_STYLES = StyleSheet.create({
  detail: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 4,
    minHeight: 28,
    paddingHorizontal: 7,
    borderRadius: 8,
    borderWidth: 1,
    borderColor: '#FF5A1F',
    backgroundColor: '#FFF4EE',
  },
  label: { fontSize: 11.5, lineHeight: 16, fontWeight: '700', color: DETAIL },
})
