/*
 * Shows the driven heading, how far it is from a target course, and the keys that change that
 * target. Heading, location and target live in the tools store, so the keys in the footer write
 * the target and the instruments pick it up without props between them. Tickers redraw whatever
 * depends on time, because a heading or a position grows old without any change in the store.
 */
import { useState } from 'react'
import { Pressable, StyleSheet, Text, useWindowDimensions, View } from 'react-native'
import { tapFeedback } from '@/ui/cues'
import { useInsets } from '@/ui/screen/insets'
import { TOOLS } from '../access/toolAccess'
import { useToolSession } from '../access/useToolSession'
import { correctedNow } from '../clock/clockStore'
import { useRepeat } from '../page/RepeatButton'
import {
  Advice,
  ButtonRow,
  Live,
  Panel,
  Scale,
  SessionNotice,
  TONES,
  ToolButton,
  ToolFigure,
  ToolPage,
  tp,
  useTicker,
} from '../toolKit'
import { isToolFixFresh } from '../toolLocation'
import { useToolsStore } from '../toolsStore'
import { CapSheet } from './CapSheet'
import { GpsPill, Pill } from './GpsPill'
import { HeadingDial } from './HeadingDial'
import { capDeviation, type HeadingState, headingAt, headingDirection, normalizeHeading, stepCap } from './heading'

/**
 * How often ages are checked again: a heading that gets no new courses turns to parked about this
 * long, at the latest, after its hold of 3 seconds.
 */
const REDRAW_MS = 200
/**
 * The interval between repeats while a key is held. At one degree each that is about eight degrees
 * a second.
 */
const STEP_MS = 120
/** The scale of the deviation. */
const SCALE_DEG = { span: 45, tolerance: 5 }

export function HeadingScreen() {
  const session = useToolSession(TOOLS['/tools/heading'])
  // Set by a tap on the target card and cleared when the sheet asks to close.
  const [isAsking, setAsking] = useState(false)
  return (
    <ToolPage
      title="航向表"
      scroll
      right={<Live everyMs={REDRAW_MS}>{(now) => <Source now={now} />}</Live>}
      footer={<CapKeys />}
      overlay={
        <CapSheet
          visible={isAsking}
          onClose={() => setAsking(false)}
          hint="按路书上的 CAP 填，0 = 正北，90 = 正东。和罗盘工具用的是同一个目标。"
          placeholder="例如 220"
          mayClear
        />
      }
    >
      <SessionNotice state={session} what="航向表" />
      <View style={styles.pills}>
        <Live everyMs={REDRAW_MS}>
          {(now) => (
            <>
              <GpsPill now={now} />
              <SpeedPill now={now} />
            </>
          )}
        </Live>
        <Pill text="平滑 3 秒" />
      </View>
      <Instruments onTarget={() => setAsking(true)} />
    </ToolPage>
  )
}

/** The heading as it is now, for components that a ticker draws. */
const useHeadingAt = (now: number): HeadingState =>
  headingAt(
    useToolsStore(({ heading }) => heading),
    now,
  )

/**
 * Stays empty until there is a heading at all, then tells one that is driven now from one that is
 * only kept.
 */
function Source({ now }: { now: number }) {
  const { deg, live } = useHeadingAt(now)
  if (deg === null) return null
  return <Text style={[styles.source, live && styles.live]}>{live ? 'GPS 航向' : '停车'}</Text>
}

function SpeedPill({ now }: { now: number }) {
  const location = useToolsStore((state) => state.location)
  // An outdated position is treated like one without a speed, so both read `--`. The factor 3.6
  // turns metres per second into km/h: 1.4 gives 5.
  const speedMps = isToolFixFresh(location, now) ? location.speedMps : null
  return <Pill text={`速度 ${speedMps === null ? '--' : Math.round(speedMps * 3.6)} km/h`} />
}

/** What the page has above and below its dial, down to the scale of the target. */
const AROUND_DIAL = 505
/**
 * Limits the upright, stacked layout only; landscape has its own limit of 300.
 */
const LARGEST_DIAL = 330

function Instruments({ onTarget }: { onTarget: () => void }) {
  // The ticker makes this component render again, and each render takes the time from
  // `correctedNow`. Without it a heading whose courses stop coming would look live until something
  // else caused a render.
  useTicker(REDRAW_MS)
  const { width, height } = useWindowDimensions()
  const { top, bottom } = useInsets()
  const { deg, live } = useHeadingAt(correctedNow())
  const target = useToolsStore(({ capTargetDeg }) => capTargetDeg)
  const isLandscape = width > height
  // The dial makes room, so that the target is in sight. Where it would be too small it stands beside the figure.
  const room = height - top - bottom - AROUND_DIAL
  // With a window of 390 by 844 and insets of 47 and 34 the room is 844 - 81 - 505 = 258. That is
  // more than half the width, 195, so the dial is stacked at min(350, 330, 258) = 258. At a height
  // of 700 the room is only 114, so the dial stands beside the figure at 195.
  const isLow = !isLandscape && room < width * 0.5
  const upright = isLow ? width * 0.5 : Math.min(width - 40, LARGEST_DIAL, room)
  // In landscape the height is the tight side: 390 gives a dial of 270, and from 420 on it stays
  // at 300.
  const size = isLandscape ? Math.min(height - 120, 300) : upright
  const dial = (
    <View style={styles.dial}>
      <HeadingDial deg={deg} live={live} size={size} target={target} showNumbers />
    </View>
  )
  const readOut = <ReadOut deg={deg} live={live} />
  const cap = <CapCard deg={deg} target={target} onPress={onTarget} />
  // Beside the figure there is too little width left for the card, so here it goes below the row.
  // In the other layouts it stays with the figure.
  if (isLow) {
    return (
      <View style={styles.above}>
        <View style={styles.beside}>
          {dial}
          <View style={styles.column}>{readOut}</View>
        </View>
        {cap}
      </View>
    )
  }
  return (
    <View style={isLandscape ? styles.beside : styles.above}>
      {dial}
      <View style={isLandscape ? styles.column : styles.above}>
        {readOut}
        {cap}
      </View>
    </View>
  )
}

function ReadOut({ deg, live }: Pick<HeadingState, 'deg' | 'live'>) {
  const direction = deg === null ? null : headingDirection(deg)
  return (
    <View>
      <ToolFigure size={64} style={[styles.centred, !live && styles.dimmed]}>
        {deg === null ? '--' : `${Math.round(deg)}°`}
      </ToolFigure>
      <Text style={styles.direction}>
        {direction ? `${direction.name} ${direction.short}` : '开起来后显示行驶方向'}
      </Text>
      {direction && !live ? <Text style={styles.parked}>停车 · 显示上一次的方向</Text> : null}
    </View>
  )
}

interface CapCardProps {
  deg: number | null
  target: number | null
  onPress: () => void
}

function CapCard({ deg, target, onPress }: CapCardProps) {
  // Needs both sides; while one is missing, the null also mutes the colour and leaves the scale
  // without a value. A heading of 265 against a target of 245 gives a delta of 20 in the `warn`
  // tone.
  const deviation = deg === null || target === null ? null : capDeviation(deg, target)
  const colour = deviation ? TONES[deviation.tone].text : tp.textMuted
  // The missing target is reported before a missing heading, so with neither the driver is told
  // how to set one.
  const advice = target === null ? '没设目标：点「设为目标」用当前方向' : (deviation?.text ?? '等行驶方向')
  return (
    <Pressable role="button" accessibilityHint="点按直接输入目标航向" onPress={onPress}>
      <Panel style={styles.cap}>
        <View style={styles.row}>
          <Text style={styles.capTitle}>目标 CAP</Text>
          <Text style={styles.caption}>± 5° 内算对 · 点这里输入</Text>
        </View>
        <View style={styles.row}>
          <Text style={[styles.target, target !== null && { color: tp.successText }]}>
            {target === null ? '--' : `${target}°`}
          </Text>
          <Advice style={[styles.advice, { color: colour }]}>{advice}</Advice>
        </View>
        <Scale {...SCALE_DEG} value={deviation?.delta ?? null} colour={colour} height={16} />
        <View style={styles.row}>
          <Text style={styles.caption}>偏左 45°</Text>
          <Text style={styles.caption}>对准</Text>
          <Text style={styles.caption}>偏右 45°</Text>
        </View>
      </Panel>
    </Pressable>
  )
}

function stepTarget(by: number): void {
  // Read at the moment of the call and not through the hook, so each repeat goes on from the
  // target that the step before it has written.
  const { capTargetDeg, heading, setCapTarget } = useToolsStore.getState()
  // Without a target the first step starts from the rounded heading: 44.6 and +1 give 46. With
  // neither it starts from 0, where -1 wraps to 359.
  setCapTarget(stepCap(capTargetDeg, heading.deg === null ? null : Math.round(heading.deg), by))
}

function CapKeys() {
  // Selects the boolean and not the heading, so new courses don't render the footer again while
  // one is known.
  const hasHeading = useToolsStore(({ heading }) => heading.deg !== null)
  // Holds the step itself, -1 or 1, and 0 while no key is down, so one state and one repeat serve
  // both keys.
  const [held, setHeld] = useState(0)
  useRepeat(held !== 0, STEP_MS, () => stepTarget(held))
  const hold = (by: number) => ({
    driving: true,
    // The press makes the first step at once, and `setHeld` then keeps the repeat running until
    // the finger lifts.
    onPressIn: () => {
      tapFeedback()
      stepTarget(by)
      setHeld(by)
    },
    onPressOut: () => setHeld(0),
  })
  const takeHeading = () => {
    const { heading, setCapTarget } = useToolsStore.getState()
    // The same condition as the key's `disabled`, checked on the state at the tap; it also narrows
    // `deg` to a number.
    if (heading.deg === null) return
    tapFeedback()
    setCapTarget(Math.round(normalizeHeading(heading.deg)))
  }
  return (
    <ButtonRow>
      <ToolButton label="− 1°" accessibilityLabel="目标航向减 1 度，按住连续调" {...hold(-1)} />
      <ToolButton driving tone="primary" flex={1.4} label="设为目标" disabled={!hasHeading} onPress={takeHeading} />
      <ToolButton label="＋ 1°" accessibilityLabel="目标航向加 1 度，按住连续调" {...hold(1)} />
    </ButtonRow>
  )
}

const styles = StyleSheet.create({
  source: { fontSize: 15, lineHeight: 21, fontWeight: '800', color: tp.textMuted, paddingRight: 8 },
  live: { color: tp.successText },
  pills: { flexDirection: 'row', flexWrap: 'wrap', gap: 8 },
  above: { gap: 12 },
  beside: { flexDirection: 'row', alignItems: 'center', gap: 16 },
  column: { flex: 1, gap: 8 },
  dial: { alignItems: 'center' },
  centred: { textAlign: 'center' },
  dimmed: { opacity: 0.5 },
  direction: { fontSize: 19, lineHeight: 27, fontWeight: '700', textAlign: 'center', color: tp.textSoft },
  parked: { fontSize: 15, lineHeight: 21, textAlign: 'center', color: tp.warningText },
  cap: { gap: 8 },
  row: { flexDirection: 'row', alignItems: 'center', justifyContent: 'space-between', gap: 10 },
  capTitle: { flexShrink: 0, fontSize: 16, lineHeight: 22, fontWeight: '800', color: tp.text },
  caption: { flexShrink: 1, fontSize: 13, lineHeight: 18, color: tp.textMuted },
  target: { fontSize: 34, lineHeight: 42, fontWeight: '800', fontVariant: ['tabular-nums'], color: tp.textMuted },
  advice: { flex: 1, textAlign: 'right' },
})
