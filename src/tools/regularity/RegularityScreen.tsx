/*
 * Runs a regularity section from the choice of its average to its end. The section lives in the
 * tools store and is changed through updateRegularity, while the chosen average and the open sheet
 * are local to the page. Deviation and Times sit inside Live and take a new reading at each tick;
 * the rest is drawn again when the store or the local state changes. Before the start the footer
 * offers to set off, afterwards to change the average or to end.
 */
import { useState } from 'react'
import { Pressable, StyleSheet, Text, View } from 'react-native'
import { appAlert } from '@/ui/dialogs/dialogs'
import { Glyph } from '@/ui/Glyph'
import { TOOLS } from '../access/toolAccess'
import { useToolSession } from '../access/useToolSession'
import { ClockNotice } from '../clock/ClockNotice'
import { correctedNow, isClockCorrected } from '../clock/clockStore'
import { formatClockFull, formatDuration } from '../clock/clockTexts'
import {
  Advice,
  Banner,
  ButtonRow,
  Live,
  Panel,
  Scale,
  SessionNotice,
  Tile,
  TileRow,
  ToolButton,
  ToolFigure,
  ToolPage,
  tp,
} from '../toolKit'
import { useToolsStore } from '../toolsStore'
import { stepSpeed } from './entries'
import { RegularitySheet, type SheetName } from './RegularitySheets'
import { KilometreTable, SegmentTable } from './RegularityTables'
import { readRegularity, seconds, sectionKm, TIME_SCALE, WORDS } from './readings'
import { carriedM, readSection } from './readSection'
import { endRegularity, type RegularityState, startRegularity, upsertSegment } from './regularity'

const DEFAULT_KMH = 40

export function RegularityScreen() {
  const session = useToolSession(TOOLS['/tools/regularity'])
  const regularity = useToolsStore((state) => state.regularity)
  const hydrated = useToolsStore((state) => state.hydrated)
  // Null until an average is chosen here. It is lost when the page is unmounted, whereas the
  // section in the store stays.
  const [chosenKmh, setChosenKmh] = useState<number | null>(null)
  const [sheet, setSheet] = useState<SheetName | null>(null)
  const { updateRegularity } = useToolsStore.getState()
  const isStarted = regularity.startedAt !== null
  // The first average of the plan, as soon as that is known, until the driver chooses another one.
  const targetKmh = chosenKmh ?? regularity.segments[0]?.speedKmh ?? DEFAULT_KMH

  // Keeps the choice and the plan in step: if there is a plan, its segment at 0 m gets the same
  // average. An empty plan stays empty, and the choice reaches the store with the start.
  const chooseTarget = (speedKmh: number) => {
    setChosenKmh(speedKmh)
    updateRegularity((state) =>
      state.segments.length > 0 ? { ...state, segments: upsertSegment(state.segments, { fromM: 0, speedKmh }) } : state,
    )
  }
  const start = (heldMs: number) => {
    // The start is set back by the time handed in: with 600 ms at 10:00:00.600 the section begins
    // at 10:00:00.000.
    const at = correctedNow() - heldMs
    // The check sits inside the update, so a second press finds startedAt set and changes nothing.
    // The distance already covered is asked for the same moment as the start, or time and distance
    // would not begin together.
    updateRegularity((state) =>
      state.startedAt === null
        ? startRegularity(state, { speedKmh: targetKmh, at, isCorrected: isClockCorrected(), aheadM: carriedM(at) })
        : state,
    )
  }
  // With a section begun at 52 and no choice made on this page, the next one is offered 52;
  // without this step it would fall back to 40 once the plan is empty.
  const end = () => {
    // A section's only average goes with it, and the next section begins with the one that was shown.
    setChosenKmh(targetKmh)
    updateRegularity(endRegularity)
  }
  // Setting off waits for a ready session and for the loaded store. The kilometre table gets whole
  // kilometres, so 4100 m count as 4 reached, and it is drawn again with the section, not with the
  // clock.
  return (
    <ToolPage
      title="规律赛"
      scroll
      footer={
        <ButtonRow>
          {isStarted ? (
            <>
              <ToolButton driving label="换均速（新段）" onPress={() => setSheet('change')} />
              <ToolButton driving tone="primary" label="到达终点" onPress={() => askToEnd(end)} />
            </>
          ) : (
            <ToolButton
              driving
              tone="primary"
              label="出发（记下起点时间）"
              disabled={session !== 'ready' || !hydrated}
              onPress={start}
            />
          )}
        </ButtonRow>
      }
      overlay={
        <RegularitySheet name={sheet} targetKmh={targetKmh} onTarget={chooseTarget} onClose={() => setSheet(null)} />
      }
    >
      <SessionNotice state={session} what="规律赛" />
      <ClockNotice />
      {regularity.hasGap ? <Banner tone="warn" text="应用重启过，中断期间的里程没有计入" /> : null}
      <View style={styles.above}>
        <Target
          regularity={regularity}
          targetKmh={targetKmh}
          onStep={(by) => chooseTarget(stepSpeed(targetKmh, by))}
          onEnter={() => setSheet('target')}
        />
        <Panel style={styles.deviation}>
          <Live>{(now) => <Deviation regularity={regularity} now={now} />}</Live>
        </Panel>
      </View>
      <Live>{(now) => <Times regularity={regularity} now={now} />}</Live>
      <SegmentTable regularity={regularity} targetKmh={targetKmh} onAdd={() => setSheet('segment')} />
      {isStarted ? (
        <KilometreTable
          segments={regularity.segments}
          kmLog={regularity.kmLog}
          reached={Math.floor(regularity.distanceM / 1000)}
        />
      ) : null}
    </ToolPage>
  )
}

/**
 * The deviation is read once, when the question is put. It stands still in the dialog while the
 * section runs on, because nothing ends before the second button is pressed.
 */
function askToEnd(end: () => void): void {
  const { deviationMs } = readSection()
  appAlert('结束这个规律赛区段？', `最后偏差 ${formatDuration(deviationMs)}。结束后清空本区段记录。`, [
    { text: '取消', style: 'cancel' },
    { text: '结束', style: 'destructive', onPress: end },
  ])
}

/**
 * Each row holds the step in km/h, the label and the spoken text. The step also serves as the
 * React key, so no two rows may share one.
 */
const STEPS = [
  [-1, '−1', '降低 1 km/h'],
  [-0.1, '−.1', '降低 0.1 km/h'],
  [0.1, '+.1', '提高 0.1 km/h'],
  [1, '+1', '提高 1 km/h'],
] as const

interface TargetProps {
  regularity: RegularityState
  targetKmh: number
  onStep: (by: number) => void
  onEnter: () => void
}

/** The average in force; before the start it is chosen here. */
function Target({ regularity, targetKmh, onStep, onEnter }: TargetProps) {
  const isStarted = regularity.startedAt !== null
  const count = regularity.segments.length
  // Of this reading just the segment and its average are used. The segment counts from 0, hence
  // the + 1 in the caption.
  const { segment, targetKmh: current } = readRegularity(regularity, 0)
  // The total shows from two segments on: the second of three reads "第 2 段 / 共 3 段".
  const ofAll = count > 1 ? ` / 共 ${count} 段` : ''
  const planned = count > 1 ? '第 1 段目标均速' : '目标均速（匀速）'
  // After the start the figure can't be pressed and the steps are gone, since a running section
  // gets a new average through a new segment. If the reading has no average, the chosen one is
  // shown.
  return (
    <View style={styles.target}>
      <Pressable
        role="button"
        disabled={isStarted}
        accessibilityHint={isStarted ? undefined : '点按直接输入'}
        onPress={onEnter}
      >
        <View style={styles.row}>
          <Text style={styles.caption}>{isStarted ? `第 ${segment + 1} 段${ofAll} · 目标均速` : planned}</Text>
          {isStarted ? null : <Glyph name="create-outline" size={18} color={tp.textMuted} />}
        </View>
        <ToolFigure size={46} small=" km/h" smallStyle={styles.unit}>
          {(isStarted ? (current ?? targetKmh) : targetKmh).toFixed(1)}
        </ToolFigure>
      </Pressable>
      {isStarted ? null : (
        <ButtonRow>
          {STEPS.map(([by, label, accessibilityLabel]) => (
            <ToolButton key={by} label={label} accessibilityLabel={accessibilityLabel} onPress={() => onStep(by)} />
          ))}
        </ButtonRow>
      )}
    </View>
  )
}

interface ReadingProps {
  regularity: RegularityState
  now: number
}

/**
 * The order of the checks matters: without a measurement the status is no ground for advice, and a
 * crew on time needs no speed to catch up with. A null speed means that the gap can't be closed
 * within 20 seconds. Being late with 47.6 gives the advice to speed up to 48 km/h.
 */
function adviceFor({ status, catchUpKmh, isMeasured }: ReturnType<typeof readSection>): string {
  if (!isMeasured) return '等待 GPS…'
  if (status === 'on_time') return '保持当前速度'
  if (catchUpKmh === null) return '差得太多，20 秒内追不回来'
  return `${status === 'late' ? '加速' : '稍微松油'}，按 ${Math.round(catchUpKmh)} km/h 开 20 秒可追平`
}

function Deviation({ regularity, now }: ReadingProps) {
  // The reading takes nothing but the time; the regularity passed in decides only whether the
  // section has started. Without a measurement the figure stays, but dimmed, and the advice loses
  // its colour.
  const reading = readSection(now)
  const { deviationMs, status, colour, isMeasured } = reading
  const isStarted = regularity.startedAt !== null
  // Before the start the scale gets null instead of a deviation, so that it doesn't claim a crew
  // is on time.
  return (
    <>
      <Text style={styles.caption}>比理想时间</Text>
      {isStarted ? (
        <>
          <ToolFigure size={66} small=" 秒" style={[{ color: colour }, !isMeasured && styles.dimmed]}>
            {`${WORDS[status]} ${seconds(deviationMs, 3)}`}
          </ToolFigure>
          <Advice style={isMeasured && { color: colour }}>{adviceFor(reading)}</Advice>
        </>
      ) : (
        <Advice>设好目标均速，过起点时点「出发」</Advice>
      )}
      <Scale {...TIME_SCALE} value={isStarted ? deviationMs : null} colour={colour} />
      <View style={styles.row}>
        <Text style={styles.caption}>快 10 秒</Text>
        <Text style={styles.caption}>准点 ±2 秒</Text>
        <Text style={styles.caption}>慢 10 秒</Text>
      </View>
    </>
  )
}

function Times({ regularity, now }: ReadingProps) {
  const { startedAt, distanceM } = regularity
  // Read before the start as well, but both durations then show as dashes, while the distance is
  // shown either way.
  const { idealMs, elapsedMs } = readSection(now)
  const isStarted = startedAt !== null
  return (
    <TileRow>
      <Tile small label="区段里程" value={sectionKm(distanceM)} unit="km" />
      <Tile small label="理想用时" value={isStarted ? formatDuration(idealMs) : '--'} />
      <Tile
        small
        label="实际用时"
        value={isStarted ? formatDuration(elapsedMs) : '--'}
        sub={isStarted ? `${formatClockFull(startedAt)} 起` : undefined}
      />
    </TileRow>
  )
}

const styles = StyleSheet.create({
  above: { gap: 10 },
  target: { gap: 8 },
  deviation: { gap: 6 },
  row: { flexDirection: 'row', alignItems: 'center', justifyContent: 'space-between', gap: 8 },
  caption: { fontSize: 14, lineHeight: 20, color: tp.textMuted },
  unit: { color: tp.textMuted },
  dimmed: { opacity: 0.5 },
})
