/*
 * Draws the card of the user's current event from top to bottom: cover with status, what comes
 * next, progress, upload warning, last result and buttons. NextUpCard gets its data and actions
 * through props, reading for itself only whether the session has ended. The NextUp value steers
 * the middle: its stageId decides whether Main shows a stage with its start or a sentence from
 * explain, and its segments feed Progress. A null NextUp leaves the progress out and falls back to
 * the event's dates and place.
 */
import { StyleSheet, Text, View } from 'react-native'
import { formatEventWindow } from '@/events/eventFormats'
import type { MyEvent } from '@/events/myEvents'
import { participantEventStatus } from '@/events/statusLabels'
import { unreadLabel } from '@/messaging/chat/chatTexts'
import type { EventLastResult } from '@/results/resultsHeadline'
import { useSessionHasEnded } from '@/session/signedInUser'
import { CoverHeader, DISPLAY_NUMBER } from '@/ui/covers'
import { Glyph } from '@/ui/Glyph'
import { CARD, PrimaryButton, palette, SecondaryButton, StatusTag } from '@/ui/screenKit'
import { Tappable } from '@/ui/Tappable'
import { isPhoneElsewhere, namesTime } from '@/ui/texts/beijingTime'
import type { NextUp, Segment } from '../nextUp'
import { formatCountdownShort } from './homeTexts'
import { LastResultRow } from './LastResultRow'

interface NextUpCardProps {
  event: MyEvent
  /** Null while nothing is known of the event's stages. */
  nextUp: NextUp | null
  /**
   * One timestamp for the event's status and for the time zone check, so that both judge the same
   * moment.
   */
  now: number
  /** Why none of the event's stages can be run. */
  blocked: string | null
  /**
   * Makes the event count as active in its status tag and turns the main button from 我的赛段 into
   * 继续路书.
   */
  localRunning: boolean
  /** The last stage is over, and part of its data is still on the phone. */
  syncFailed: boolean
  lastResult: EventLastResult | null
  /**
   * Has an effect only when lastResult is set, since the dot is part of that row.
   */
  lastResultUnseen: boolean
  /** The event's group, when there is one. */
  chat: { unread: number; open: () => void } | null
  /**
   * Of onContinue and onStages only one can be reached at a time, depending on localRunning. When
   * blocked is set, its text replaces these buttons and the results button, while the chat button
   * and the last result stay usable.
   */
  onContinue: () => void
  onStages: () => void
  onResults: () => void
  onLastResult: () => void
}

/** The event that the user is in: what comes next, how far they have got, and the way to both. */
export function NextUpCard(props: NextUpCardProps) {
  const { event, nextUp, now, blocked, localRunning, syncFailed, lastResult } = props
  // For a user who drives one of its stages the event is under way, whatever its dates say.
  const status = participantEventStatus(event, { now, activeEventIds: new Set(localRunning ? [event.eventId] : []) })
  // Picks the advice in the upload warning: sign in again, or get back online. It is read even
  // when no warning shows, because React needs the same hooks on each render.
  const sessionHasEnded = useSessionHasEnded()
  return (
    <View style={styles.card}>
      <CoverHeader
        coverImageUrl={event.coverImageUrl}
        height={176}
        inset={INSET}
        radius={RADIUS}
        surface={palette.surface}
      >
        <StatusTag label={status.label} tone={status.tone} icon="flag" onImage />
        <Text role="heading" numberOfLines={2} style={styles.name}>
          {event.name}
        </Text>
      </CoverHeader>
      <Main event={event} nextUp={nextUp} now={now} />
      {nextUp ? <Progress {...nextUp} /> : null}
      {syncFailed ? (
        <Text style={styles.warning}>
          {`上一段已结束，数据待补传，${sessionHasEnded ? '重新登录' : '连上网络'}后会自动上传`}
        </Text>
      ) : null}
      {lastResult ? (
        <LastResultRow result={lastResult} isNew={props.lastResultUnseen} onPress={props.onLastResult} />
      ) : null}
      <View style={styles.actions}>
        {blocked ? (
          <Text style={styles.blocked}>{blocked}</Text>
        ) : (
          <>
            <View style={styles.action}>
              {localRunning ? (
                <PrimaryButton label="继续路书" icon="book" onPress={props.onContinue} />
              ) : (
                <PrimaryButton label="我的赛段" icon="list" onPress={props.onStages} />
              )}
            </View>
            <SecondaryButton
              label={event.isDemo ? '成绩' : '成绩 · 排名'}
              icon="trophy-outline"
              onPress={props.onResults}
            />
          </>
        )}
        {props.chat ? <ChatButton {...props.chat} /> : null}
      </View>
    </View>
  )
}

const ChatButton = ({ unread, open }: { unread: number; open: () => void }) => {
  // An empty label leaves the badge out. The badge is placed absolutely over the corner, so its
  // coming and going doesn't change the button's width.
  const badge = unreadLabel(unread)
  return (
    <Tappable aria-label="活动群" onPress={open} style={styles.chat}>
      <Glyph name="chatbubbles-outline" size={16} color={palette.textSoft} />
      <Text style={styles.chatLabel}>群</Text>
      {badge ? <Text style={styles.badge}>{badge}</Text> : null}
    </Tappable>
  )
}

/**
 * The Record type makes a new kind of NextUp a type error until it has a label here. For a demo
 * event Main replaces the rerun label with 可以再跑.
 */
const STAGE_LABELS: Record<NextUp['kind'], string> = {
  running: '正在跑',
  rerun: '安排重跑',
  next: '下一段',
  all_done: '全部赛段已完成',
  closed: '赛段都已结束',
}

/**
 * Called only when there is no stage to show. Without a NextUp the text is the event's dates and
 * place, and an empty location also becomes 地点待定, because || is used rather than ??.
 */
function explain(event: MyEvent, nextUp: NextUp | null): string {
  if (!nextUp) return `${formatEventWindow(event.startTime, event.endTime)} · ${event.location || '地点待定'}`
  const { kind, done, total } = nextUp
  if (kind === 'all_done') return '点「成绩 · 排名」看看名次，或者写一段旅程故事'
  // Reached by kinds other than all_done that carry no stage. With done 2 and total 5 it says 2 /
  // 5 were finished; with done 0 it doesn't claim that the user finished anything.
  return done > 0
    ? `你跑完了 ${done} / ${total} 段，其余赛段组织方已结束。点「成绩 · 排名」看看名次`
    : '这个活动的赛段组织方都已结束，没有要跑的了'
}

function Main({ event, nextUp, now }: Pick<NextUpCardProps, 'event' | 'nextUp' | 'now'>) {
  const label = nextUp ? STAGE_LABELS[nextUp.kind] : '活动'
  // Covers a null nextUp as well as one without a stageId. The code below relies on this return to
  // read nextUp without further checks.
  if (!nextUp?.stageId) {
    return (
      <View style={styles.plain}>
        <Text style={styles.label}>{label}</Text>
        <Text style={styles.text}>{explain(event, nextUp)}</Text>
      </View>
    )
  }
  const { countdownMs, startLine } = nextUp
  // The fact's label already says 发车, so that ending is cut off: "09:30 发车" becomes "09:30". With
  // a countdown the value reads "今天 09:30", without one "09:30", and without a start line 时间待定.
  // The time zone check still gets the full startLine.
  const start = startLine?.replace(/ 发车$/, '')
  return (
    <>
      <View style={styles.next}>
        <View style={styles.stage}>
          <Text style={styles.label}>{nextUp.kind === 'rerun' && event.isDemo ? '可以再跑' : label}</Text>
          <Text style={styles.code}>{nextUp.stageCode}</Text>
          <Text numberOfLines={1} style={styles.text}>
            {nextUp.stageName}
          </Text>
        </View>
        {countdownMs === null ? null : (
          <View style={styles.countdown}>
            <Text style={styles.label}>距发车</Text>
            <Text style={styles.code}>{formatCountdownShort(countdownMs)}</Text>
          </View>
        )}
      </View>
      <View style={styles.facts}>
        <Fact
          label={namesTime(startLine) && isPhoneElsewhere(now) ? '发车（北京时间）' : '发车'}
          value={start ? `${countdownMs === null ? '' : '今天 '}${start}` : '时间待定'}
        />
        <Fact label="方式" value={nextUp.startModeLabel ?? '—'} />
      </View>
    </>
  )
}

const Fact = ({ label, value }: { label: string; value: string }) => (
  <View style={styles.fact}>
    <Text style={styles.factLabel}>{label}</Text>
    <Text style={styles.factValue}>{value}</Text>
  </View>
)

/**
 * Typed by Segment, so each state must have a style. A missed stage is only outlined, which sets
 * it apart from the filled ones.
 */
const SEGMENT_STYLES: Record<Segment, object> = {
  done: { backgroundColor: palette.accent },
  next: { backgroundColor: 'rgba(255, 90, 31, 0.45)' },
  missed: { borderWidth: 1, borderColor: palette.borderStrong },
  todo: { backgroundColor: palette.border },
}

/**
 * The bars are hidden from screen readers, since the line above them gives the count in words.
 * They share the width equally, whatever the number of stages.
 */
const Progress = ({ done, total, segments }: NextUp) => (
  <View style={styles.progress}>
    <Text style={styles.factLabel}>{`已完成 ${done} / ${total} 段`}</Text>
    <View aria-hidden style={styles.segments}>
      {segments.map((segment, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: a segment is nothing but its place
        <View key={index} style={[styles.segment, SEGMENT_STYLES[segment]]} />
      ))}
    </View>
  </View>
)

/**
 * Used for the card's own padding and corners and also handed to CoverHeader, so the two can't
 * drift apart. Both constants must stand above the styles, which read them while the module loads;
 * the component above reads them only when it renders.
 */
const INSET = 16
const RADIUS = 24

/**
 * CARD is spread last in card, so a property it shares with the ones before it takes CARD's value.
 * In badge, minWidth and lineHeight of 20 with a radius of 10 make a short count round, and a
 * longer one widens it.
 */
const styles = StyleSheet.create({
  card: { gap: 14, padding: INSET, borderRadius: RADIUS, ...CARD },
  name: { fontSize: 21, lineHeight: 28, fontWeight: '800', color: palette.text },
  next: { flexDirection: 'row', alignItems: 'flex-start', gap: 12 },
  stage: { flex: 1, minWidth: 0 },
  countdown: { alignItems: 'flex-end' },
  label: { fontSize: 12.5, lineHeight: 18, fontWeight: '700', color: palette.accentText },
  code: { ...DISPLAY_NUMBER, fontSize: 38, lineHeight: 46, color: palette.text, fontVariant: ['tabular-nums'] },
  text: { fontSize: 14, lineHeight: 21, color: palette.textSoft },
  plain: { gap: 4 },
  facts: { flexDirection: 'row', gap: 10 },
  fact: { flex: 1, gap: 2, padding: 12, borderRadius: 14, backgroundColor: palette.surfaceRaised },
  factLabel: { fontSize: 12, lineHeight: 17, color: palette.textMuted },
  factValue: { fontSize: 14.5, lineHeight: 21, fontWeight: '700', color: palette.text },
  progress: { gap: 8 },
  segments: { flexDirection: 'row', gap: 4 },
  segment: { flex: 1, height: 6, borderRadius: 3 },
  warning: { fontSize: 13, lineHeight: 19, color: palette.warningText },
  blocked: { flex: 1, fontSize: 14, lineHeight: 20, fontWeight: '700', color: palette.textMuted },
  actions: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: 10 },
  action: { flexGrow: 1 },
  chat: {
    minHeight: 46,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 6,
    paddingHorizontal: 14,
    borderRadius: 16,
    borderWidth: 1,
    borderColor: palette.borderStrong,
    backgroundColor: palette.surfaceRaised,
  },
  chatLabel: { fontSize: 14, fontWeight: '700', color: palette.textSoft },
  badge: {
    position: 'absolute',
    top: -7,
    right: -5,
    minWidth: 20,
    overflow: 'hidden',
    paddingHorizontal: 5,
    borderRadius: 10,
    backgroundColor: palette.accent,
    textAlign: 'center',
    fontSize: 11,
    lineHeight: 20,
    fontWeight: '800',
    color: palette.onAccent,
  },
})
