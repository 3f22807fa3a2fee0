/*
 * Draws the two tables of a regularity section, one of its averages and one of its kilometres,
 * with a shared helper that lays the texts out in weighted columns. The average table takes the
 * whole section state and works out on every drawing which segment is in force, which decides the
 * highlight and whether a row may be removed. A removal goes from a long press through a question
 * into the tools store, while adding is left to the caller. The kilometre table gets just the
 * table of averages, the log and the last whole kilometre, and computes ideal times and deviations
 * from them itself.
 */
import { memo } from 'react'
import { Pressable, StyleSheet, Text, View } from 'react-native'
import { appAlert } from '@/ui/dialogs/dialogs'
import { Glyph } from '@/ui/Glyph'
import { Tappable } from '@/ui/Tappable'
import { formatDuration } from '../clock/clockTexts'
import { MONO, Panel, tp } from '../toolKit'
import { useToolsStore } from '../toolsStore'
import { STATUS_COLOURS, seconds, sectionKm } from './readings'
import {
  currentSegmentIndex,
  idealElapsedMs,
  type RegularityState,
  regularityStatus,
  removeSegment,
  segmentResults,
} from './regularity'

const COMING_KILOMETRES = 2

/** Shares of the width: a stretch such as 12.30–15.40 and a time with its hours have to fit on a small phone. */
const SEGMENT_WIDTHS = [5, 10, 5, 8]
/**
 * One share per column, in the order of the texts. The heading and the rows use the same array,
 * which is what keeps the columns under their titles.
 */
const KILOMETRE_WIDTHS = [4, 9, 9, 6]

/**
 * `widths` has to be as long as `texts`, since both are read by the same index. A colour that is
 * missing or undefined leaves the default of `styles.cell`.
 */
interface CellsProps {
  widths: number[]
  texts: string[]
  colours?: (string | undefined)[]
}

/**
 * Returns the bare texts without a view around them, so the parent has to be a row for the `flex`
 * shares to act as widths. The first column stays left-aligned and the others end at the right, so
 * that figures stand under each other.
 */
const Cells = ({ widths, texts, colours = [] }: CellsProps) =>
  texts.map((text, index) => (
    <Text
      key={String(index)}
      numberOfLines={1}
      adjustsFontSizeToFit
      style={[
        styles.cell,
        { flex: widths[index] },
        index > 0 && styles.end,
        colours[index] ? { color: colours[index] } : null,
      ]}
    >
      {text}
    </Text>
  ))

/**
 * Taken from what `segmentResults` returns, so a field added there reaches the rows without a
 * second declaration.
 */
type SegmentRow = ReturnType<typeof segmentResults>[number]

interface SegmentTableProps {
  regularity: RegularityState
  /** Stands in for a table that is still empty. */
  targetKmh: number
  onAdd: () => void
}

/**
 * The row is a snapshot from the drawing that was pressed. It supplies the texts of the question
 * and the index, but whether the segment may still go is decided in the updater, on the state the
 * store holds when the answer comes.
 */
function offerRemoval({ index, fromM, speedKmh }: SegmentRow): void {
  const remove = () =>
    useToolsStore.getState().updateRegularity((state) => {
      // The car may have got there while the question stood.
      const isReached = state.startedAt !== null && index <= currentSegmentIndex(state.segments, state.distanceM)
      // Handing back the same `state` leaves the section as it was. Before the start nothing
      // counts as reached, so a planned segment can go; index 0 would be kept by `removeSegment`
      // in any case.
      return isReached ? state : { ...state, segments: removeSegment(state.segments, index) }
    })
  appAlert(`删掉第 ${index + 1} 段？`, `${sectionKm(fromM)} km 起 ${speedKmh.toFixed(1)} km/h`, [
    { text: '取消', style: 'cancel' },
    { text: '删掉', style: 'destructive', onPress: remove },
  ])
}

/**
 * A null deviation covers both the segment that is being driven and those still to come;
 * `isCurrent` tells them apart. `seconds` drops the sign, so the word has to carry it: -1500 gives
 * 快 1.50, yet in the on-time colour, because it lies within the band of 2000 ms.
 */
function resultOf(deltaMs: number | null, isCurrent: boolean): [text: string, colour: string] {
  if (deltaMs === null) return [isCurrent ? '进行中' : '--', tp.textMuted]
  return [`${deltaMs < 0 ? '快' : '慢'} ${seconds(deltaMs, 2)}`, STATUS_COLOURS[regularityStatus(deltaMs)]]
}

/** The averages of the section, with what came out at the end of each. */
export function SegmentTable({ regularity, targetKmh, onAdd }: SegmentTableProps) {
  const { segments, crossings, startedAt, distanceM } = regularity
  const isStarted = startedAt !== null
  // This is -1 for an empty table, and it can be 0 before the start too, when the distance is 0.
  // Hence it counts as the current segment just together with `isStarted`.
  const current = currentSegmentIndex(segments, distanceM)
  // Shaped like a real result, open-ended from 0, so that it runs through the same drawing code.
  // Its index of 0 also rules out a long press on it.
  const planned: SegmentRow = { index: 0, fromM: 0, toM: null, speedKmh: targetKmh, deltaMs: null }
  const rows = segments.length > 0 ? segmentResults(segments, crossings) : [planned]

  return (
    <Panel style={styles.table}>
      <View style={styles.head}>
        <Cells widths={SEGMENT_WIDTHS} texts={['分段', '里程', '均速', '结果']} />
      </View>
      {rows.map((row) => {
        const { index, fromM, toM, speedKmh } = row
        const isCurrent = isStarted && index === current
        // The same rule as in `offerRemoval`, applied at drawing time. With four segments and
        // index 1 in force, rows 2 and 3 can be removed; before the start it would be rows 1 to 3.
        const mayGo = index > 0 && (!isStarted || index > current)
        const [result, resultColour] = resultOf(row.deltaMs, isCurrent)
        const colour = isCurrent ? tp.accentText : undefined
        return (
          <Pressable
            key={index}
            accessibilityHint={mayGo ? '长按删除这一段' : undefined}
            onLongPress={mayGo ? () => offerRemoval(row) : undefined}
            style={styles.row}
          >
            <Cells
              widths={SEGMENT_WIDTHS}
              texts={[
                `第 ${index + 1} 段`,
                toM === null ? `${sectionKm(fromM)}起` : `${sectionKm(fromM)}–${sectionKm(toM)}`,
                speedKmh.toFixed(1),
                result,
              ]}
              colours={[colour, colour, colour, resultColour]}
            />
          </Pressable>
        )
      })}
      <Tappable onPress={onAdd} style={styles.add} dim={0.6}>
        <Glyph name="add" size={20} color={tp.accentText} />
        <Text style={styles.addLabel}>加一段（按路书：第几公里换成多少均速）</Text>
      </Tappable>
    </Panel>
  )
}

/**
 * The distance in metres is left out on purpose of `memo`, which compares props shallowly: it
 * would differ with each movement. `advanceRegularity` hands on the same `kmLog` array until a
 * kilometre is crossed, so pass the arrays straight from the state; a fresh copy would redraw the
 * whole list.
 */
interface KilometreTableProps extends Pick<RegularityState, 'segments' | 'kmLog'> {
  /** The last whole kilometre. */
  reached: number
}

/** Each kilometre that was driven, and when the next ones are due. A long list is drawn once a kilometre, not with each fix. */
export const KilometreTable = memo(({ segments, kmLog, reached }: KilometreTableProps) => {
  // The table counts in kilometres and `idealElapsedMs` in metres. At 36 km/h, which is 10 m/s,
  // kilometre 1 is due after 100,000 ms.
  const ideal = (km: number) => idealElapsedMs(segments, km * 1000)
  // With `reached` at 3 these are kilometres 4 and 5. They must not overlap the log, because the
  // kilometre is the key in both lists.
  const coming = Array.from({ length: COMING_KILOMETRES }, (_, index) => reached + 1 + index)
  const muted = Array(4).fill(tp.textMuted)
  return (
    <Panel style={styles.table}>
      <View style={styles.head}>
        <Cells widths={KILOMETRE_WIDTHS} texts={['里程', '理想', '实际', '偏差']} />
      </View>
      {kmLog.map(({ km, actualMs }) => {
        // The log keeps actual times alone, so the deviation is taken against the table as it is
        // now. Positive means late.
        const deviation = actualMs - ideal(km)
        // `seconds` formats the absolute value, so the sign is put in front here: 99,250 ms
        // against an ideal 100,000 ms gives −0.750.
        const sign = deviation < 0 ? '−' : '+'
        return (
          <View key={km} style={styles.row}>
            <Cells
              widths={KILOMETRE_WIDTHS}
              texts={[km.toFixed(2), formatDuration(ideal(km)), formatDuration(actualMs), sign + seconds(deviation, 3)]}
              colours={[undefined, undefined, undefined, STATUS_COLOURS[regularityStatus(deviation)]]}
            />
          </View>
        )
      })}
      {coming.map((km) => (
        <View key={km} style={styles.row}>
          <Cells
            widths={KILOMETRE_WIDTHS}
            texts={[km.toFixed(2), formatDuration(ideal(km)), '--', '--']}
            colours={muted}
          />
        </View>
      ))}
    </Panel>
  )
})

/**
 * `head` and `row` need the same `gap`. The shares divide what the gaps leave over, so different
 * gaps would shift the titles against their columns.
 */
const styles = StyleSheet.create({
  table: { gap: 2, paddingVertical: 10 },
  head: { flexDirection: 'row', gap: 4, opacity: 0.7 },
  row: { minHeight: 36, flexDirection: 'row', alignItems: 'center', gap: 4 },
  cell: { ...MONO, fontSize: 13.5, lineHeight: 20, color: tp.text },
  end: { textAlign: 'right' },
  add: { minHeight: 48, flexDirection: 'row', alignItems: 'center', gap: 6 },
  addLabel: { flex: 1, fontSize: 15, lineHeight: 21, fontWeight: '700', color: tp.accentText },
})
