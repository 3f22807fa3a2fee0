/*
 * Draws the clock row of the tools panel. Live hands the corrected time to Time at each tick, so
 * the figures and the state beside them are drawn again while the tappable frame around them is
 * not. Time subscribes to the satellite count alone and asks for the time source anew on each
 * drawing.
 */
import { StyleSheet, Text, View } from 'react-native'
import { Tappable } from '@/ui/Tappable'
import { currentTimeSource, useClockStore } from '../clock/clockStore'
import { formatClock, formatOffsetSize } from '../clock/clockTexts'
import type { TimeSource } from '../clock/timeSource'
import { Live, TONES, ToolFigure, tp } from '../toolKit'

/**
 * Keyed by the kinds of a time source, so a new kind fails the type check until it has a label
 * here.
 */
const LABELS: Record<TimeSource['kind'], string> = { gps: 'GPS 时间', ntp: '网络时间', device: '手机时间' }

/** Shows the time and whether anything corrects it, and leads to the clock. */
export const PanelClock = ({ onPress }: { onPress: () => void }) => (
  <Tappable aria-label="GPS 时间，点开对时" onPress={onPress} style={styles.clock}>
    <Live>{(now) => <Time now={now} />}</Live>
  </Tappable>
)

function Time({ now }: { now: number }) {
  // Counts as 0 as long as there is no satellite data.
  const locked = useClockStore(({ satellites }) => satellites?.usedTotal ?? 0)
  // Read without a subscription: a change of source shows at the next tick of Live.
  const { kind, offsetMs } = currentTimeSource()
  const { hms, millis } = formatClock(now)
  const state = {
    gps: { text: `已锁星 ${locked}`, tone: TONES.ok },
    ntp: { text: '网络时间', tone: TONES.warn },
    device: { text: '未校准', tone: TONES.bad },
  }[kind]
  // The word carries the sign of the offset: 0 or more reads as the phone being fast, less than 0
  // as slow. While the phone's own clock is the source, a hint to tap stands there instead.
  return (
    <>
      <View style={styles.time}>
        <Text style={styles.caption}>{LABELS[kind]}</Text>
        <ToolFigure size={34} small={`.${millis}`} smallStyle={styles.millis}>
          {hms}
        </ToolFigure>
      </View>
      <View style={styles.state}>
        <Text style={[styles.source, { color: state.tone.text }]}>{state.text}</Text>
        <Text style={styles.caption}>
          {kind === 'device' ? '点此对时' : `手机${offsetMs >= 0 ? '快' : '慢'} ${formatOffsetSize(offsetMs)}`}
        </Text>
      </View>
    </>
  )
}

const styles = StyleSheet.create({
  clock: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12,
    paddingHorizontal: 14,
    paddingVertical: 10,
    borderRadius: 18,
    borderWidth: 1,
    borderColor: tp.border,
    backgroundColor: tp.gauge,
  },
  time: { flex: 1 },
  caption: { fontSize: 13, lineHeight: 18, color: tp.textMuted },
  millis: { color: tp.accentText },
  state: { alignItems: 'flex-end', gap: 2 },
  source: { fontSize: 15, lineHeight: 21, fontWeight: '800' },
})
