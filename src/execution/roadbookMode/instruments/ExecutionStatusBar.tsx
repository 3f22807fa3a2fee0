/*
 * Draws the narrow row above the roadbook from props, apart from the time, which it keeps itself
 * with a chain of timers. Waypoint counts, accuracy and upload come ready from the owner, and here
 * they just get their colours, signs and line breaks. Two parts take a press: the waypoints, and a
 * key for more that appears when the owner gives a handler. That handler receives the key's place
 * in the window. Both keys are taller than the row and reach below it.
 */
import { type ComponentRef, memo, useEffect, useRef, useState } from 'react'
import { type LayoutRectangle, StyleSheet, useWindowDimensions, View } from 'react-native'
import { now } from '@/platform/clock'
import { tapFeedback } from '@/ui/cues'
import { FixedText } from '@/ui/FixedText'
import { Glyph, type GlyphName } from '@/ui/Glyph'
import { clockText } from '@/ui/texts/localTime'
import { InstrumentKey } from '../../InstrumentKey'
import { INSTRUMENT_PALETTE, instrumentStyles } from '../../instrumentPalette'
import { InstrumentFigure } from './InstrumentFigure'
import type { SyncBadge } from './instrumentTexts'

/**
 * The longest wait between two looks at the clock. A device time that was changed meanwhile shows
 * wrong no longer than this while the timers run.
 */
const CLOCK_INTERVAL_MS = 15_000
const MINUTE_MS = 60_000
/** What is drawn is low, and a finger on a rough road isn't. */
const REACH = 8
/** Below this width the backlog needs the room of the smaller signs. */
const NARROW = 420

/**
 * A null accuracy or ordinal is drawn as dashes, and a null `sync` leaves its place empty. Without
 * `onPressMore` the key for more is left out.
 */
interface StatusBarProps {
  nextWaypointOrdinal: number | null
  validatedWaypoints: number
  totalWaypoints: number
  accuracyM: number | null
  sync: SyncBadge | null
  compact: boolean
  onPressWaypoints: () => void
  onPressMore?: (at: LayoutRectangle) => void
}

/**
 * A function, so that `useState` calls it for the first text alone and `draw` can call it again.
 */
const clockOfNow = () => clockText(now())

function useClock(): string {
  const [text, setText] = useState(clockOfNow)
  useEffect(() => {
    // Holds the timer that is waiting now. Each round replaces it, so the cleanup stops the latest
    // one and with it the chain.
    let timer: ReturnType<typeof setTimeout>
    const waitForNext = () => {
      // Waits for the next full minute but no longer than the interval. At 20 seconds past, the
      // looks come at 35, 50 and 60, so the new minute shows as it begins and not up to 15 seconds
      // late.
      timer = setTimeout(draw, Math.min(CLOCK_INTERVAL_MS, MINUTE_MS - (now() % MINUTE_MS)))
    }
    const draw = () => {
      // Most looks find the same minute, and React doesn't draw again for an equal text.
      setText(clockOfNow())
      waitForNext()
    }
    // The two functions call each other, so the chain may start only after both are defined.
    waitForNext()
    return () => clearTimeout(timer)
  }, [])
  return text
}

/**
 * The limits belong to the better colour: exactly 10 m is still good and exactly 30 m a warning.
 * It judges the unrounded value, so 10.4 m is drawn as 10m but in the warning colour.
 */
function accuracyTone(accuracyM: number | null) {
  if (accuracyM === null) return INSTRUMENT_PALETTE.muted
  if (accuracyM <= 10) return INSTRUMENT_PALETTE.ok
  return accuracyM <= 30 ? INSTRUMENT_PALETTE.warn : INSTRUMENT_PALETTE.danger
}

/**
 * The same tones name colours of the palette below, so a new tone needs an entry in both.
 */
const SYNC_ICONS: Record<SyncBadge['tone'], GlyphName> = {
  ok: 'cloud-done-outline',
  warn: 'cloud-offline-outline',
  muted: 'cloud-upload-outline',
}

/** Shows in one row how the run itself goes: waypoints, the receiver, the upload, the time. */
export const ExecutionStatusBar = memo(function ExecutionStatusBar(props: StatusBarProps) {
  const { nextWaypointOrdinal, validatedWaypoints, totalWaypoints, accuracyM, sync, compact, onPressMore } = props
  const clock = useClock()
  // Taken from the window and not from the row. When narrow, the label breaks after its first dot:
  // "a · 12 b" becomes "a ·" above "12 b". Spaces that don't stand before a dot become no-break
  // ones, so a number stays with its unit.
  const isNarrow = useWindowDimensions().width < NARROW
  // Needed to find where the key stands on the screen when it is pressed.
  const more = useRef<ComponentRef<typeof View>>(null)
  const tone = accuracyTone(accuracyM)
  // A roadbook without waypoints would otherwise count as complete, with 0 of 0.
  const isComplete = totalWaypoints > 0 && validatedWaypoints >= totalWaypoints

  // The feedback comes first, so the finger feels the press before the owner starts its work.
  const openWaypoints = () => {
    tapFeedback()
    props.onPressWaypoints()
  }
  const openMore = () => {
    tapFeedback()
    // The measurement arrives in a callback, after the press has returned. A width of zero means
    // that the key has no place on the screen, and then nothing opens.
    more.current?.measureInWindow((x, y, width, height) => {
      // The place is in window coordinates, so what opens there can be set against the window and
      // not against this row.
      if (width > 0) onPressMore?.({ x, y, width, height })
    })
  }

  return (
    <View style={[styles.bar, compact && styles.compact]}>
      <InstrumentKey
        accessibilityLabel={`已验证 ${validatedWaypoints} 个航点，共 ${totalWaypoints} 个`}
        accessibilityHint="查看航点列表，确认漏了哪些、还剩几个"
        style={styles.waypoints}
        onPress={openWaypoints}
      >
        <View style={styles.next}>
          <InstrumentFigure size={15}>{String(nextWaypointOrdinal ?? '—')}</InstrumentFigure>
        </View>
        <FixedText style={instrumentStyles.caption}>WP</FixedText>
        <View style={[styles.chip, styles.validated, isComplete && styles.complete]}>
          <InstrumentFigure size={15} style={styles.onChip}>
            {String(validatedWaypoints)}
          </InstrumentFigure>
        </View>
        <View style={styles.chip}>
          <InstrumentFigure size={15}>{String(totalWaypoints)}</InstrumentFigure>
        </View>
      </InstrumentKey>
      <View style={styles.accuracy}>
        <View style={[styles.dot, { backgroundColor: tone }]} />
        <InstrumentFigure size={14} style={{ color: tone }}>
          {accuracyM === null ? '--' : `${Math.round(accuracyM)}m`}
        </InstrumentFigure>
      </View>
      <View style={styles.middle}>
        {sync && (
          <View
            style={[styles.sync, sync.tone === 'warn' && styles.syncWarning]}
            role="img"
            accessibilityLabel={sync.label}
          >
            <Glyph name={SYNC_ICONS[sync.tone]} size={13} color={INSTRUMENT_PALETTE[sync.tone]} />
            {/* On a narrow screen the count moves to a second line. */}
            <FixedText
              numberOfLines={2}
              style={[styles.syncText, isNarrow && styles.narrowSync, { color: INSTRUMENT_PALETTE[sync.tone] }]}
            >
              {(isNarrow ? sync.label.replace(' · ', ' ·\n') : sync.label).replace(/ (?!·)/g, '\u00a0')}
            </FixedText>
          </View>
        )}
      </View>
      <View style={styles.clock}>
        {isNarrow ? null : <Glyph name="time-outline" size={13} color={INSTRUMENT_PALETTE.muted} />}
        <InstrumentFigure size={15}>{clock}</InstrumentFigure>
      </View>
      {onPressMore && (
        <InstrumentKey ref={more} accessibilityLabel="更多：航点清单、结束赛段" style={styles.more} onPress={openMore}>
          <Glyph name="ellipsis-horizontal" size={22} color={INSTRUMENT_PALETTE.text} />
        </InstrumentKey>
      )}
    </View>
  )
})

/**
 * The keys are 48 + 8 high and take the extra 8 back with a negative margin, so the row keeps its
 * height while a finger just below still hits. The padding of 8 keeps their content centred in the
 * visible 48. The `zIndex` lifts the row so that this overhang isn't covered by what follows it.
 * `more` also reaches 8 to the left, over the gap to the clock.
 */
const styles = StyleSheet.create({
  bar: { height: 48, flexDirection: 'row', alignItems: 'center', gap: 6, paddingLeft: 6, zIndex: 1 },
  compact: { paddingLeft: 10, gap: 10 },
  waypoints: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 4,
    height: 48 + REACH,
    marginBottom: -REACH,
    paddingBottom: REACH,
  },
  next: {
    minWidth: 30,
    height: 30,
    alignItems: 'center',
    justifyContent: 'center',
    paddingHorizontal: 4,
    borderRadius: 15,
    borderWidth: 2,
    borderColor: INSTRUMENT_PALETTE.text,
    backgroundColor: INSTRUMENT_PALETTE.surface,
  },
  chip: {
    minWidth: 24,
    height: 24,
    alignItems: 'center',
    justifyContent: 'center',
    paddingHorizontal: 4,
    borderRadius: 6,
    backgroundColor: '#D5DBE2',
  },
  validated: { backgroundColor: INSTRUMENT_PALETTE.ok },
  complete: { backgroundColor: '#0E9F55' },
  onChip: { color: '#FFFFFF' },
  accuracy: { flexDirection: 'row', alignItems: 'center', gap: 3, minWidth: 32 },
  dot: { width: 7, height: 7, borderRadius: 4 },
  middle: { flex: 1, alignItems: 'flex-start' },
  sync: { maxWidth: '100%', flexDirection: 'row', alignItems: 'center', gap: 3, padding: 2, borderRadius: 6 },
  syncWarning: { backgroundColor: 'rgba(180, 83, 9, 0.12)' },
  syncText: { flexShrink: 1, fontSize: 10.5, lineHeight: 13, fontWeight: '700', fontVariant: ['tabular-nums'] },
  narrowSync: { fontSize: 9.5, lineHeight: 12 },
  clock: { flexDirection: 'row', alignItems: 'center', gap: 2 },
  more: {
    width: 56,
    marginLeft: -REACH,
    height: 48 + REACH,
    marginBottom: -REACH,
    paddingBottom: REACH,
    alignItems: 'center',
    justifyContent: 'center',
  },
})
