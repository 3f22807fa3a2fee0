/*
 * Shows a stopwatch with its laps and its keys. The state is one value that the functions of the
 * stopwatch module replace, and whether it is running decides which pair of keys is on offer. Each
 * timed key hands over how long it was held, which is subtracted from the clock so that the moment
 * of touching counts. The figure is computed anew from state and clock at each live drawing, so no
 * ticking value is stored.
 */
import { useState } from 'react'
import { StyleSheet, Text, View } from 'react-native'
import { monotonicNow } from '@/platform/monotonicClock'
import { TOOLS } from '../access/toolAccess'
import { useToolSession } from '../access/useToolSession'
import { correctedNow } from '../clock/clockStore'
import { formatClockFull, formatDuration } from '../clock/clockTexts'
import { useRest } from '../page/useRest'
import { ButtonRow, Live, MONO, Panel, ToolButton, ToolFigure, ToolPage, tp } from '../toolKit'
import {
  elapsedMs,
  INITIAL_STOPWATCH,
  type Lap,
  lapExtremes,
  lapStopwatch,
  resetStopwatch,
  startStopwatch,
  stopStopwatch,
} from './stopwatch'

/** After a stop the keys rest for so long: a second tap would start the watch again, or clear all laps. */
const STOP_REST_MS = 1000

export function StopwatchScreen() {
  useToolSession(TOOLS['/tools/stopwatch'])
  const [watch, setWatch] = useState(INITIAL_STOPWATCH)
  // `accumulatedMs` also tells a stopped watch from a fresh one: above 0 the key reads 继续 and 清零
  // becomes available.
  const { running, accumulatedMs, laps } = watch

  // Both keys of the stopped state are disabled while `isResting` holds. 分段 and 停止 don't look at
  // it.
  const [isResting, rest] = useRest(STOP_REST_MS)

  // The clock is read here and not inside the updater, which React may run later or twice. The
  // updater form works on the latest state even if this drawing is out of date.
  const start = (heldMs: number) => {
    const mono = monotonicNow() - heldMs
    setWatch((state) => startStopwatch(state, mono))
  }
  // With a finger down at 2000 and lifted at 2300, `heldMs` is 300 and the watch stops at 2000.
  // The rest begins at the call, not at the touch.
  const stop = (heldMs: number) => {
    const mono = monotonicNow() - heldMs
    setWatch((state) => stopStopwatch(state, mono))
    rest()
  }
  // A lap needs two times: `mono` for its length, on the same clock as start, stop and the figure,
  // and `at` for the time of day shown beside it. Both go back by the held time so that they mean
  // the same moment. Mixing the two clocks would make the lengths wrong.
  const lap = (heldMs: number) => {
    const mono = monotonicNow() - heldMs
    const at = correctedNow() - heldMs
    setWatch((state) => lapStopwatch(state, mono, at))
  }
  return (
    <ToolPage
      title="秒表"
      scroll
      footer={
        <ButtonRow>
          {running ? (
            <>
              <ToolButton driving label="分段" onPress={lap} />
              <ToolButton driving label="停止" tone="danger" onPress={stop} />
            </>
          ) : (
            <>
              <ToolButton
                driving
                label="清零"
                disabled={accumulatedMs === 0 || isResting}
                onPress={() => setWatch(resetStopwatch())}
              />
              <ToolButton
                driving
                label={accumulatedMs > 0 ? '继续' : '开始'}
                tone="primary"
                disabled={isResting}
                onPress={start}
              />
            </>
          )}
        </ButtonRow>
      }
    >
      <Panel style={styles.panel}>
        <Live>
          {(now) => (
            <>
              <ToolFigure size={64}>{formatDuration(elapsedMs(watch, monotonicNow()))}</ToolFigure>
              <Text style={styles.now}>现在 {formatClockFull(now)}</Text>
            </>
          )}
        </Live>
      </Panel>
      {laps.length > 0 ? (
        <Laps laps={laps} />
      ) : (
        <Text style={styles.hint}>开始后点「分段」记下每一段用时；最快一段绿色、最慢一段红色。</Text>
      )}
    </ToolPage>
  )
}

/**
 * Draws the laps in the order of the array. `index` is the lap's own number, which serves as key,
 * as label and for the comparison with the extremes.
 */
function Laps({ laps }: { laps: Lap[] }) {
  const { fastest, slowest } = lapExtremes(laps)
  // The fastest is asked first, so it wins should both extremes name the same lap.
  const colourOf = (index: number) => (index === fastest ? tp.successText : index === slowest ? tp.dangerText : tp.text)
  return (
    <Panel style={styles.laps}>
      {laps.map(({ index, splitMs, totalMs, at }) => {
        const color = colourOf(index)
        return (
          <View key={index} style={styles.lap}>
            <Text style={[styles.index, { color }]}>第 {index} 段</Text>
            <View style={styles.times}>
              <Text style={[styles.split, { color }]}>{formatDuration(splitMs)}</Text>
              <Text style={styles.total}>
                累计 {formatDuration(totalMs)} · {formatClockFull(at)}
              </Text>
            </View>
          </View>
        )
      })}
    </Panel>
  )
}

/**
 * `MONO` is spread first so that the fields after it take precedence, as the weight in `total`
 * does. `index` and `split` share a line height of 30, which keeps them level although their font
 * sizes differ.
 */
const styles = StyleSheet.create({
  panel: { gap: 4 },
  now: { ...MONO, fontSize: 17, lineHeight: 24, color: tp.textMuted },
  hint: { fontSize: 15, lineHeight: 23, color: tp.textMuted, paddingHorizontal: 4 },
  laps: { gap: 12 },
  lap: { flexDirection: 'row', alignItems: 'flex-start', gap: 12 },
  index: { fontSize: 17, lineHeight: 30, fontWeight: '800' },
  times: { flex: 1, alignItems: 'flex-end' },
  split: { ...MONO, fontSize: 24, lineHeight: 30 },
  total: { ...MONO, fontSize: 13, lineHeight: 19, fontWeight: '400', color: tp.textMuted },
})
