/*
 * Shows the countdown to the next time control, the list of cards with their results, and the key
 * that stamps a check-in. The cards live in the tools store; their targets and the next control
 * are worked out from them at each render, so a stamp moves the countdown on without further
 * bookkeeping. Texts that depend on the present time are drawn inside `Live`, which hands that
 * time to a function. Adding and changing a card goes through `CardSheet`; clearing a check-in and
 * deleting happen from a row's dialog.
 */
import { useState } from 'react'
import { StyleSheet, Text, View } from 'react-native'
import { appAlert } from '@/ui/dialogs/dialogs'
import { Tappable } from '@/ui/Tappable'
import { TOOLS } from '../access/toolAccess'
import { useToolSession } from '../access/useToolSession'
import { ClockNotice } from '../clock/ClockNotice'
import { correctedNow, isClockCorrected } from '../clock/clockStore'
import { clockDayText, formatClock, formatClockFull, formatDuration } from '../clock/clockTexts'
import { useRest } from '../page/useRest'
import { ButtonRow, Live, MONO, Panel, SessionNotice, TONES, ToolButton, ToolFigure, ToolPage, tp } from '../toolKit'
import { useToolsStore } from '../toolsStore'
import { CardSheet } from './CardSheet'
import {
  checkInResult,
  countdownPhase,
  formatDriveTime,
  nextControlIndex,
  resolveTargets,
  type TimeControl,
} from './timeCards'
import { useReminders } from './useReminders'

/**
 * The length of the check-in window. It has to match the minute in `countdownPhase`, or the time
 * left wouldn't reach zero just as the phase changes.
 */
const MINUTE_MS = 60_000
/** After a stamp the key rests for so long: the second tap of a double tap would stamp the next control. */
const STAMP_REST_MS = 2000

/**
 * The day's name changes only at midnight, so a slow tick is enough for it.
 */
const DAY_CHECK_MS = 1000

/** The day, before a time that isn't today's. */
const Day = ({ of }: { of: number }) => (
  <Live everyMs={DAY_CHECK_MS}>
    {(now) => {
      const day = clockDayText(of, now)
      return day ? <Text style={styles.day}>{day} </Text> : null
    }}
  </Live>
)

/** Hours and minutes; the seconds where there are any. */
const targetText = (targetAt: number) => formatClock(targetAt).hms.replace(/:00$/, '')

export function TimeControlScreen() {
  const session = useToolSession(TOOLS['/tools/time-control'])
  const controls = useToolsStore((state) => state.controls)
  const targets = resolveTargets(controls)
  // This is -1 when no card is waiting with a target. Both lookups below then find nothing and
  // become null together.
  const nextIndex = nextControlIndex(controls, targets)
  const next = controls[nextIndex] ?? null
  const target = targets[nextIndex] ?? null
  // One state for three cases: null keeps the sheet closed, 'new' opens it for a new card, and a
  // card opens it for changing that card.
  const [edited, setEdited] = useState<TimeControl | 'new' | null>(null)
  // Gets the same target as the countdown, so the rings move to the next control together with the
  // figure.
  useReminders(target)
  return (
    <ToolPage
      title="时间卡倒计时"
      scroll
      footer={<Keys next={next} onAdd={() => setEdited('new')} />}
      overlay={
        <CardSheet visible={edited !== null} card={edited === 'new' ? null : edited} onClose={() => setEdited(null)} />
      }
    >
      <SessionNotice state={session} what="时间卡倒计时" />
      <ClockNotice />
      <Text style={styles.now}>
        <Live>{(now) => `当前 ${formatClockFull(now)}`}</Live>
      </Text>
      <Panel style={styles.countdown}>
        <Live>{(now) => <Countdown now={now} name={next?.name ?? null} target={target} />}</Live>
        {target === null ? null : <TargetBox target={target} />}
      </Panel>
      <Text style={styles.note}>提前 2 分钟、30 秒各响一次，进入有效分钟长鸣（本页开着时）</Text>
      {controls.length > 0 ? (
        <Panel style={styles.list}>
          {controls.map((card, index) => (
            <CardRow
              key={card.id}
              card={card}
              target={targets[index] ?? null}
              isNext={index === nextIndex}
              onEdit={() => setEdited(card)}
            />
          ))}
        </Panel>
      ) : null}
    </ToolPage>
  )
}

/**
 * Keyed by the results of `countdownPhase`. An undefined colour makes the default in `Countdown`,
 * `tp.ink`, apply.
 */
const PHASES = {
  waiting: { tag: '未到时', caption: '距可打卡的那一分钟', colour: undefined },
  in_window: { tag: '可打卡', caption: '现在打卡有效 · 这一分钟还剩', colour: TONES.ok.text },
  passed: { tag: '已过时', caption: '已过有效分钟（晚到）', colour: TONES.bad.text },
}

/**
 * Name and target belong to the same card, so a target that isn't null comes with a name.
 */
interface CountdownProps {
  now: number
  name: string | null
  target: number | null
}

function Countdown({ now, name, target }: CountdownProps) {
  if (target === null) {
    return (
      <>
        <Text style={styles.name}>还没有待到达的时间卡</Text>
        <ToolFigure size={66}>{'--:--'}</ToolFigure>
        <Text style={styles.caption}>添加时间卡后开始倒计时</Text>
      </>
    )
  }
  const phase = countdownPhase(target, now)
  const { tag, caption, colour = tp.ink } = PHASES[phase]
  // Functions, so that only the present phase's text is formatted; before the target, for
  // instance, the `passed` one would work on a negative duration. For a target of 10:31:00,
  // 10:30:20 leaves 40 s to wait, 10:31:20 leaves 40 s of the window, and 10:32:05 is 5 s past it.
  const left = {
    waiting: () => formatDuration(target - now),
    in_window: () => formatDuration(target + MINUTE_MS - now),
    passed: () => `+${formatDuration(now - target - MINUTE_MS)}`,
  }[phase]()
  return (
    <>
      <View style={styles.row}>
        <Text numberOfLines={1} style={styles.name}>
          下一站 {name}
        </Text>
        <Text style={[styles.tag, { color: colour }]}>{tag}</Text>
      </View>
      <ToolFigure size={66} style={{ color: colour }}>
        {left}
      </ToolFigure>
      <Text style={styles.caption}>{caption}</Text>
    </>
  )
}

/**
 * The window excludes its end: at target plus one minute a check-in is already late. One
 * millisecond is therefore taken off, so a window from 10:31:00 is shown as ending within
 * 10:31:59.
 */
const TargetBox = ({ target }: { target: number }) => (
  <View style={styles.target}>
    <View style={styles.row}>
      <Text style={styles.caption}>目标打卡时间</Text>
      <Text style={styles.targetTime}>
        <Day of={target} />
        {targetText(target)}
      </Text>
    </View>
    <Text style={styles.window}>
      {formatClockFull(target)} – {formatClockFull(target + MINUTE_MS - 1)} 内有效
    </Text>
  </View>
)

/**
 * A check-in comes before the plan. The driving time is named only where the target depends on it,
 * because a target of the card's own takes precedence in `resolveTargets`.
 */
function noteOf({ actualAt, driveMs, targetAt }: TimeControl, target: number | null): string | null {
  if (actualAt !== null) return `实到 ${formatClockFull(actualAt)}`
  if (driveMs !== null && targetAt === null) return `理论行驶 ${formatDriveTime(driveMs)}`
  return target === null ? '填目标时间或理论行驶时间' : null
}

/**
 * Early minutes are rounded up and late ones down. For 10:31:00, a check-in at 10:29:30 is 2
 * minutes early, and one at 10:32:00 is 1 minute late.
 */
function resultText(target: number, actualAt: number): { text: string; colour: string } {
  const result = checkInResult(target, actualAt)
  if (result.kind === 'on_time') return { text: '准点', colour: TONES.ok.text }
  return result.kind === 'early'
    ? { text: `早 ${result.minutes} 分`, colour: TONES.warn.text }
    : { text: `晚 ${result.minutes} 分`, colour: TONES.bad.text }
}

/**
 * `target` is the resolved one, which may follow from the card before, so it can be set while
 * `card.targetAt` is null.
 */
interface CardRowProps {
  card: TimeControl
  target: number | null
  isNext: boolean
  onEdit: () => void
}

function CardRow({ card, target, isNext, onEdit }: CardRowProps) {
  const { id, name, actualAt } = card
  const note = noteOf(card, target)
  const next = isNext ? { text: '下一站', colour: tp.accentText } : null
  // The next card has no check-in yet, so result and "next" never compete. A stamped card whose
  // target can't be resolved, such as a first card with only a driving time, shows neither.
  const state = actualAt !== null && target !== null ? resultText(target, actualAt) : next

  // A tap changes nothing by itself. The actions look the card up by id in the list as it is when
  // they run, since the list may have changed while the dialog was open.
  function offer(): void {
    const { setControls } = useToolsStore.getState()
    // Without its check-in the card can become the next one again, and a card behind it that has
    // only a driving time follows from this card's target once more.
    const clear = () => setControls((all) => all.map((one) => (one.id === id ? { ...one, actualAt: null } : one)))
    appAlert(name, actualAt === null ? undefined : `实到 ${formatClockFull(actualAt)}`, [
      { text: '取消', style: 'cancel' },
      ...(actualAt === null ? [] : [{ text: '清除打卡', onPress: clear }]),
      { text: '修改', onPress: onEdit },
      {
        text: '删除',
        style: 'destructive',
        // A card behind it with only a driving time now follows from the card before the deleted
        // one, so its target may move or vanish.
        onPress: () => setControls((all) => all.filter((one) => one.id !== id)),
      },
    ])
  }

  return (
    <Tappable onPress={offer} style={styles.card} dim={0.6}>
      <View style={styles.texts}>
        <Text numberOfLines={1} style={[styles.cardName, isNext && styles.nextName]}>
          {name}
        </Text>
        {note ? <Text style={styles.caption}>{note}</Text> : null}
      </View>
      <View style={styles.times}>
        <Text style={styles.cardTime}>
          {target === null ? null : <Day of={target} />}
          {target === null ? '--:--' : targetText(target)}
        </Text>
        {state ? <Text style={[styles.state, { color: state.colour }]}>{state.text}</Text> : null}
      </View>
    </Tappable>
  )
}

function Keys({ next, onAdd }: { next: TimeControl | null; onAdd: () => void }) {
  const [isResting, rest] = useRest(STAMP_REST_MS)
  // `heldMs` is taken off the present time, so the recorded moment lies that much before this
  // call.
  const stamp = (heldMs: number) => {
    // An empty object leaves the field out altogether, as its type allows `true` or absence but
    // not `false`.
    const mark = isClockCorrected() ? {} : { stampedUncorrected: true as const }
    const stamp = { actualAt: correctedNow() - heldMs, ...mark }
    rest()
    // `next` dates from the last render, so the stored card is checked again: a second press
    // before the next render must not overwrite the first stamp. With no next card the id matches
    // nothing.
    const stamped = (one: TimeControl) => (one.id === next?.id && one.actualAt === null ? { ...one, ...stamp } : one)
    useToolsStore.getState().setControls((all) => all.map(stamped))
  }
  return (
    <ButtonRow>
      <ToolButton driving label="添加时间卡" onPress={onAdd} />
      <ToolButton
        driving
        tone="primary"
        flex={1.5}
        label="已打卡 · 记下时间"
        disabled={!next || isResting}
        onPress={stamp}
      />
    </ButtonRow>
  )
}

/**
 * Where `MONO` is spread it comes first, so that the sizes, weights and colours after it win.
 */
const styles = StyleSheet.create({
  now: { ...MONO, fontSize: 17, lineHeight: 24, textAlign: 'right', color: tp.textSoft },
  countdown: { gap: 6 },
  row: { flexDirection: 'row', alignItems: 'center', justifyContent: 'space-between', gap: 10 },
  name: { flexShrink: 1, fontSize: 19, lineHeight: 27, fontWeight: '800', color: tp.text },
  tag: { fontSize: 17, lineHeight: 24, fontWeight: '800' },
  caption: { fontSize: 14, lineHeight: 20, color: tp.textMuted },
  target: { gap: 2, marginTop: 4, padding: 12, borderRadius: 14, backgroundColor: tp.surfaceRaised },
  targetTime: { ...MONO, fontSize: 30, lineHeight: 38, color: tp.ink },
  day: { fontSize: 15, color: tp.textSoft },
  window: { ...MONO, fontSize: 13, lineHeight: 19, fontWeight: '400', color: tp.textSoft },
  note: { fontSize: 13.5, lineHeight: 20, color: tp.textMuted },
  list: { paddingVertical: 4 },
  card: { minHeight: 64, flexDirection: 'row', alignItems: 'center', gap: 12, paddingVertical: 8 },
  texts: { flex: 1 },
  cardName: { fontSize: 18, lineHeight: 25, fontWeight: '700', color: tp.text },
  nextName: { color: tp.accentText },
  times: { alignItems: 'flex-end' },
  cardTime: { ...MONO, fontSize: 22, lineHeight: 28, color: tp.ink },
  state: { fontSize: 15, lineHeight: 21, fontWeight: '800' },
})
