/*
 * Lists the route's check-ins with their state and at most one action each. `stationLine` turns a
 * row into its text and `stationAction` picks the button, both from the same `StationRow`, so they
 * agree on the status. The sheet changes nothing itself: a tap on the place or on the button goes
 * to the callbacks of `PointActions` with the row's point.
 */
import { StyleSheet, Text, View } from 'react-native'
import { Glyph } from '@/ui/Glyph'
import { useCarStyles, useCarTimes } from '@/ui/screen/inCar'
import { palette } from '@/ui/screenKit'
import { BottomSheet } from '@/ui/sheets/BottomSheet'
import { Tappable } from '@/ui/Tappable'
import { PointSymbol } from '../../points/PointSymbol'
import type { TripPoint } from '../../trip/exploreTrip'
import { formatMeters } from '../../trip/tripTexts'
import type { StationRow } from '../roadbook/rowState'
import { SheetTitle } from './sheetParts'

/** Within this distance of a point the list offers to check in by hand. */
const MANUAL_WITHIN_M = 300

/**
 * The check-in's state comes first, then the task's, where there is one.
 */
function stationLine({ point, status, note, taskDone, distanceM }: StationRow): string {
  const { task, checkinValue, taskValue } = point
  const away = distanceM === null ? '' : `离 ${formatMeters(distanceM)} · `
  // All three texts are built and the status picks one. An open point worth 10 with a task worth 5
  // reads `+15 分`, after the distance if that is known. `filter` drops a missing note together
  // with its separator.
  const state = {
    done: '已打卡',
    pending: ['待确认', note].filter(Boolean).join(' · '),
    open: `${away}+${checkinValue + taskValue} 分`,
  }[status]
  if (!task) return state
  // A finished task is no longer called required or optional.
  return `${state} · 任务${taskDone ? '已完成' : task.required ? '（必做）' : '（选做）'}`
}

/**
 * The labels are values as well: the sheet prints them and compares with them to choose the
 * callback. After a change of wording here the compiler points out the comparisons that no longer
 * match.
 */
type Action = '做任务' | '手动打卡' | '打卡'

/**
 * Null means that the row has no button; its place can still be tapped.
 */
function stationAction({ point, status, taskDone, distanceM, isHere }: StationRow): Action | null {
  // After the check-in only the task can be left to do.
  if (status === 'done') return point.task && !taskDone ? '做任务' : null
  // The check-in is already made and waits for the server's word, so no second one is offered.
  if (status === 'pending') return null
  // An unknown distance doesn't count as near, and 300 m exactly does.
  const isNear = distanceM !== null && distanceM <= MANUAL_WITHIN_M
  // By hand goes first: where it is allowed, a user within 300 m gets 手动打卡 even when `isHere`
  // holds. At 250 m from a point that doesn't allow it, `isHere` alone decides.
  return point.manualAllowed && isNear ? '手动打卡' : isHere ? '打卡' : null
}

/** What can be done about a point of the trip. */
export interface PointActions {
  onShow: (point: TripPoint) => void
  /**
   * `manual` is true only for the button 手动打卡.
   */
  onCheckin: (point: TripPoint, manual: boolean) => void
  onDoTask: (point: TripPoint) => void
}

interface StationsSheetProps extends PointActions {
  /**
   * Shown in the order given. The point keys serve as React keys, so a point may not appear twice.
   */
  rows: StationRow[]
  onClose: () => void
}

/** All check-ins of the route, and what is still to be done at them. */
export function StationsSheet({ rows, onClose, onShow, onCheckin, onDoTask }: StationsSheetProps) {
  const styles = useCarStyles(STYLES)
  const times = useCarTimes()
  return (
    <BottomSheet name="全部站点" visible onClose={onClose} buttons={null}>
      <View style={styles.head}>
        <SheetTitle text="全部站点" />
        <Tappable aria-label="关闭" hitSlop={10} onPress={onClose} style={styles.close}>
          <Glyph name="close" size={20 * times} color={palette.textMuted} />
        </Tappable>
      </View>
      {rows.map((row) => {
        const { point, status } = row
        const action = stationAction(row)
        return (
          <View key={point.pointKey} style={styles.row}>
            <Tappable
              aria-label={point.name}
              accessibilityHint="在地图上看"
              onPress={() => onShow(point)}
              style={styles.place}
            >
              <PointSymbol size={30 * times} symbol={point.symbol} required={point.checkin === 'required'} />
              <View style={styles.texts}>
                <Text numberOfLines={1} style={styles.name}>
                  {point.name}
                </Text>
                <Text numberOfLines={2} style={[styles.state, styles[status]]}>
                  {stationLine(row)}
                </Text>
              </View>
            </Tappable>
            {action ? (
              <Tappable
                aria-label={`${point.name}：${action}`}
                onPress={() => (action === '做任务' ? onDoTask(point) : onCheckin(point, action === '手动打卡'))}
                style={styles.action}
              >
                <Text style={styles.actionLabel}>{action}</Text>
              </Tappable>
            ) : null}
          </View>
        )
      })}
    </BottomSheet>
  )
}

/**
 * `done`, `pending` and `open` have to be named like the values of `status`, because the rows find
 * their colour with `styles[status]`.
 */
const STYLES = StyleSheet.create({
  head: { flexDirection: 'row', alignItems: 'center', justifyContent: 'space-between' },
  close: { width: 44, height: 44, marginRight: -12, alignItems: 'center', justifyContent: 'center' },
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 10,
    borderBottomWidth: StyleSheet.hairlineWidth,
    borderBottomColor: palette.border,
  },
  place: { flex: 1, minHeight: 60, flexDirection: 'row', alignItems: 'center', gap: 12, paddingVertical: 8 },
  texts: { flex: 1, gap: 1 },
  name: { fontSize: 15.5, lineHeight: 22, fontWeight: '700', color: palette.text },
  state: { fontSize: 13, lineHeight: 18 },
  done: { color: palette.successText },
  pending: { color: palette.warningText },
  open: { color: palette.textMuted },
  action: {
    minHeight: 44,
    justifyContent: 'center',
    paddingHorizontal: 14,
    borderRadius: 12,
    borderWidth: 1,
    borderColor: palette.accent,
  },
  actionLabel: { fontSize: 13.5, lineHeight: 19, fontWeight: '700', color: palette.accentText },
})
