/*
 * Shows the read-only facts of a stage card: how the stage starts, when and from which place the
 * driver departs, and the stage's speed limit, length and end points. Each component works out its
 * texts from the task on every render and keeps no state of its own. Planned times come from
 * plannedStartOf, and comparisons with the present go through serverTime, so that the phone's
 * clock is corrected first. What is unknown appears as a dash or as 待确认 instead of leaving a gap.
 */
import { StyleSheet, Text, View } from 'react-native'
import { formatCoordinate } from '@/events/eventFormats'
import { whyCalledOff } from '@/events/mayStart'
import { plannedStartOf } from '@/events/plannedStart'
import {
  buildStartBadge,
  describeStaleStart,
  formatStartClock,
  formatStartDate,
  formatWindowRangeWithDate,
  resolveStartPhase,
  START_MODE_HINTS,
  START_MODE_LABELS,
} from '@/events/startSchedule'
import { useStagePlan } from '@/events/workbench/stagePlan'
import { numberOrNull } from '@/server/readers'
import { FittedText } from '@/ui/FittedText'
import { palette } from '@/ui/theme'
import { serverTime, startBadgeStyle, startBadgeTextStyle } from './cardTimes'
import type { StageCardProps } from './stageCardProps'
import { Notice } from './stageNotices'

/**
 * The caller decides whether the stage has begun; here it only silences the start badge and the
 * stale-start notice.
 */
type FactsProps = StageCardProps & { isBegun: boolean }

export function StartModeLine({ task, now, isBegun }: FactsProps) {
  const { startMode, ownStartTime: plannedStartTime } = plannedStartOf(task)
  // The hook has to stay on the left of the &&. Behind !isBegun it would be skipped once the stage
  // begins, and React needs the same hooks in the same order on every render.
  const isAhead = whyCalledOff({ ...useStagePlan(task.event.id, task.stage.id), task }) === null && !isBegun
  // A stage that has begun or is called off gets no badge, so its line holds only the mode and its
  // hint.
  const badge = isAhead ? buildStartBadge({ startMode, plannedStartTime, now: serverTime(task, now) }) : null
  return (
    <View style={styles.modeLine}>
      <Text style={styles.mode}>
        {START_MODE_LABELS[startMode]}
        <Text style={styles.modeHint}>{`  ${START_MODE_HINTS[startMode]}`}</Text>
      </Text>
      {badge ? (
        <View style={[styles.badge, startBadgeStyle(badge.tone)]}>
          <Text style={[styles.badgeText, startBadgeTextStyle(badge.tone)]}>{badge.text}</Text>
        </View>
      ) : null}
    </View>
  )
}

/**
 * A rolling window takes its time and date from the schedule's two bounds; every other mode shows
 * the planned start.
 */
function departureTime({ task }: StageCardProps): { label: string; time: string; date: string | null } {
  const { rollingWindowFrom, rollingWindowTo } = task.schedule
  const { startMode, plannedStartTime } = plannedStartOf(task)
  if (startMode === 'rolling_window') {
    // Without a usable window the time reads 待确認 and the date stays null, which makes Departure
    // leave out the date line.
    const window = formatWindowRangeWithDate(rollingWindowFrom, rollingWindowTo)
    return { label: '发车窗口', time: window?.range ?? '待确认', date: window?.date ?? null }
  }
  const time = formatStartClock(plannedStartTime) ?? '待确认'
  return { label: '计划发车', time, date: formatStartDate(plannedStartTime) }
}

export function Departure(props: FactsProps) {
  const { task, now, isBegun } = props
  const { assignment, schedule, accessMode } = task
  const { label, time, date } = departureTime(props)
  // The bib number wins over the start order: bib 12 gives 车号 12, and with no bib an order of 3
  // gives 顺序 3. An empty bib counts as none, whereas an order of 0 is still shown. Without an
  // assignment the version of the start list stands in.
  const place = assignment
    ? assignment.bibNo
      ? `车号 ${assignment.bibNo}`
      : `顺序 ${assignment.startOrder ?? '—'}`
    : `发车表 V${schedule.versionNo}`
  // The || lets an empty group name fall through like a missing one; a ?? would leave a blank
  // line.
  const group = assignment?.groupName || (accessMode === 'admin_preview' ? '预览正式赛段' : '未分组')

  const { startMode, plannedStartTime } = plannedStartOf(task)
  const start = resolveStartPhase({ plannedStartTime, now: serverTime(task, now) })
  // Only a fixed start can be stale, and only until the stage has begun. The check also tells
  // TypeScript that start isn't null in the notice below, which works because both are constants.
  // There the remaining time changes its sign: -600000 ms left becomes 600000 ms elapsed.
  const isStale = startMode === 'fixed' && !isBegun && start?.phase === 'stale'
  return (
    <>
      <View style={styles.departure}>
        <View style={styles.time}>
          <Text style={styles.label}>{label}</Text>
          <FittedText style={styles.clock}>{time}</FittedText>
          {date ? <Text style={styles.label}>{date}</Text> : null}
        </View>
        <View style={styles.place}>
          <Text style={styles.bib}>{place}</Text>
          <Text numberOfLines={2} style={[styles.label, styles.group]}>
            {group}
          </Text>
        </View>
      </View>
      {isStale ? (
        <Notice
          tone="danger"
          icon="alert-circle-outline"
          text={describeStaleStart({ plannedStartTime, elapsedMs: -start.remainingMs })}
        />
      ) : null}
    </>
  )
}

/** @public */
export const formatMaxSpeed = (kph: number | null): string => (kph === null ? '—' : `${kph} km/h`)

/**
 * An empty roadbook has neither a first nor a last item, so both places come out as a dash, the
 * same as with no roadbook.
 */
const placeOf = (item: { lat: number; lng: number } | undefined) =>
  item ? `${formatCoordinate(item.lat)}, ${formatCoordinate(item.lng)}` : '—'

export function StageDetails({ task, roadbook }: StageCardProps) {
  // Zero is treated like an unknown distance and shows a dash, while 12.3 becomes 12.30 km. The
  // speed limit differs: only null turns into a dash there.
  const km = numberOrNull(task.stage.distanceKm)
  return (
    <View style={styles.details}>
      <StageDetailCard label="最高速度" value={formatMaxSpeed(task.stage.maxSpeedKph)} />
      <StageDetailCard label="公里数" value={km ? `${km.toFixed(2)} km` : '—'} />
      <StageDetailCard label="起点GPS" value={placeOf(roadbook?.items[0])} />
      <StageDetailCard label="终点GPS" value={placeOf(roadbook?.items.at(-1))} />
    </View>
  )
}

/** @public */
export const StageDetailCard = ({ label, value }: { label: string; value: string }) => (
  <View style={styles.detail}>
    <Text style={styles.label}>{label}</Text>
    <Text numberOfLines={2} style={styles.detailValue}>
      {value}
    </Text>
  </View>
)

const styles = StyleSheet.create({
  modeLine: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: 8 },
  mode: { flexGrow: 1, flexShrink: 1, fontSize: 14, lineHeight: 20, fontWeight: '700', color: palette.text },
  modeHint: { fontSize: 13, fontWeight: '400', color: palette.textMuted },
  badge: { paddingHorizontal: 10, paddingVertical: 4, borderRadius: 999, borderWidth: 1 },
  badgeText: { fontSize: 13, lineHeight: 18, fontWeight: '700', fontVariant: ['tabular-nums'] },
  departure: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12,
    padding: 14,
    borderRadius: 14,
    backgroundColor: palette.surfaceDeep,
    borderWidth: 1,
    borderColor: palette.border,
  },
  time: { flex: 1, minWidth: 0, gap: 1 },
  clock: {
    fontSize: 28,
    lineHeight: 36,
    fontWeight: '800',
    fontVariant: ['tabular-nums'],
    color: palette.text,
  },
  // A long group makes no room for itself at the clock's cost.
  place: { alignItems: 'flex-end', maxWidth: '50%', gap: 1 },
  group: { textAlign: 'right' },
  bib: { fontSize: 17, lineHeight: 24, fontWeight: '800', color: palette.accentText },
  label: { fontSize: 12, lineHeight: 17, color: palette.textMuted },
  details: { flexDirection: 'row', flexWrap: 'wrap', gap: 8 },
  detail: {
    flexGrow: 1,
    flexBasis: '45%',
    gap: 2,
    paddingHorizontal: 12,
    paddingVertical: 8,
    borderRadius: 12,
    backgroundColor: palette.surfaceRaised,
  },
  detailValue: { fontSize: 14, lineHeight: 20, fontWeight: '600', color: palette.text },
})
