/*
 * Draws the map and lays the clock, the distance, the banners, the menu button and the layout
 * switch over it. The live run goes to the map and to `bannersOf`; the resulting banners are
 * measured here, and `withRoom` keeps those that fit between the bar and the user. Each
 * measurement is stored and leads to another render, which may change the selection. The layout
 * switch writes to the trip store, from which the page takes the height it passes back in.
 */
import { type ComponentProps, memo, type ReactElement, useRef, useState } from 'react'
import { StyleSheet, Text, useWindowDimensions, View } from 'react-native'
import { tapFeedback } from '@/ui/cues'
import { FittedText } from '@/ui/FittedText'
import { Glyph, type GlyphName } from '@/ui/Glyph'
import { useCarStyles, useCarTimes } from '@/ui/screen/inCar'
import { palette } from '@/ui/screenKit'
import { Tappable } from '@/ui/Tappable'
import type { TripLayout } from '../journey/tripsFile'
import { TripMap } from '../map/TripMap'
import { elapsedMs } from '../trip/completion'
import type { Position, TripPoint } from '../trip/exploreTrip'
import { formatClock, formatKm } from '../trip/tripTexts'
import { useExploreTripStore } from '../tripStore'
import { BANNER_GAP, bannersOf, type Happening, withRoom } from './banners'

/**
 * The place of the menu button in window coordinates, as `measureInWindow` reports it, not
 * relative to the pane.
 */
export interface Anchor {
  x: number
  y: number
  width: number
  height: number
}

/**
 * Keeps the clock of the screen from drawing the map anew each second. `TripMap` itself can't be in `memo`: its effect
 * events would keep what they saw at first.
 */
const SteadyMap = memo((props: ComponentProps<typeof TripMap>) => <TripMap {...props} />)

interface MapPaneProps extends Happening {
  accessToken: string
  topInset: number
  height: number
  /**
   * The nonce tells two requests for the same point apart. Null until the first one.
   */
  flyTo: { point: Position; nonce: number } | null
  /**
   * Should stay the same function from render to render: it goes to the memoized map, and a new
   * one would draw that anew with every tick of the clock.
   */
  onPressPoint: (point: TripPoint) => void
  onMore: (anchor: Anchor) => void
}

/** The bar at the top, with its distances above and below. */
const BAR_HEIGHT = 60
/** The switch at the bottom, with its distances. */
const SWITCH_HEIGHT = 44
/**
 * Kept free around the middle of the uncovered map, where the user is taken to be. Unlike the two
 * heights above it isn't multiplied by `times`.
 */
const USER_RADIUS = 15

/** The map, with what the user has to know at a glance. */
export function MapPane(props: MapPaneProps) {
  const { live, accessToken, topInset, height, flyTo, onPressPoint, onMore } = props
  // `now` is used for the clock alone and isn't handed to the map, or the memo would be of no use.
  const { trip, journey, checked, approach, now } = live
  const styles = useCarStyles(STYLES)
  const times = useCarTimes()
  const isPaused = journey.status === 'paused'
  // The banners have the room between the bar and the user. Where not even one fits, it takes the place of the figures.
  const coveredTop = topInset + BAR_HEIGHT * times
  // Half of what is left between bar and switch, less the user's radius. `height` includes the top
  // inset, so `coveredTop` may be subtracted whole. With a height of 500, an inset of 50 and
  // `times` 1: `coveredTop` is 110, and (500 - 44 - 110) / 2 - 15 leaves 158.
  const room = (height - SWITCH_HEIGHT * times - coveredTop) / 2 - USER_RADIUS
  // When `isLow`, the banner is drawn in the bar itself and pushes out the clock and the distance;
  // the menu button stays either way.
  const { banners, isLow } = useBanners(bannersOf(props), room)
  return (
    <View style={styles.pane}>
      <SteadyMap
        trip={trip}
        accessToken={accessToken}
        here={live.shownHere}
        checked={checked}
        walkedAlongM={live.shownAlongM}
        focusPoint={approach?.point ?? null}
        flyTo={flyTo}
        backToRoute={live.backToRoute}
        guidePath={live.guidePath}
        onPressPoint={onPressPoint}
        coveredTop={coveredTop}
        coveredBottom={SWITCH_HEIGHT * times}
        style={styles.pane}
      />
      <View style={[styles.over, { top: topInset + 8 }]}>
        <View style={[styles.bar, isLow && styles.low]}>
          {isLow ? (
            <View style={styles.only}>{banners}</View>
          ) : (
            <>
              <Pill
                icon={isPaused ? 'pause' : 'time-outline'}
                text={isPaused ? '已暂停' : formatClock(elapsedMs({ ...journey, now }))}
              />
              <Pill mayShrink text={`已走 ${formatKm(journey.walkedM)} / ${formatKm(trip.distanceM)} km`} />
              <View style={styles.gap} />
            </>
          )}
          <MoreButton topInset={topInset} onOpen={onMore} />
        </View>
        {isLow ? null : <View style={styles.banners}>{banners}</View>}
      </View>
      <LayoutSwitch />
    </View>
  )
}

/** The height of a banner with one line, until it has been measured. */
const LEAST_HEIGHT = 37

/** The banners that have room. Each is measured, since its height depends on its words, the type and the screen. */
function useBanners(all: readonly ReactElement[], room: number) {
  // Last measured height by banner key. An entry outlives its banner, so one that comes back
  // starts from its old height until `onLayout` corrects it. The updater form below matters
  // because several banners may report before the next render.
  const [heights, setHeights] = useState<Readonly<Record<string, number>>>({})
  const heightOf = ({ key }: ReactElement) => heights[key ?? ''] ?? LEAST_HEIGHT
  // Only banners chosen here are mounted and measured. One left out is weighed with its last known
  // height, or with `LEAST_HEIGHT` if it was never shown.
  const shown = withRoom(all, room, heightOf)
  // `withRoom` keeps one banner even if it is too tall, and then no second one, so `isLow` means a
  // single banner. With a height of 37 and the gap of 8, a room of 45 still fits and 44 is low.
  // Without banners it is false.
  return {
    isLow: shown.some((banner) => heightOf(banner) + BANNER_GAP > room),
    banners: shown.map((banner) => (
      <View
        key={banner.key}
        style={STYLES.banner}
        onLayout={({ nativeEvent: { layout } }) =>
          setHeights((before) => ({ ...before, [banner.key ?? '']: layout.height }))
        }
      >
        {banner}
      </View>
    )),
  }
}

interface PillProps {
  icon?: GlyphName
  text: string
  /** Gives way where there isn't room for all pills. */
  mayShrink?: boolean
}

function Pill({ icon, text, mayShrink = false }: PillProps) {
  const styles = useCarStyles(STYLES)
  // `useCarStyles` takes care of the style sheet, but an icon's size is a plain number and has to
  // be multiplied here.
  const times = useCarTimes()
  // Both the pill and the wrapper of its text need `shrinks`: React Native views don't shrink by
  // default, and either one alone would hold its full width.
  return (
    <View style={[styles.pill, mayShrink && styles.shrinks]}>
      {icon ? <Glyph name={icon} size={15 * times} color={palette.textSoft} /> : null}
      {mayShrink ? (
        <View style={styles.shrinks}>
          <FittedText style={styles.pillText}>{text}</FittedText>
        </View>
      ) : (
        <Text style={styles.pillText}>{text}</Text>
      )}
    </View>
  )
}

function MoreButton({ topInset, onOpen }: { topInset: number; onOpen: (anchor: Anchor) => void }) {
  const { width: windowWidth } = useWindowDimensions()
  const styles = useCarStyles(STYLES)
  const button = useRef<View>(null)
  // Measures at the moment of the press, so the anchor is right after a turn of the phone too. A
  // measured width of 0 counts as no measurement, and the fallback near the top right corner is
  // used: with a window 390 wide and an inset of 47 that is x 340, y 53.
  const open = () => {
    tapFeedback()
    const fallback = { x: windowWidth - 50, y: topInset + 6, width: 40, height: 36 }
    button.current?.measureInWindow((x, y, width, height) => onOpen(width ? { x, y, width, height } : fallback))
  }
  return (
    <Tappable ref={button} aria-label="更多：全部站点、暂停、结束" onPress={open} style={styles.more}>
      <Glyph name="ellipsis-horizontal" size={20 * useCarTimes()} color={palette.text} />
    </Tappable>
  )
}

/**
 * In the order of the buttons. The type doesn't demand that each `TripLayout` is listed, so a new
 * layout needs an entry here as well as a share in the page's `MAP_SHARE`.
 */
const LAYOUTS: { layout: TripLayout; label: string }[] = [
  { layout: 'map', label: '地图大' },
  { layout: 'half', label: '各半' },
  { layout: 'book', label: '路书大' },
]

function LayoutSwitch() {
  const styles = useCarStyles(STYLES)
  const chosen = useExploreTripStore((state) => state.layout)
  // Read without subscribing, since the action is just called; the selector above is what redraws
  // the switch when the layout changes.
  const { setLayout } = useExploreTripStore.getState()
  return (
    <View style={styles.switchPlace}>
      <View role="radiogroup" style={styles.switch}>
        {LAYOUTS.map(({ layout, label }) => (
          <Tappable
            key={layout}
            role="radio"
            aria-label={label}
            aria-checked={layout === chosen}
            hitSlop={{ top: 8, bottom: 8 }}
            onPress={() => setLayout(layout)}
            style={[styles.chip, layout === chosen && styles.chosen]}
          >
            <Text style={[styles.chipLabel, layout === chosen && styles.chosenLabel]}>{label}</Text>
          </Tappable>
        ))}
      </View>
    </View>
  )
}

/**
 * The containers over the map are 'box-none', so touches between their children reach the map.
 * Pills and the gap are 'none' and let touches through altogether. A container without this would
 * block panning under its empty parts.
 */
const STYLES = StyleSheet.create({
  pane: { flex: 1 },
  over: { position: 'absolute', left: 10, right: 10, gap: 8, pointerEvents: 'box-none' },
  bar: { flexDirection: 'row', alignItems: 'center', gap: 6, pointerEvents: 'box-none' },
  gap: { flex: 1, pointerEvents: 'none' },
  shrinks: { flexShrink: 1 },
  pill: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 5,
    minHeight: 34,
    paddingHorizontal: 11,
    borderRadius: 17,
    backgroundColor: palette.surface,
    boxShadow: '0 1px 4px rgba(0, 0, 0, 0.2)',
    pointerEvents: 'none',
  },
  pillText: {
    fontSize: 13.5,
    lineHeight: 19,
    fontWeight: '700',
    fontVariant: ['tabular-nums'],
    color: palette.text,
  },
  more: {
    width: 44,
    height: 44,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: 22,
    backgroundColor: palette.surface,
    boxShadow: '0 1px 4px rgba(0, 0, 0, 0.2)',
  },
  /** Leaves the map's own buttons free. */
  banners: { gap: BANNER_GAP, marginRight: 52, pointerEvents: 'box-none' },
  banner: { pointerEvents: 'box-none' },
  low: { alignItems: 'flex-start' },
  /** As wide as the banners below the figures: with another number of lines it would change places for ever. */
  only: { flex: 1, marginRight: 2, pointerEvents: 'box-none' },
  switchPlace: { position: 'absolute', left: 0, right: 0, bottom: 8, alignItems: 'center', pointerEvents: 'box-none' },
  switch: {
    flexDirection: 'row',
    padding: 3,
    borderRadius: 17,
    backgroundColor: palette.surface,
    boxShadow: '0 1px 4px rgba(0, 0, 0, 0.2)',
  },
  chip: { minHeight: 30, justifyContent: 'center', paddingHorizontal: 12, borderRadius: 15 },
  chosen: { backgroundColor: palette.accent },
  chipLabel: { fontSize: 12.5, lineHeight: 17, fontWeight: '600', color: palette.textSoft },
  chosenLabel: { color: palette.onAccent },
})
