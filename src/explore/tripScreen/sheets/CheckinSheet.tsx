/*
 * Offers the check-in at one point, with its distance, task and ticket text above the buttons.
 * `manual` changes the wording, and together with a required photo it also takes away the choice
 * to do the task later. The check-in itself is the caller's work: the sheet only reports the
 * choice through `onCheckin`, or through `onLater`, which closing it calls as well.
 */
import { StyleSheet, Text, View } from 'react-native'
import { ofTable } from '@/server/readers'
import { PillButton } from '@/ui/PillButton'
import { useCarStyles, useCarTimes } from '@/ui/screen/inCar'
import { PrimaryButton, palette, SecondaryButton } from '@/ui/screenKit'
import { BottomSheet } from '@/ui/sheets/BottomSheet'
import { PointSymbol } from '../../points/PointSymbol'
import { RequiredTag } from '../../points/RequiredTag'
import type { TripPoint, TripTask } from '../../trip/exploreTrip'
import { formatMeters } from '../../trip/tripTexts'
import { Fact, useFate } from './sheetParts'

interface CheckinSheetProps {
  point: TripPoint
  /** The user opened the sheet; else it comes by itself on arrival. */
  manual: boolean
  /**
   * Null while it isn't known; the line then goes without a distance.
   */
  distanceM: number | null
  /**
   * Stands above the buttons as an alert, and doesn't disable them: the user can try again at
   * once.
   */
  trouble?: string
  /**
   * True from the main button, even at a point without a task; false only from the button that
   * puts the task off.
   */
  onCheckin: (withTask: boolean) => void
  onLater: () => void
}

/**
 * The first match wins, so the order of the tests decides where several hold.
 */
function checkinButton(
  { photoRequired, task }: Pick<TripPoint, 'photoRequired' | 'task'>,
  manual: boolean,
): { label: string; icon?: 'camera' } {
  // Comes before the task's type, since the photo is needed whatever the task is: a manual
  // check-in with a generic task still announces the camera. On arrival `photoRequired` has no say
  // in the label.
  if (manual && photoRequired) return { label: '拍照并手动打卡', icon: 'camera' }
  if (task?.taskType === 'photo') return { label: '拍照并打卡', icon: 'camera' }
  // An answer task matches none of the tests and gets the plain label, just as a point without a
  // task does.
  if (task?.taskType === 'generic') return { label: '打卡并完成任务' }
  return { label: manual ? '手动打卡' : '打卡' }
}

/** At a point: check in, with its task or without. */
export function CheckinSheet({ point, manual, distanceM, trouble, onCheckin, onLater }: CheckinSheetProps) {
  const styles = useCarStyles(STYLES)
  const fate = useFate()
  const { task } = point
  // A photo task can wait after a check-in on arrival, but not after a manual one with
  // `photoRequired`, where the photo belongs to the check-in. An answer task gets no second button
  // either.
  const mayWait = task !== null && task.taskType !== 'answer' && !(manual && point.photoRequired)
  // Compared with null because 0 metres is a distance too. The separator is part of the text, so
  // none is left over when the distance is missing.
  const away = distanceM === null ? '' : ` · 离 ${formatMeters(distanceM)}`
  return (
    <BottomSheet
      name={point.name}
      visible
      onClose={onLater}
      buttons={
        <>
          {trouble ? (
            <Text role="alert" style={styles.trouble}>
              {trouble}
            </Text>
          ) : null}
          <PrimaryButton {...checkinButton(point, manual)} onPress={() => onCheckin(true)} />
          {mayWait ? <SecondaryButton label="先打卡，任务稍后做" onPress={() => onCheckin(false)} /> : null}
          <PillButton kind="quiet" label="先不打" onPress={onLater} />
          <Text style={styles.foot}>{fate('没信号也能打，联网后补传')}</Text>
        </>
      }
    >
      <View style={styles.head}>
        <PointSymbol size={44 * useCarTimes()} symbol={point.symbol} required={point.checkin === 'required'} />
        <View style={styles.names}>
          <View style={styles.line}>
            <Text role="heading" numberOfLines={1} style={styles.name}>
              {point.name}
            </Text>
            {point.checkin === 'required' ? <RequiredTag /> : null}
          </View>
          <Text style={styles.near}>
            {manual ? '室内点 · 可以手动打卡' : '就在附近'}
            {away}
          </Text>
        </View>
      </View>
      {task ? <TaskCard task={task} /> : null}
      {point.ticketText ? <Fact label="门票" value={point.ticketText} /> : null}
    </BottomSheet>
  )
}

/**
 * Types without an entry, such as `generic`, are shown as 完成就算 on the card.
 */
const KINDS: Partial<Record<string, string>> = { photo: '拍照', answer: '简答' }

function TaskCard({ task }: { task: TripTask }) {
  const styles = useCarStyles(STYLES)
  return (
    <View style={styles.task}>
      <Text style={styles.kicker}>
        {task.required ? '必做任务' : '选做任务'} · {ofTable(KINDS, task.taskType) ?? '完成就算'}
      </Text>
      <Text style={styles.taskName}>{task.name}</Text>
      {task.instruction ? <Text style={styles.instruction}>{task.instruction}</Text> : null}
    </View>
  )
}

const STYLES = StyleSheet.create({
  head: { flexDirection: 'row', alignItems: 'center', gap: 14 },
  names: { flex: 1, gap: 2 },
  line: { flexDirection: 'row', alignItems: 'center', gap: 8 },
  name: { flexShrink: 1, fontSize: 19, lineHeight: 26, fontWeight: '800', color: palette.text },
  near: { fontSize: 13.5, lineHeight: 19, fontWeight: '600', color: palette.successText },
  task: {
    gap: 4,
    padding: 14,
    borderRadius: 14,
    borderWidth: 1,
    borderColor: 'rgba(14, 124, 107, 0.35)',
    backgroundColor: 'rgba(14, 124, 107, 0.1)',
  },
  kicker: { fontSize: 12.5, lineHeight: 18, fontWeight: '700', color: palette.successText },
  taskName: { fontSize: 16, lineHeight: 23, fontWeight: '700', color: palette.text },
  instruction: { fontSize: 14, lineHeight: 21, color: palette.textSoft },
  trouble: { textAlign: 'center', fontSize: 13.5, lineHeight: 20, fontWeight: '600', color: palette.warningText },
  foot: { textAlign: 'center', fontSize: 12.5, lineHeight: 18, color: palette.textMuted },
})
