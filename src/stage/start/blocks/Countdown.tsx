import { StyleSheet, Text, type TextStyle, View, type ViewStyle } from 'react-native'
import {
  describeStaleStart,
  formatCountdown,
  formatLongRemaining,
  formatStartClock,
  formatStartMoment,
  type StartPhase,
} from '@/events/startSchedule'
import { fixedDarkPalette as dark } from '@/ui/theme'

/** The last seconds of a countdown look like it. @public */
export const FINAL_SECONDS = 10
const FINAL_RED = '#D6543D'

type CountdownProps = StartPhase & { plannedStartTime: string | null }

/** What is left until a fixed start, or how long it is past. */
export function Countdown(start: CountdownProps) {
  if (start.phase === 'stale') return <Stale {...start} />
  return start.phase === 'waiting' ? <Waiting {...start} /> : <Digits {...start} />
}

const Stale = ({ remainingMs, plannedStartTime }: CountdownProps) => (
  <View style={styles.block}>
    <Text style={[styles.caption, styles.late]}>发 车 时 间 异 常</Text>
    <Text style={styles.words}>{formatStartMoment(plannedStartTime) ?? '—'}</Text>
    <Text style={styles.line}>
      {`${describeStaleStart({ plannedStartTime, elapsedMs: -remainingMs, withMoment: false })}\n仍可发车，成绩起点以赛会计时为准。`}
    </Text>
  </View>
)

function Waiting({ remainingMs, plannedStartTime }: CountdownProps) {
  const clock = formatStartClock(plannedStartTime)
  return (
    <View style={styles.block}>
      <Text style={styles.caption}>距 发 车</Text>
      <Text style={styles.words}>{formatLongRemaining(remainingMs)}</Text>
      <View style={styles.lines}>
        {clock ? <Text style={styles.line}>{`我的发车 ${clock} ｜ `}</Text> : null}
        <Text style={styles.line}>进入 10 分钟后开始倒计时</Text>
      </View>
    </View>
  )
}

function Digits({ phase, remainingMs, plannedStartTime }: CountdownProps) {
  const clock = formatStartClock(plannedStartTime)
  const isLate = phase === 'late'
  const isFinal = phase === 'urgent' && Math.ceil(remainingMs / 1000) <= FINAL_SECONDS
  const look = isFinal ? LOOKS.final : LOOKS[phase]
  const [minutes = '', seconds = ''] = formatCountdown(Math.abs(remainingMs)).split(':')
  return (
    <View style={styles.block} role="timer" aria-label={`${isLate ? '已过发车' : '距发车'} ${minutes}:${seconds}`}>
      <Text style={[styles.caption, look?.caption]}>{isLate ? '已 过 发 车' : '距 发 车'}</Text>
      <View style={styles.clock}>
        <View style={[styles.box, look?.box]}>
          <Text style={[styles.digits, look?.digits]}>{minutes}</Text>
        </View>
        <Text style={styles.colon}>:</Text>
        <View style={[styles.box, look?.box]}>
          <Text style={[styles.digits, look?.digits]}>{seconds}</Text>
        </View>
      </View>
      {clock ? <Text style={styles.line}>{isLate ? `成绩仍从 ${clock} 起算` : `我的发车 ${clock}`}</Text> : null}
    </View>
  )
}

const styles = StyleSheet.create({
  block: { alignItems: 'center', gap: 8, paddingVertical: 6 },
  caption: { fontSize: 15, lineHeight: 21, fontWeight: '700', color: dark.textSoft },
  words: { fontSize: 30, lineHeight: 40, fontWeight: '800', textAlign: 'center', color: dark.text },
  line: { fontSize: 14, lineHeight: 21, textAlign: 'center', color: dark.textSoft, fontVariant: ['tabular-nums'] },
  lines: { flexDirection: 'row', flexWrap: 'wrap', justifyContent: 'center' },
  clock: { flexDirection: 'row', alignItems: 'center', gap: 8 },
  box: {
    minWidth: 108,
    alignItems: 'center',
    paddingHorizontal: 10,
    paddingVertical: 4,
    borderRadius: 16,
    borderWidth: 2,
    borderColor: dark.borderStrong,
    backgroundColor: dark.surfaceRaised,
  },
  lateBox: { borderColor: dark.danger },
  urgentBox: { borderColor: dark.accent },
  finalBox: { borderColor: FINAL_RED, backgroundColor: FINAL_RED },
  digits: { fontSize: 60, lineHeight: 74, fontWeight: '800', fontVariant: ['tabular-nums'], color: dark.text },
  finalDigits: { fontSize: 68, color: '#FFFFFF' },
  colon: { fontSize: 48, lineHeight: 60, fontWeight: '800', color: dark.textSoft },
  late: { color: dark.dangerText },
  urgent: { color: dark.accentText },
  final: { color: FINAL_RED },
})

interface Look {
  caption: TextStyle
  box: ViewStyle
  digits?: TextStyle
}

const LOOKS: Partial<Record<StartPhase['phase'] | 'final', Look>> = {
  late: { caption: styles.late, box: styles.lateBox },
  urgent: { caption: styles.urgent, box: styles.urgentBox, digits: styles.urgent },
  final: { caption: styles.final, box: styles.finalBox, digits: styles.finalDigits },
}
