import { StyleSheet, Text, View } from 'react-native'
import { START_MODE_HINTS, START_MODE_LABELS } from '@/events/startSchedule'
import { useIsLying } from '@/ui/screen/useIsLying'
import { PrimaryButton } from '@/ui/screenKit'
import { Tappable } from '@/ui/Tappable'
import { fixedDarkPalette as dark } from '@/ui/theme'
import { Countdown } from './blocks/Countdown'
import { StartGuide } from './blocks/StartGuide'
import { Strip } from './blocks/Strip'
import { StartWindowStrip, StartZoneStrip } from './blocks/strips'
import type { StageAtStart } from './useStageStart'

/** The last thing a driver looks at before the stage: dark in both themes, for the sun and for the night. */
export function DeparturePanel({ stage, onStart }: { stage: StageAtStart; onStart: () => void }) {
  const { startMode, hasStartNode, zone, start } = stage
  const isFixed = startMode === 'fixed'
  // What has to be done stands beside the way there: below it nobody would see it.
  const isLying = useIsLying()
  const part = isLying ? styles.side : styles.part
  // A driver who still queues has no use for the button, and the start comes by itself.
  const isEarly = isFixed && (start?.phase === 'waiting' || start?.phase === 'countdown')
  return (
    <View style={styles.panel}>
      <Text role="heading" aria-level={2} style={styles.title}>
        发车
        <Text style={styles.mode}>{`  ${START_MODE_LABELS[startMode]} · ${START_MODE_HINTS[startMode]}`}</Text>
      </Text>
      <View style={isLying ? styles.sides : styles.part}>
        <View style={part}>{isFixed ? <FixedStart {...stage} /> : <RollingStart {...stage} />}</View>
        <View style={part}>
          {hasStartNode ? <StartZoneStrip startMode={startMode} zone={zone} /> : null}
          {isEarly ? (
            <Tappable onPress={onStart} style={styles.early}>
              <Text style={styles.earlyLabel}>立即发车</Text>
            </Tappable>
          ) : (
            <PrimaryButton label={isFixed ? '立即发车' : '手动开始'} icon="flag" onPress={onStart} />
          )}
        </View>
      </View>
    </View>
  )
}

const FixedStart = ({ start, plannedStart }: StageAtStart) =>
  start ? (
    <Countdown {...start} plannedStartTime={plannedStart} />
  ) : (
    <Text style={styles.note}>未取到你的发车时间，可直接进入路书；成绩起点以赛会计时为准。</Text>
  )

const RollingStart = ({ startMode, zone, window, task }: StageAtStart) => (
  <>
    <StartGuide zone={zone} />
    {startMode === 'rolling_window' && window && task ? (
      <StartWindowStrip {...window} from={task.schedule.rollingWindowFrom} to={task.schedule.rollingWindowTo} />
    ) : null}
  </>
)

/**
 * The countdown for a driver who still queues, but is in the roadbook already or has taken over from another phone; or why
 * there is none.
 */
export function EarlyDeparture({ stage, onContinue }: { stage: StageAtStart; onContinue?: () => void }) {
  const { obstacle } = stage
  return (
    <View style={styles.panel}>
      <Text role="heading" aria-level={2} style={styles.title}>
        发车
      </Text>
      {obstacle ? (
        <Strip tone={obstacle.tone} title={obstacle.title} note={obstacle.text} />
      ) : (
        <FixedStart {...stage} />
      )}
      {onContinue ? <PrimaryButton label="继续路书" icon="play" onPress={onContinue} /> : null}
    </View>
  )
}

const styles = StyleSheet.create({
  panel: { gap: 12, padding: 16, borderRadius: 20, backgroundColor: dark.surface },
  part: { gap: 12 },
  sides: { flexDirection: 'row', gap: 16 },
  side: { flex: 1, gap: 12 },
  title: { fontSize: 17, lineHeight: 24, fontWeight: '800', color: dark.text },
  mode: { fontSize: 13, fontWeight: '500', color: dark.textMuted },
  early: {
    minHeight: 48,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: 16,
    borderWidth: 1,
    borderColor: dark.borderStrong,
  },
  earlyLabel: { fontSize: 14, lineHeight: 20, fontWeight: '700', color: dark.textSoft },
  note: { fontSize: 15, lineHeight: 22, color: dark.textSoft },
})
