/*
 * Draws the panel that accompanies the map before a journey begins: one version while the user is
 * still heading for the start, another once they have reached it. Both versions put their content
 * into a shared frame, which lies below the map on an upright phone and becomes a scrolling column
 * beside it on a lying one. They keep no state and ask the server nothing: the caller passes in
 * distances, plan and scope, and taps go back through callbacks. While the caller waits for the
 * server's answer, the button that begins the journey is disabled and says so.
 */
import type { ReactNode } from 'react'
import { ScrollView, StyleSheet, Text, View } from 'react-native'
import { Segments } from '@/ui/Segments'
import { useInsets } from '@/ui/screen/insets'
import { READABLE_WIDTH } from '@/ui/screen/readableWidth'
import { useIsLying } from '@/ui/screen/useIsLying'
import { ActionRow, PrimaryButton, palette, SecondaryButton } from '@/ui/screenKit'
import type { ExploreTrip, Position, TravelMode } from '../trip/exploreTrip'
import { nextTarget, START_RADIUS_M } from '../trip/targets'
import type { RoutePlan } from '../trip/tripApi'
import { formatEta, formatKm, formatMeters } from '../trip/tripTexts'
import type { UploadScope } from '../trip/uploadScope'
import { SCOPE_WORDS } from './UploadScopeSheet'

const MODES: { key: TravelMode; label: string }[] = [
  { key: 'drive', label: '驾车' },
  { key: 'cycling', label: '骑行' },
  { key: 'walk', label: '步行' },
]

/**
 * Counted before steps without words are dropped, so fewer than three may appear.
 */
const STEPS_SHOWN = 3

function Panel({ title, children }: { title: string; children: ReactNode }) {
  const { top, right, bottom } = useInsets()
  // On a phone that lies, a panel below the map would leave nothing of the map.
  const isBeside = useIsLying()
  const content = (
    <View style={styles.inner}>
      <Text role="heading" numberOfLines={1} style={styles.title}>
        {title}
      </Text>
      {children}
    </View>
  )
  // The bottom inset is added to the usual 16, so that the buttons stay clear of the screen's
  // edge. The other sides get their padding from the style.
  if (!isBeside) return <View style={[styles.panel, { paddingBottom: bottom + 16 }]}>{content}</View>
  // The column reaches the top and right edges of the screen, so their insets count as well; the
  // left side gets a plain 18.
  const padding = { paddingTop: top + 16, paddingRight: right + 18, paddingBottom: bottom + 16, paddingLeft: 18 }
  return (
    <ScrollView style={styles.beside} contentContainerStyle={padding}>
      {content}
    </ScrollView>
  )
}

const ASKING = '正在联网确认…'

interface ApproachPanelProps {
  startName: string
  /** As the crow flies; null until the position is known. */
  distanceM: number | null
  /**
   * Null while a route is being planned and also when planning gave nothing; isPlanning tells the
   * two apart.
   */
  plan: RoutePlan | null
  isPlanning: boolean
  mode: TravelMode
  onMode: (mode: TravelMode) => void
  /** The server is asked whether the journey may begin. */
  isAsking: boolean
  onNavigate: () => void
  onStartHere: () => void
}

/**
 * The figure is the planned route's length as soon as there is a plan, and the straight line until
 * then. The words beside it follow the same order: the plan's duration, then the notice that
 * planning is going on, then the label for a straight line.
 */
export function ApproachPanel(props: ApproachPanelProps) {
  const { startName, distanceM, plan, isPlanning, mode, onMode, isAsking, onNavigate, onStartHere } = props
  // A step is named by its road, or by its note if the road is empty. The cut comes before the
  // filter, so a wordless step isn't made up for: with A, an empty one, B and C, the text reads "A
  // · B".
  const steps = plan?.steps
    .slice(0, STEPS_SHOWN)
    .map(({ road, note }) => road || note)
    .filter(Boolean)
  // Waits for a known position, so that a phone still locating itself isn't told that planning
  // failed.
  const isUnplanned = distanceM !== null && !plan && !isPlanning
  return (
    <Panel title={`先去起点：${startName}`}>
      {distanceM === null ? (
        <Text style={styles.note}>正在定位…</Text>
      ) : (
        <Distance metres={plan?.distanceM ?? distanceM}>
          {plan ? (formatEta(plan.durationS) ?? '') : isPlanning ? '正在规划路线…' : '直线距离'}
        </Distance>
      )}
      <Segments setting="怎么去" options={MODES} value={mode} onChange={onMode} />
      {steps?.length ? (
        <Text numberOfLines={2} style={styles.text}>
          {steps.join(' · ')}
        </Text>
      ) : null}
      <Text style={styles.note}>
        {isUnplanned ? '路线暂时规划不出来，可以用地图 App 导航。' : ''}
        还没开始计时，也不记录轨迹。走到起点 {START_RADIUS_M} 米内会提醒你开始。
      </Text>
      <ActionRow>
        <SecondaryButton label={isAsking ? ASKING : '从这里直接开始'} disabled={isAsking} onPress={onStartHere} />
        <SecondaryButton label="用地图 App 导航" icon="navigate-outline" onPress={onNavigate} />
      </ActionRow>
    </Panel>
  )
}

/**
 * Changes units at 1000: 999 is shown in metres, 1000 in kilometres.
 */
const Distance = ({ metres, children }: { metres: number; children: string }) => (
  <View style={styles.distance}>
    <Text style={styles.figure}>{metres < 1000 ? formatMeters(metres) : `${formatKm(metres)} km`}</Text>
    <Text style={styles.text}>{children}</Text>
  </View>
)

interface ArrivedPanelProps {
  trip: ExploreTrip
  start: { name: string }
  scope: UploadScope
  here: Position | null
  /**
   * Unlike in ApproachPanel this can't be null, so the caller needs a known distance before it
   * shows this panel, even though the position itself may be missing.
   */
  distanceM: number
  isAsking: boolean
  onStart: () => void
}

export function ArrivedPanel({ trip, start, scope, here, distanceM, isAsking, onStart }: ArrivedPanelProps) {
  // No journey has begun, so the search gets an empty set and no progress. If it finds no target,
  // that tile is left out and the other takes the whole row.
  const next = nextTarget(trip, new Set(), null, here)
  return (
    <Panel title="到起点了">
      <Text style={styles.text}>
        {start.name} · 离你 {formatMeters(distanceM)}。点开始后计时，路书从第一格走。
      </Text>
      <View style={styles.facts}>
        <Fact label="轨迹" value={SCOPE_WORDS[scope].title} />
        {next ? <Fact label="下一站" value={next.name} /> : null}
      </View>
      <PrimaryButton label={isAsking ? ASKING : '开始这段旅程'} icon="flag" disabled={isAsking} onPress={onStart} />
    </Panel>
  )
}

const Fact = ({ label, value }: { label: string; value: string }) => (
  <View style={styles.fact}>
    <Text style={styles.note}>{label}</Text>
    <Text numberOfLines={1} style={styles.factValue}>
      {value}
    </Text>
  </View>
)

/**
 * The panel has no bottom padding here because Panel adds it together with the inset. Padding for
 * the column goes to the scrolled content, not to the beside style, so it scrolls along.
 */
const styles = StyleSheet.create({
  panel: {
    paddingTop: 16,
    paddingHorizontal: 18,
    borderTopWidth: StyleSheet.hairlineWidth,
    borderTopColor: palette.border,
    backgroundColor: palette.surface,
  },
  beside: { flex: 1, backgroundColor: palette.surface },
  inner: { width: '100%', maxWidth: READABLE_WIDTH, alignSelf: 'center', gap: 10 },
  title: { fontSize: 18, lineHeight: 25, fontWeight: '800', color: palette.text },
  distance: { flexDirection: 'row', alignItems: 'baseline', gap: 10 },
  figure: { fontSize: 26, lineHeight: 34, fontWeight: '800', fontVariant: ['tabular-nums'], color: palette.text },
  text: { fontSize: 14, lineHeight: 21, color: palette.textSoft },
  note: { fontSize: 12.5, lineHeight: 18, color: palette.textMuted },
  facts: { flexDirection: 'row', gap: 10 },
  fact: { flex: 1, gap: 2, padding: 12, borderRadius: 12, backgroundColor: palette.surfaceRaised },
  factValue: { fontSize: 15, lineHeight: 21, fontWeight: '700', color: palette.text },
})
