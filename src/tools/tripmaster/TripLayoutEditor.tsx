/*
 * Shows the visible trip cards as rows that can be dragged, resized or hidden, and the hidden ones
 * below as buttons that bring them back. The layout belongs to the caller: an edit builds a new
 * array with the helpers of tripLayouts and hands it to onChange, while a refused hide goes to
 * onRefuse as a text. Local state holds just the drag in progress, so the rows slide under the
 * finger and the new order is written once, on release. The grip reports vertical travel, the row
 * passes it up, and the editor turns it into a target index.
 */
import { useRef, useState } from 'react'
import { PanResponder, Pressable, StyleSheet, Text, View } from 'react-native'
import { tapFeedback } from '@/ui/cues'
import { Glyph } from '@/ui/Glyph'
import { Live, tp } from '../toolKit'
import {
  moveTripCard,
  TRIP_CARD_LABELS,
  type TripCard,
  type TripCardId,
  toggleTripCardHidden,
  toggleTripCardSize,
} from './tripLayouts'

/**
 * A row is 64 high and the next one starts 72 below it, which leaves a gap of 8. The rows are
 * placed absolutely, so these two numbers decide where each stands and how far a drag must go to
 * pass a neighbour.
 */
const ROW = 64
const PITCH = 72
const PREVIEW_MS = 500

/**
 * `onChange` gets the whole layout, hidden cards included, whichever edit was made.
 */
interface TripLayoutEditorProps {
  layout: TripCard[]
  onChange: (layout: TripCard[]) => void
  onRefuse: (reason: string) => void
  preview: (id: TripCardId) => string
}

/**
 * `from` and `to` are indexes among the visible rows, not in the full layout, and `dy` is the
 * travel since the touch began. `from` holds for the whole drag because nothing is reordered
 * before the release.
 */
interface Drag {
  from: number
  to: number
  dy: number
}

/** By how much a row makes way for the one that is dragged. */
function shiftOf(index: number, { from, to }: Drag): number {
  // Dragging row 0 to 2 moves rows 1 and 2 up by 72 and leaves row 3 alone. Dragging row 3 to 1
  // moves rows 1 and 2 down by 72.
  if (index > from && index <= to) return -PITCH
  return index >= to && index < from ? PITCH : 0
}

/** Rows that are dragged into their order, with the hidden cards below. */
export function TripLayoutEditor({ layout, onChange, onRefuse, preview }: TripLayoutEditorProps) {
  const [drag, setDrag] = useState<Drag | null>(null)
  const shown = layout.filter(({ hidden }) => !hidden)
  const hidden = layout.filter((card) => card.hidden)
  // Serves the eye and the restore button alike. Null means that neither distance would stay
  // visible, so the layout is left as it is and the reason is reported.
  const toggle = (id: TripCardId) => {
    const next = toggleTripCardHidden(layout, id)
    if (next) onChange(next)
    else onRefuse('大里程、小里程至少留一个')
  }

  // Travel is rounded to whole rows and kept within the visible list. From row 1, a dy of 100 is
  // 1.39 rows, so the target is 2; a dy of -300 gives 1 - 4 = -3, which becomes 0.
  const targetOf = (from: number, dy: number) => Math.min(Math.max(from + Math.round(dy / PITCH), 0), shown.length - 1)
  const follow = (from: number, dy: number) => setDrag({ from, dy, to: targetOf(from, dy) })
  const drop = (from: number, dy: number) => {
    setDrag(null)
    // Worked out from the release distance itself, so it doesn't depend on whether the last move
    // has been rendered.
    const to = targetOf(from, dy)
    // The indexes count visible rows, so the move runs on `shown`, and the hidden cards are put
    // behind it in their own order. A drop on the starting row writes nothing.
    if (to !== from) onChange([...moveTripCard(shown, from, to), ...hidden])
  }

  return (
    <View style={styles.editor}>
      <Text style={styles.hint}>按住 ⋮⋮ 上下拖动排序 · 点眼睛隐藏 · 点「大 / 小」换尺寸，小卡两张并一排</Text>
      <View style={{ height: shown.length * PITCH - (PITCH - ROW) }}>
        {shown.map((card, index) => (
          <Row
            key={card.id}
            card={card}
            preview={preview}
            top={index * PITCH + (drag?.from === index ? drag.dy : drag ? shiftOf(index, drag) : 0)}
            isDragged={drag?.from === index}
            onDrag={(dy) => follow(index, dy)}
            onDrop={(dy) => drop(index, dy)}
            onCancel={() => setDrag(null)}
            onSize={() => onChange(toggleTripCardSize(layout, card.id))}
            onHide={() => toggle(card.id)}
          />
        ))}
      </View>
      {drag && drag.to !== drag.from ? <Text style={styles.hint}>放到第 {drag.to + 1} 行</Text> : null}
      {hidden.length > 0 ? <Text style={styles.title}>已隐藏（点 ＋ 放回来）</Text> : null}
      {hidden.map(({ id }) => (
        <Pressable key={id} role="button" onPress={() => toggle(id)} style={styles.hidden}>
          <Text style={styles.label}>{TRIP_CARD_LABELS[id]}</Text>
          <Text style={styles.show}>＋ 显示</Text>
        </Pressable>
      ))}
    </View>
  )
}

/**
 * `top` already contains the drag or the shift; the row adds nothing to it. The number given to
 * onDrag and onDrop is travel since the touch, not a place on the screen.
 */
interface RowProps {
  card: TripCard
  preview: (id: TripCardId) => string
  top: number
  isDragged: boolean
  onDrag: (dy: number) => void
  onDrop: (dy: number) => void
  onCancel: () => void
  onSize: () => void
  onHide: () => void
}

/**
 * `...drag` gathers onDrag, onDrop and onCancel for the grip. A drag can start there alone, and
 * the two buttons stay plain presses.
 */
function Row({ card: { id, size }, preview, top, isDragged, onSize, onHide, ...drag }: RowProps) {
  const label = TRIP_CARD_LABELS[id]
  const isLarge = size === 'large'
  const isPartial = id === 'partial'
  return (
    <View style={[styles.row, { top }, isPartial && styles.accentRow, isDragged && styles.dragged]}>
      <Grip label={label} {...drag} />
      <View style={styles.texts}>
        <Text numberOfLines={1} style={[styles.label, isPartial && styles.accent]}>
          {label}
        </Text>
        <Text numberOfLines={1} style={styles.preview}>
          <Live everyMs={PREVIEW_MS}>{() => preview(id)}</Live>
        </Text>
      </View>
      <Pressable
        role="button"
        aria-label={`${label}换成${isLarge ? '小' : '大'}卡`}
        onPress={onSize}
        style={styles.chip}
      >
        <Text style={styles.size}>{isLarge ? '大' : '小'}</Text>
      </Pressable>
      <Pressable role="button" aria-label={`隐藏 ${label}`} onPress={onHide} style={styles.chip}>
        <Glyph name="eye-outline" size={22} color={tp.text} />
      </Pressable>
    </View>
  )
}

/** Keeps the finger from its touch to the end; the page doesn't scroll meanwhile. */
function Grip({
  label,
  onDrag,
  onDrop,
  onCancel,
}: Pick<RowProps, 'onDrag' | 'onDrop' | 'onCancel'> & { label: string }) {
  // The responder below is created once and would keep the callbacks of the first render, with the
  // layout they closed over. Refreshing the ref on each render lets its handlers reach the current
  // ones; without it a second drag would start from an outdated order.
  const latest = useRef({ onDrag, onDrop, onCancel })
  latest.current = { onDrag, onDrop, onCancel }
  // One responder lasts as long as the grip. Each move redraws the row, and a new responder made
  // then would lose the travel gathered so far.
  const [{ panHandlers }] = useState(() =>
    PanResponder.create({
      onStartShouldSetPanResponder: () => true,
      onPanResponderTerminationRequest: () => false,
      onPanResponderGrant() {
        tapFeedback()
        // A travel of 0 lifts the row at the touch, before the finger has moved.
        latest.current.onDrag(0)
      },
      onPanResponderMove: (_, { dy }) => latest.current.onDrag(dy),
      onPanResponderRelease: (_, { dy }) => latest.current.onDrop(dy),
      // The system can still take the touch without asking. The row then goes back and the order
      // stays unchanged.
      onPanResponderTerminate: () => latest.current.onCancel(),
    }),
  )
  return (
    <View
      {...panHandlers}
      accessible
      accessibilityLabel={`拖动 ${label}`}
      accessibilityHint="按住上下拖动"
      style={styles.grip}
    >
      <Glyph name="reorder-three" size={28} color={tp.textSoft} />
    </View>
  )
}

/**
 * Absolute rows give their container no height, which is why the editor works that out from the
 * number of rows. `zIndex` and `elevation` keep the dragged row above those it passes, and
 * `touchAction: 'none'` stops a browser from taking a drag on the grip as scrolling.
 */
const styles = StyleSheet.create({
  editor: { gap: 10 },
  hint: { fontSize: 14, lineHeight: 21, color: tp.textMuted },
  title: { fontSize: 15, lineHeight: 21, fontWeight: '800', color: tp.text },
  row: {
    position: 'absolute',
    left: 0,
    right: 0,
    height: ROW,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 6,
    paddingRight: 8,
    borderRadius: 16,
    borderWidth: 1,
    borderColor: tp.border,
    backgroundColor: tp.surface,
  },
  accentRow: { borderColor: tp.accent },
  dragged: { zIndex: 1, elevation: 6, borderColor: tp.borderStrong, boxShadow: '0 6px 16px rgba(0, 0, 0, 0.3)' },
  grip: { width: 52, height: ROW, alignItems: 'center', justifyContent: 'center', touchAction: 'none' } as object,
  texts: { flex: 1 },
  label: { fontSize: 16, lineHeight: 22, fontWeight: '700', color: tp.text },
  accent: { color: tp.accentText },
  preview: { fontSize: 14, lineHeight: 20, fontVariant: ['tabular-nums'], color: tp.textMuted },
  chip: {
    width: 48,
    height: 48,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: 14,
    backgroundColor: tp.surfaceRaised,
  },
  size: { fontSize: 17, lineHeight: 24, fontWeight: '800', color: tp.text },
  hidden: {
    minHeight: 52,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'space-between',
    paddingHorizontal: 16,
    borderRadius: 16,
    borderWidth: 1,
    borderStyle: 'dashed',
    borderColor: tp.borderStrong,
  },
  show: { fontSize: 15, lineHeight: 21, fontWeight: '800', color: tp.accentText },
})
