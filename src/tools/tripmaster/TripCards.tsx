/*
 * Draws one card of the tripmaster screen: a total, a partial, a heading, the regularity section,
 * a speed or the time. TripCardView picks the card by its id, works out the size of the figure and
 * handles taps and holds, while Live calls back with the time again and again and a fresh reading
 * is made for it. The cards themselves keep no state: they draw what the reading holds, in a full
 * form when large and a short one when small. Taps act on the store or the router, and their
 * effect comes back with the next reading.
 */
import { router } from 'expo-router'
import type { ReactNode } from 'react'
import { Pressable, type StyleProp, StyleSheet, Text, type TextStyle, View } from 'react-native'
import { partialDistanceM } from '@/execution/odometer'
import { useIsLying } from '@/ui/screen/useIsLying'
import { formatClock, formatDuration } from '../clock/clockTexts'
import { HeadingDial } from '../heading/HeadingDial'
import { capDeviation, headingDirection } from '../heading/heading'
import { TIME_SCALE } from '../regularity/readings'
import { Advice, ButtonRow, Live, Scale, TONES, ToolButton, ToolFigure, tp } from '../toolKit'
import { useToolsStore } from '../toolsStore'
import { clearTripPartial, nudgeTotal } from './tripActions'
import type { TripCard, TripCardId } from './tripLayouts'
import { deviationText, headingText, km, oneDecimal, readTrip, type TripReading } from './tripReadings'

/**
 * Figure sizes by the card's place. The regularity and time cards use only the small one from here
 * and have their own size when large.
 */
const SIZES = { hero: 72, large: 54, small: 32 }
/** On a phone that lies, both distances have to be in sight. */
const LOW_SIZES = { hero: 50, large: 44, small: 32 }
/**
 * How long a finger rests on a card before it counts as a hold, which calls onEdit and not the
 * card's tap.
 */
const EDIT_AFTER_MS = 450
/** A heading is smoothed over seconds; what doesn't show milliseconds needs no more. */
const CALM_MS = 100

/**
 * What each card gets at a tick of Live. The reading was made for the same now, so the two belong
 * together.
 */
interface CardProps {
  reading: TripReading
  now: number
  isLarge: boolean
  /** The figure's size. */
  size: number
}

interface HeadProps {
  title: string
  tag?: string
  tagColour?: string
}

/**
 * Without a tag the title stands alone. In a narrow card the tag is cut short and the title is
 * not, as only the tag may shrink.
 */
const Head = ({ title, tag, tagColour = tp.textMuted }: HeadProps) => (
  <View style={styles.head}>
    <Text numberOfLines={1} style={styles.title}>
      {title}
    </Text>
    {tag ? (
      <Text numberOfLines={1} style={[styles.tag, { color: tagColour }]}>
        {tag}
      </Text>
    ) : null}
  </View>
)

interface DistanceProps {
  size: number
  children: string
  style?: StyleProp<TextStyle>
}

const Distance = ({ size, children, style }: DistanceProps) => (
  <ToolFigure size={size} small=" km" smallStyle={styles.unit} style={style}>
    {children}
  </ToolFigure>
)

/**
 * The tag, and with it the warning that the total counts down, is shown on a large card only; a
 * small one has room for the title and the figure.
 */
function TotalCard({ reading: { total, isBackwards }, isLarge, size }: CardProps) {
  const tag = isBackwards ? '倒数中：掉头找路' : '正向累加'
  return (
    <>
      <Head
        title="大里程 TOTAL"
        tag={isLarge ? tag : undefined}
        tagColour={isBackwards ? TONES.warn.text : undefined}
      />
      <Distance size={size}>{total}</Distance>
    </>
  )
}

/**
 * The keys pass metres while their labels show kilometres: 10 metres are 0.01 km.
 */
const TotalKeys = ({ onAlign }: { onAlign: () => void }) => (
  <ButtonRow>
    <ToolButton driving label="− 0.01" onPress={() => nudgeTotal(-10)} />
    <ToolButton driving label="+ 0.01" onPress={() => nudgeTotal(10)} />
    <ToolButton driving flex={1.3} label="对齐到…" onPress={onAlign} />
  </ButtonRow>
)

/**
 * The tag only tells that a tap sets the partial to zero; the tap itself is handled by the
 * Pressable in TripCardView.
 */
const PartialCard = ({ reading, isLarge, size }: CardProps) => (
  <>
    <Head title="小里程 PARTIAL" tag={isLarge ? '点按归零' : undefined} />
    <Distance size={size} style={styles.accent}>
      {reading.partial}
    </Distance>
  </>
)

/**
 * A missing heading is asked for first, as the text for a stopped car speaks of a last direction,
 * and there is none yet.
 */
function headingNote({ deg, live }: TripReading['heading']): { note: string; color: string } {
  if (deg === null) return { note: '开起来后显示行驶方向', color: tp.textMuted }
  return live
    ? { note: '行驶中 · GPS 航向', color: TONES.ok.text }
    : { note: '停车 · 显示上一次的方向', color: TONES.warn.text }
}

/**
 * When the car stands, the last heading stays in sight but is dimmed, so that it isn't taken for a
 * current one.
 */
function HeadingCard({ reading, isLarge, size }: CardProps) {
  const { heading, capTargetDeg } = reading
  const { deg, live } = heading
  const name = deg === null ? '' : ` ${headingDirection(deg).name}`
  const figure = (
    <ToolFigure size={size} small={name} style={live ? null : styles.dimmed}>
      {headingText(reading)}
    </ToolFigure>
  )
  // A small card ends here, without dial, note or target, and tells a stopped car by its tag.
  if (!isLarge) {
    return (
      <>
        <Head title="航向" tag={deg !== null && !live ? '停车' : undefined} />
        {figure}
      </>
    )
  }
  const { note, color } = headingNote(heading)
  // Compared with null because 0 degrees is a heading and a target like any other; a plain truth
  // test would lose north.
  const deviation = deg === null || capTargetDeg === null ? null : capDeviation(deg, capTargetDeg)
  return (
    <View style={styles.heading}>
      <HeadingDial deg={deg} live={live} size={108} target={capTargetDeg} />
      <View style={styles.readOut}>
        <Head title="航向 CAP" />
        {figure}
        <Text style={[styles.note, { color }]}>{note}</Text>
        {deviation ? (
          <Advice size={16} style={{ color: TONES[deviation.tone].text }}>
            {`目标 ${capTargetDeg}° · ${deviation.text}`}
          </Advice>
        ) : null}
      </View>
    </View>
  )
}

const Cell = ({ label, value }: { label: string; value: string }) => (
  <View style={styles.cell}>
    <Text style={styles.tag}>{label}</Text>
    <ToolFigure size={20}>{value}</ToolFigure>
  </View>
)

/**
 * Before the start there is no deviation to show, so this card returns early with a hint.
 * Everything after that can rely on startedAt being a number.
 */
function RegularityCard({ reading, isLarge }: CardProps) {
  const { segments, startedAt, distanceM } = reading.regularity
  const { segment, targetKmh, deviationMs, colour, status, catchUpKmh, idealMs, isMeasured } = reading.section
  const count = segments.length
  if (startedAt === null) {
    return (
      <>
        <Head title="规律赛" tag={isLarge && count > 1 ? `已设 ${count} 段` : undefined} />
        <Text style={styles.waiting}>{isLarge ? '未出发 · 点这里设均速、分段' : '未出发'}</Text>
      </>
    )
  }
  // Shared by both forms: large with two decimals, small with one. It is dimmed while the section
  // isn't measured, so that the figure doesn't pass for a sure one.
  const figure = (
    <ToolFigure
      size={isLarge ? 44 : SIZES.small}
      style={[styles.right, { color: colour }, !isMeasured && styles.dimmed]}
    >
      {deviationText(reading, isLarge ? 2 : 1)}
    </ToolFigure>
  )
  if (!isLarge) {
    return (
      <>
        <Head title="规律赛" />
        {figure}
      </>
    )
  }
  // On time the advice is a word, otherwise the speed for catching up. Below, both give way to
  // dashes while the section isn't measured. The segment is counted from zero, so segment 0 of 3
  // is shown as 1 / 3; idealMs counts from the start and becomes a time of day by adding
  // startedAt.
  const advice = status === 'on_time' ? '保持' : oneDecimal(catchUpKmh)
  return (
    <>
      <Head
        title={`规律赛 · ${count > 1 ? `第 ${segment + 1} / ${count} 段` : '匀速'}`}
        tag={targetKmh === null ? undefined : `目标 ${targetKmh.toFixed(1)} km/h`}
      />
      {figure}
      <Scale {...TIME_SCALE} value={deviationMs} colour={colour} />
      <View style={styles.cells}>
        <Cell label="建议速度" value={isMeasured ? advice : '--'} />
        <Cell label="理想时刻" value={formatClock(startedAt + idealMs).hms} />
        <Cell label="段内里程" value={km(distanceM)} />
      </View>
    </>
  )
}

/**
 * Serves both the current and the average speed; the caller brings the title and the finished
 * text.
 */
const SpeedCard = ({ title, speed, isLarge, size }: CardProps & { title: string; speed: string }) => (
  <>
    <Head title={title} />
    <ToolFigure size={size} small=" km/h" smallStyle={styles.unit} style={isLarge ? styles.right : null}>
      {speed}
    </ToolFigure>
  </>
)

function TimeCard({ reading: { clock, timeSource, trip }, now, isLarge }: CardProps) {
  // The time since the trip's start, or dashes before the first position has set one.
  const driven = trip.startedAt === null ? '--' : formatDuration(now - trip.startedAt, true)
  return (
    <>
      <Head title={isLarge ? `时间 · ${timeSource}` : '时间'} tag={isLarge ? `已行驶 ${driven}` : undefined} />
      <ToolFigure size={isLarge ? 48 : SIZES.small} small={`.${clock.millis}`} smallStyle={styles.accent}>
        {clock.hms}
      </ToolFigure>
    </>
  )
}

/**
 * Typed by TripCardId, so a new id without a card here is a type error. The functions are made
 * once, outside any component, so React keeps a card mounted from tick to tick.
 */
const CARDS: Record<TripCardId, (props: CardProps) => ReactNode> = {
  total: TotalCard,
  partial: PartialCard,
  heading: HeadingCard,
  regularity: RegularityCard,
  speed: (props) => <SpeedCard {...props} title="速度" speed={props.reading.speed} />,
  average: (props) => <SpeedCard {...props} title="平均速度" speed={props.reading.average} />,
  time: TimeCard,
}

/**
 * The place of a card and what it may ask of the screen. onAlign is used by the keys of a large
 * total card only.
 */
interface TripCardViewProps {
  card: TripCard
  isHero: boolean
  onAlign: () => void
  /** The card was held for a while. */
  onEdit: () => void
}

export function TripCardView({ card: { id, size }, isHero, onAlign, onEdit }: TripCardViewProps) {
  const Card = CARDS[id]
  // Only two cards answer a tap. For any other id the lookup gives undefined, and the card is then
  // not announced as a button. The cast allows ids that the object doesn't have.
  const onPress = { partial: clearTripPartial, regularity: () => router.push('/tools/regularity') }[id as string]
  const isPartial = id === 'partial'
  // Selects the finished text, not the trip, so the value changes only when the figure in the
  // label does. For the other cards it stays null, and driving doesn't redraw them through this
  // line.
  const partial = useToolsStore(({ trip }) => (isPartial ? km(partialDistanceM(trip.odometer)) : null))
  const isLow = useIsLying()
  // The hero's size goes before the card's own: a large card has 54, or 44 on a lying phone, but
  // as hero 72 or 50.
  const figureSize = (isLow ? LOW_SIZES : SIZES)[isHero ? 'hero' : size]
  // Goes by the card's own size alone, so a small card as hero gets a big figure but keeps its
  // short form.
  const isLarge = size === 'large'
  // Only what is inside Live is drawn at each tick; the keys of the total stay outside. Regularity
  // and time set no interval and run at Live's own pace, the others at CALM_MS.
  return (
    <Pressable
      role={onPress ? 'button' : undefined}
      aria-label={partial === null ? undefined : `小里程 ${partial} 公里`}
      accessibilityHint={isPartial ? '点按归零' : undefined}
      delayLongPress={EDIT_AFTER_MS}
      onPress={onPress}
      onLongPress={onEdit}
      style={[styles.card, isLow && styles.lowCard, isPartial && isLarge && styles.accentCard]}
    >
      <Live everyMs={id === 'regularity' || id === 'time' ? undefined : CALM_MS}>
        {(now) => <Card reading={readTrip(now)} now={now} isLarge={isLarge} size={figureSize} />}
      </Live>
      {id === 'total' && isLarge ? <TotalKeys onAlign={onAlign} /> : null}
    </Pressable>
  )
}

/**
 * The order in the style lists matters, as later entries win: lowCard takes over the vertical
 * padding of card, and accentCard its border.
 */
const styles = StyleSheet.create({
  card: {
    flex: 1,
    gap: 4,
    paddingHorizontal: 14,
    paddingVertical: 10,
    borderRadius: 18,
    borderWidth: 1,
    borderColor: tp.border,
    backgroundColor: tp.gauge,
  },
  lowCard: { paddingVertical: 6 },
  accentCard: { borderWidth: 2, borderColor: tp.accent },
  head: { flexDirection: 'row', justifyContent: 'space-between', gap: 8 },
  title: { flexShrink: 0, fontSize: 14, lineHeight: 20, fontWeight: '700', color: tp.textMuted },
  tag: { flexShrink: 1, fontSize: 14, lineHeight: 20, color: tp.textMuted },
  unit: { color: tp.textMuted },
  accent: { color: tp.accentText },
  dimmed: { opacity: 0.5 },
  right: { textAlign: 'right' },
  heading: { flexDirection: 'row', alignItems: 'center', gap: 14 },
  readOut: { flex: 1 },
  note: { fontSize: 14, lineHeight: 20 },
  waiting: { fontSize: 17, lineHeight: 25, color: tp.textSoft },
  cells: { flexDirection: 'row', gap: 10 },
  cell: { flex: 1 },
})
