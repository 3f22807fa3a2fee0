/*
 * Shows whichever sheet the page has open over the trip: the menu, the stations, a point's details
 * or one of two ways to confirm the end. The page owns that state, so opening, switching and
 * closing go through `onOpen`, with null for none. Actions from the sheets close them first and
 * then call the page's handlers. What a sheet offers is worked out from the live run on each
 * render and so follows the user while it is open.
 */
import { StyleSheet, Text, View } from 'react-native'
import { MoreMenu, type MoreMenuItem } from '@/execution/finish/MoreMenu'
import { ofTable } from '@/server/readers'
import { appAlert } from '@/ui/dialogs/dialogs'
import { PrimaryButton, palette, SecondaryButton } from '@/ui/screenKit'
import { pendingCounts, scopeOf } from '../journey/journeyCounts'
import { RoutePointSheet } from '../points/RoutePointSheet'
import type { TripPoint } from '../trip/exploreTrip'
import { isTarget } from '../trip/targets'
import { useExploreTripStore } from '../tripStore'
import type { Anchor } from './MapPane'
import { distanceFrom, isHere, stationRows } from './roadbook/rowState'
import { FinishTripSheet, FinishZoneConfirm } from './sheets/finishSheets'
import { type PointActions, StationsSheet } from './sheets/StationsSheet'
import type { LiveRun } from './useLiveTrip'

/**
 * Just the menu has an anchor and just the detail a point. That point is the one pressed; whether
 * it is checked or done is looked up in the live run by its key.
 */
export type OpenSheet =
  { kind: 'menu'; anchor: Anchor } | { kind: 'detail'; point: TripPoint } | { kind: 'stations' | 'finish' | 'zone' }

interface TripSheetsProps extends PointActions {
  sheet: OpenSheet | null
  live: LiveRun
  isEnding: boolean
  onOpen: (sheet: OpenSheet | null) => void
  onPause: () => void
  /**
   * `early` is true when the journey ends outside the finish zone.
   */
  onFinish: (early: boolean) => void
}

/**
 * Asks first, because the choice can't be taken back. Cancelling leaves the upload as it is.
 */
function stopTrack() {
  appAlert('不再上传轨迹？', '之后只在打卡时传一次位置。已经传上去的不撤回，改了也不能再改回来。', [
    { text: '继续上传', style: 'cancel' },
    { text: '不再上传', onPress: () => useExploreTripStore.getState().stopUploadingTrack() },
  ])
}

/** What the user opens over the running trip. */
export function TripSheets(props: TripSheetsProps) {
  const { sheet, live, onOpen, onShow, onCheckin, onDoTask, onPause, onFinish } = props
  const { trip, journey, checked, done, here, forecast, isInFinishZone } = live
  const close = () => onOpen(null)
  /** Closes the sheet before it acts. */
  const then =
    <A extends unknown[]>(act: (...args: A) => void) =>
    (...args: A) => {
      // Closing first matters: an act that opens a sheet of its own would have it closed again at
      // once if the order were reversed.
      close()
      act(...args)
    }
  // The same wrapped actions serve the stations and the foot of a point, so both close before they
  // act.
  const actions = { onShow: then(onShow), onCheckin: then(onCheckin), onDoTask: then(onDoTask) }
  const detail = sheet?.kind === 'detail' ? sheet.point : null
  // The 'finish' sheet judges the zone at the moment of confirming: opened outside and confirmed
  // after the user has come into the zone, the end isn't early. The 'zone' sheet passes false in
  // any case, even if the user has meanwhile left.
  return (
    <>
      {sheet?.kind === 'menu' ? <MoreMenu anchor={sheet.anchor} items={menuItems(props)} onClose={close} /> : null}
      {sheet?.kind === 'stations' ? (
        <StationsSheet rows={stationRows(trip, journey, checked, done, here)} onClose={close} {...actions} />
      ) : null}
      {sheet?.kind === 'finish' ? (
        <FinishTripSheet
          forecast={forecast}
          remainingM={live.remainingM}
          pending={pendingCounts(journey)}
          paused={journey.status === 'paused'}
          onPause={then(onPause)}
          onConfirm={then(() => onFinish(!isInFinishZone))}
          onCancel={close}
        />
      ) : null}
      {sheet?.kind === 'zone' ? (
        <FinishZoneConfirm forecast={forecast} onCancel={close} onConfirm={then(() => onFinish(false))} />
      ) : null}
      {detail ? (
        <RoutePointSheet
          textFirst
          point={detail}
          awayM={distanceFrom(here, detail)}
          onClose={close}
          footer={<PointFoot point={detail} live={live} {...actions} />}
        />
      ) : null}
    </>
  )
}

/**
 * Lists the entries in menu order, with false for those that don't apply now. The two entries for
 * ending may share a key, since their conditions exclude each other; with a finish pending neither
 * appears. Stopping the upload is offered only if the journey uploads in full and the trip doesn't
 * demand that.
 */
function menuItems({ live, isEnding, onOpen, onPause }: TripSheetsProps): MoreMenuItem[] {
  const { trip, journey, isInFinishZone } = live
  const items: (MoreMenuItem | false)[] = [
    { key: 'stations', label: '全部站点', icon: 'list-outline', onPress: () => onOpen({ kind: 'stations' }) },
    scopeOf(journey) === 'full' &&
      trip.minUploadScope !== 'full' && {
        key: 'scope',
        label: '不再上传轨迹',
        icon: 'eye-off-outline',
        onPress: stopTrack,
      },
    journey.status !== 'paused' && { key: 'pause', label: '暂停', icon: 'pause-circle-outline', onPress: onPause },
    !isEnding &&
      isInFinishZone && {
        key: 'finish',
        label: '结束旅程',
        icon: 'flag-outline',
        tone: 'success',
        // Within the zone a short confirmation is enough.
        onPress: () => onOpen({ kind: 'zone' }),
      },
    !isEnding &&
      !isInFinishZone && {
        key: 'finish',
        label: '提前结束…',
        icon: 'stop-circle-outline',
        tone: 'danger',
        // Elsewhere the fuller sheet opens, which also shows the remaining distance and what is
        // pending, and offers a pause instead.
        onPress: () => onOpen({ kind: 'finish' }),
      },
  ]
  // The explicit comparison with false lets TypeScript narrow the list to `MoreMenuItem[]`.
  return items.filter((item) => item !== false)
}

interface PointFootProps extends PointActions {
  point: TripPoint
  live: LiveRun
}

/** Below the text of a point: its task, and what can be done there. */
function PointFoot({ point, live, onShow, onCheckin, onDoTask }: PointFootProps) {
  // Covers both buttons, which `manualAllowed` keeps apart: without it, checking in is offered
  // only while the user is at the point; with it, a manual check-in is offered at any distance.
  // The second argument of `onCheckin` tells the two apart.
  const mayCheckIn = isTarget(point) && !live.checked.has(point.pointKey)
  return (
    <>
      {mayCheckIn && !point.manualAllowed && isHere(live.here, point) ? (
        <PrimaryButton label="打卡" icon="checkmark-circle-outline" onPress={() => onCheckin(point, false)} />
      ) : null}
      {point.task ? (
        <View style={styles.task}>
          <View style={styles.taskTexts}>
            <Text style={styles.taskName}>
              任务 · {point.task.name}
              {point.task.required ? ' · 必做' : ''}
            </Text>
            {point.task.instruction ? <Text style={styles.text}>{point.task.instruction}</Text> : null}
            <TaskState point={point} live={live} onDoTask={onDoTask} />
          </View>
          {point.taskValue === 0 ? null : <Text style={styles.value}>+{point.taskValue} 分</Text>}
        </View>
      ) : null}
      <SecondaryButton label="在地图上看" icon="map-outline" onPress={() => onShow(point)} />
      {mayCheckIn && point.manualAllowed ? (
        <SecondaryButton label="手动打卡" icon="hand-left-outline" onPress={() => onCheckin(point, true)} />
      ) : null}
    </>
  )
}

/**
 * By task type. A type without an entry gets the general label in `TaskState`.
 */
const TASK_BUTTONS: Partial<Record<string, string>> = { answer: '去作答', photo: '去拍照' }

/** What is still to be done for a task. */
function TaskState({ point, live, onDoTask }: Pick<PointFootProps, 'point' | 'live' | 'onDoTask'>) {
  // The order of the checks matters: a finished task says so even during a pause, and a missing
  // check-in is named before the journey's status is looked at.
  if (live.done.has(point.pointKey)) return <Text style={styles.done}>✓ 已完成</Text>
  if (!live.checked.has(point.pointKey)) return <Text style={styles.text}>先到这里打卡，再做任务</Text>
  // During a pause a task that is still open has no button.
  if (live.journey.status !== 'running') return null
  const label = ofTable(TASK_BUTTONS, point.task?.taskType) ?? '完成任务'
  return (
    <View style={styles.taskButton}>
      <PrimaryButton size="compact" label={label} onPress={() => onDoTask(point)} />
    </View>
  )
}

const styles = StyleSheet.create({
  task: {
    flexDirection: 'row',
    gap: 12,
    padding: 14,
    borderRadius: 14,
    borderWidth: 1,
    borderColor: palette.border,
    backgroundColor: palette.surfaceDeep,
  },
  taskTexts: { flex: 1, gap: 4 },
  taskName: { fontSize: 15, lineHeight: 21, fontWeight: '700', color: palette.text },
  text: { fontSize: 13.5, lineHeight: 20, color: palette.textSoft },
  done: { fontSize: 13.5, lineHeight: 20, fontWeight: '700', color: palette.successText },
  value: { fontSize: 14, lineHeight: 21, fontWeight: '800', color: palette.accentText },
  taskButton: { alignSelf: 'flex-start', marginTop: 6 },
})
