/*
 * Draws the tripmaster page: notices and status pills, a board of cards, and the keys for
 * direction, pause, undo and restart. The trip and the card layouts live in the tools store;
 * components subscribe to what they draw, and the keys write back through store updates. Upright,
 * the keys and the undo bar sit in the footer; lying, the keys move into a menu and the undo bar
 * floats over the cards. Editing the layout replaces the whole page by one that is fed from the
 * same cards, so a change shows on the board as soon as the editor closes.
 */
import { useState } from 'react'
import { Pressable, StyleSheet, Text, View } from 'react-native'
import { isExecutionActive } from '@/execution/executionState'
import { useExecutionStore } from '@/execution/executionStore'
import { appAlert } from '@/ui/dialogs/dialogs'
import { useInsets } from '@/ui/screen/insets'
import { useIsLying } from '@/ui/screen/useIsLying'
import { TOOLS } from '../access/toolAccess'
import { useToolSession } from '../access/useToolSession'
import { correctedNow } from '../clock/clockStore'
import { GpsPill, Pill } from '../heading/GpsPill'
import { bottomGap } from '../page/ToolPage'
import {
  Banner,
  ButtonRow,
  HeaderButton,
  Live,
  SessionNotice,
  ToolButton,
  ToolPage,
  tp,
  useIsLandscape,
} from '../toolKit'
import { isToolFixFresh } from '../toolLocation'
import { useToolsStore } from '../toolsStore'
import { TripCardView } from './TripCards'
import { TripLayoutEditor } from './TripLayoutEditor'
import { AlignSheet, CalibrationSheet } from './TripSheets'
import { canUndoClear, undoClear } from './tripActions'
import { DEFAULT_TRIP_LAYOUT, layoutFor, splitColumns, type TripCard, tripRows, withLayout } from './tripLayouts'
import { restartTrip, togglePause } from './tripmaster'
import { heroOf, layoutPreviewOf } from './tripReadings'

/**
 * Milliseconds between checks of what lapses by time alone, such as the age of a fix or the undo
 * window. No store change announces these, so a subscription wouldn't notice them.
 */
const CHECK_MS = 200

export function TripmasterScreen() {
  const session = useToolSession(TOOLS['/tools/tripmaster'])
  const isLandscape = useIsLandscape()
  const isLow = useIsLying()
  const [isEditing, setEditing] = useState(false)
  // One value for both sheets, so they can't be open together.
  const [sheet, setSheet] = useState<'align' | 'calibrate' | null>(null)
  const isStageRunning = useExecutionStore(({ execution }) => isExecutionActive(execution.status))
  const layouts = useToolsStore((state) => state.tripLayouts)
  const cards = layoutFor(layouts, isLandscape)
  // Built ahead of the early return because the editor shows the same notices as the page.
  const notices = (
    <>
      <SessionNotice state={session} what="里程表" />
      {isStageRunning ? <Banner tone="warn" text="赛段进行中：计时以路书页的里程为准，这里的里程只供参考" /> : null}
    </>
  )
  const edit = () => setEditing(true)
  // Stands after the last hook of the component: returning before one would change the number of
  // hooks between renders, which React doesn't allow.
  if (isEditing) return <Editing cards={cards} notices={notices} onDone={() => setEditing(false)} />
  const closeSheet = () => setSheet(null)
  // One element for two places: in the header when `isLow`, else above the board.
  const chips = <Chips onCalibrate={() => setSheet('calibrate')} />
  return (
    <ToolPage
      title="电子里程表"
      scroll
      right={
        <>
          {isLow ? chips : null}
          <HeaderButton icon="grid-outline" label="调整布局" onPress={edit} />
          {isLandscape ? (
            <HeaderButton icon="ellipsis-horizontal" label="更多操作" onPress={() => offerMore(edit)} />
          ) : null}
          <HeaderButton icon="refresh" label="全部清零" onPress={askToRestart} />
        </>
      }
      footer={
        isLandscape ? undefined : (
          <>
            <UndoBar />
            <Keys />
          </>
        )
      }
      overlay={
        <>
          {isLandscape ? <LowUndoBar /> : null}
          <AlignSheet visible={sheet === 'align'} onClose={closeSheet} />
          <CalibrationSheet visible={sheet === 'calibrate'} onClose={closeSheet} />
        </>
      }
    >
      {notices}
      {isLow ? null : chips}
      <Board cards={cards} isLandscape={isLandscape} onAlign={() => setSheet('align')} onEdit={edit} />
    </ToolPage>
  )
}

interface BoardProps {
  cards: TripCard[]
  isLandscape: boolean
  onAlign: () => void
  onEdit: () => void
}

function Board({ cards, isLandscape, onAlign, onEdit }: BoardProps) {
  const hero = heroOf(cards)
  const rows = tripRows(cards)
  // The cards are packed into rows before the split, so two small cards that share a row stay
  // together. The six rows of the default layout stand three and three. A single row leaves the
  // second column without a card, hence the key 'empty'.
  const columns = isLandscape ? splitColumns(rows) : [rows]
  return (
    <View style={styles.board}>
      {columns.map((column) => (
        <View key={column[0]?.[0]?.id ?? 'empty'} style={styles.column}>
          {column.map((row) => (
            <View key={row[0]?.id} style={styles.row}>
              {row.map((card) => (
                <TripCardView key={card.id} card={card} isHero={card.id === hero} onAlign={onAlign} onEdit={onEdit} />
              ))}
            </View>
          ))}
        </View>
      ))}
    </View>
  )
}

function Chips({ onCalibrate }: { onCalibrate: () => void }) {
  const { paused, isBackwards } = useTripSwitches()
  // The selector returns the rounded text, so a change of the factor beyond the third decimal
  // causes no redraw.
  const factor = useToolsStore(({ trip }) => trip.factor.toFixed(3))
  return (
    <View style={styles.chips}>
      <Live everyMs={CHECK_MS}>
        {(now) => (
          <>
            <GpsPill now={now} />
            <SystemPill now={now} />
          </>
        )}
      </Live>
      {paused ? <Pill tone="warn" text="已暂停" /> : null}
      {isBackwards ? <Pill tone="warn" text="倒数中" /> : null}
      <Pressable role="button" aria-label={`校准系数 ${factor}，点开校准`} hitSlop={8} onPress={onCalibrate}>
        <Pill text={`校准 ${factor}`} />
      </Pressable>
    </View>
  )
}

function SystemPill({ now }: { now: number }) {
  const location = useToolsStore((state) => state.location)
  // Freshness comes first: an old fix shows no pill, whatever its origin. `now` is passed in by
  // the surrounding Live, so the pill goes away as the fix ages, without a new one arriving.
  return isToolFixFresh(location, now) && location.origin === 'system' ? <Pill text="系统定位" /> : null
}

/** The way back from a cleared partial, in reach wherever the page is scrolled to: there are five seconds for it. */
const UndoBar = () => (
  <Live everyMs={CHECK_MS}>
    {() =>
      canUndoClear(useToolsStore.getState().trip.odometer) ? (
        <View role="status" style={styles.undo}>
          <Text style={styles.undoText}>小里程已归零</Text>
          <ToolButton flex={0} label="撤销" onPress={undoClear} />
        </View>
      ) : null
    }
  </Live>
)

/** The same for a page without keys below: it lies over the cards, away from the distances on the left. */
function LowUndoBar() {
  // The insets are added to the bar's own distances because the overlay is placed by absolute
  // offsets.
  const { bottom, right } = useInsets()
  return (
    <View style={[styles.low, { bottom: bottomGap(bottom), right: right + 12 }]}>
      <UndoBar />
    </View>
  )
}

/**
 * Two selectors with plain results. A single one that builds an object would return a new
 * reference each time, which the store takes for a change.
 */
const useTripSwitches = () => {
  const paused = useToolsStore(({ trip }) => trip.paused)
  const isBackwards = useToolsStore(({ trip }) => trip.direction === -1)
  return { paused, isBackwards }
}

/**
 * The labels name what a press will do, not the present state: while counting backwards the key
 * offers the way forwards. The present state shows in the key's `active` and in the pills.
 */
const directionLabel = (isBackwards: boolean) => (isBackwards ? '恢复正向' : '倒数 −')
const pauseLabel = (paused: boolean) => (paused ? '继续计数' : '暂停计数')

/**
 * The flip happens inside the updater, so of two quick presses the second starts from what the
 * first one left.
 */
const turn = () =>
  useToolsStore.getState().updateTrip((trip) => ({ ...trip, direction: trip.direction === 1 ? -1 : 1 }))

function pause(): void {
  // The corrected clock, not the device's own: the average speed is worked out against the same
  // one, and a pause dated by another clock would distort it.
  const at = correctedNow()
  useToolsStore.getState().updateTrip((trip) => togglePause(trip, at))
}

function Keys() {
  const { paused, isBackwards } = useTripSwitches()
  return (
    <ButtonRow>
      <ToolButton driving label={directionLabel(isBackwards)} active={isBackwards} onPress={turn} />
      <ToolButton
        driving
        label={pauseLabel(paused)}
        tone={paused ? 'secondary' : 'primary'}
        active={paused}
        onPress={pause}
      />
    </ButtonRow>
  )
}

/** Offers the keys for which a phone that lies has no room. */
function offerMore(onEdit: () => void): void {
  // A snapshot is enough, since the labels belong to the moment the menu opens. The keys
  // themselves read the trip again when they are pressed.
  const { trip } = useToolsStore.getState()
  appAlert('里程表', undefined, [
    { text: directionLabel(trip.direction === -1), onPress: turn },
    { text: pauseLabel(trip.paused), onPress: pause },
    { text: '调整布局', onPress: onEdit },
    { text: '取消', style: 'cancel' },
  ])
}

/**
 * Nothing is written until the destructive choice is pressed. restartTrip is then given the trip
 * of that moment, not the one from when the question came up.
 */
const askToRestart = () =>
  appAlert('全部清零？', '大里程、小里程和已行驶时间都从 0 开始。校准系数保留。', [
    { text: '取消', style: 'cancel' },
    { text: '清零', style: 'destructive', onPress: () => useToolsStore.getState().updateTrip(restartTrip) },
  ])

interface EditingProps {
  cards: TripCard[]
  notices: React.ReactNode
  onDone: () => void
}

/**
 * Edits apply at once: a change goes to the store, comes back through the parent as `cards` and is
 * drawn. The two done keys just close the editor, so there is no draft to save or to discard.
 */
function Editing({ cards, notices, onDone }: EditingProps) {
  const isLandscape = useIsLandscape()
  const [refusal, setRefusal] = useState<string | null>(null)
  const change = (next: readonly TripCard[]) => {
    // A change that went through makes the last refusal outdated.
    setRefusal(null)
    // Read at the moment of the change, so the arrangement of the other orientation is carried
    // over as it stands.
    const { tripLayouts, setTripLayouts } = useToolsStore.getState()
    // Copied because the reset key passes in the shared readonly default. Lying, a reset stores a
    // default arrangement for that orientation; it doesn't go back to following the upright one.
    setTripLayouts(withLayout(tripLayouts, isLandscape, [...next]))
  }
  const scope = isLandscape ? '横屏单独一份' : '横屏没排过时沿用这一份'
  return (
    <ToolPage
      title={isLandscape ? '调整布局（横屏）' : '调整布局'}
      scroll
      right={<ToolButton compact flex={0} label="完成" onPress={onDone} />}
      footer={
        <>
          {refusal ? <Banner tone="warn" text={refusal} /> : null}
          <ButtonRow>
            <ToolButton label="恢复默认" onPress={() => change(DEFAULT_TRIP_LAYOUT)} />
            <ToolButton label="完成" tone="primary" onPress={onDone} />
          </ButtonRow>
        </>
      }
    >
      {notices}
      <TripLayoutEditor layout={cards} onChange={change} onRefuse={setRefusal} preview={layoutPreviewOf} />
      <Text style={styles.note}>布局只存在这台手机上；{scope}。调整时里程照常计数。</Text>
    </ToolPage>
  )
}

/**
 * `low` begins at 52% of the width, and 'box-none' lets touches that miss the bar reach the cards
 * under it.
 */
const styles = StyleSheet.create({
  chips: { flexDirection: 'row', flexWrap: 'wrap', gap: 8 },
  board: { flexDirection: 'row', gap: 10 },
  column: { flex: 1, gap: 10 },
  row: { flexDirection: 'row', gap: 10 },
  low: { position: 'absolute', left: '52%', pointerEvents: 'box-none' },
  undo: {
    alignSelf: 'stretch',
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'space-between',
    gap: 12,
    paddingLeft: 16,
    paddingRight: 6,
    paddingVertical: 6,
    borderRadius: 16,
    backgroundColor: tp.surfaceRaised,
  },
  undoText: { fontSize: 16, lineHeight: 22, fontWeight: '700', color: tp.text },
  note: { fontSize: 13.5, lineHeight: 20, color: tp.textMuted },
})
