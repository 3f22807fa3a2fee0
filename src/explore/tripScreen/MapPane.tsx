import { type ComponentProps, memo, type ReactNode, useCallback, useRef } from 'react'
import { Pressable, StyleSheet, Text, useWindowDimensions, View } from 'react-native'
import { tapFeedback } from '@/ui/cues'
import { Glyph, type GlyphName } from '@/ui/Glyph'
import { palette } from '@/ui/screenKit'
import type { TripLayout } from '../journey/tripsFile'
import { TripMap } from '../map/TripMap'
import { elapsedMs } from '../trip/completion'
import type { Position, TripPoint } from '../trip/exploreTrip'
import { formatClock, formatKm, formatMeters } from '../trip/tripTexts'
import { useExploreTripStore } from '../tripStore'
import type { LiveRun } from './useLiveTrip'

export interface Anchor {
  x: number
  y: number
  width: number
  height: number
}

/**
 * The clock of the screen draws no map anew. The map has a component of its own in here: effect events of one that is
 * itself in `memo` keep what they saw at first.
 */
const SteadyMap = memo((props: ComponentProps<typeof TripMap>) => <TripMap {...props} />)

interface MapPaneProps {
  live: LiveRun
  accessToken: string
  topInset: number
  flyTo: { point: Position; nonce: number } | null
  notice: string | null
  /** While a finish can still be taken back, nothing asks for another one. */
  isEnding: boolean
  onPressPoint: (point: TripPoint) => void
  onMore: (anchor: Anchor) => void
  onFinish: () => void
}

/** The map, with what the user has to know at a glance. */
export function MapPane(props: MapPaneProps) {
  const { live, accessToken, topInset, flyTo, notice, isEnding, onPressPoint, onMore, onFinish } = props
  const { trip, journey, checked, approach, offRouteM, isInFinishZone, now } = live
  const isPaused = journey.status === 'paused'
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
        style={styles.map}
      />
      <View style={[styles.over, { top: topInset + 8 }]}>
        <View style={styles.bar}>
          <Pill
            icon={isPaused ? 'pause' : 'time-outline'}
            text={isPaused ? '已暂停' : formatClock(elapsedMs({ ...journey, now }))}
          />
          <Pill text={`已走 ${formatKm(journey.walkedM)} / ${formatKm(trip.distanceM)} km`} />
          <View style={styles.gap} />
          <MoreButton topInset={topInset} onOpen={onMore} />
        </View>
        {isInFinishZone && !isEnding ? (
          <ZoneBanner live={live} onFinish={onFinish} />
        ) : approach?.kind === 'near' ? (
          <Banner>
            <Text numberOfLines={2} style={styles.bannerText}>
              前方 <Text style={styles.strong}>{approach.point.name}</Text> · 还有 {formatMeters(approach.distanceM)} ·{' '}
              {approach.point.radiusM} m 内可打卡
            </Text>
          </Banner>
        ) : null}
        {offRouteM === null ? null : (
          <Banner style={styles.off}>
            <Glyph name="navigate-outline" size={17} color="#FFFFFF" />
            <Text style={styles.whiteText}>偏离路线 {formatMeters(offRouteM)}</Text>
          </Banner>
        )}
        {journey.refusal === null ? null : (
          <Banner style={styles.notice}>
            <Text role="status" style={styles.noticeText}>
              {journey.refusal}
            </Text>
          </Banner>
        )}
        {notice === null ? null : (
          <Banner style={styles.notice}>
            <Text role="alert" style={styles.noticeText}>
              {notice}
            </Text>
          </Banner>
        )}
      </View>
      <LayoutSwitch />
    </View>
  )
}

const Pill = ({ icon, text }: { icon?: GlyphName; text: string }) => (
  <View style={styles.pill}>
    {icon ? <Glyph name={icon} size={15} color={palette.textSoft} /> : null}
    <Text numberOfLines={1} style={styles.pillText}>
      {text}
    </Text>
  </View>
)

const Banner = ({ style, children }: { style?: object; children: ReactNode }) => (
  <View style={[styles.banner, style]}>{children}</View>
)

function ZoneBanner({ live: { forecast }, onFinish }: { live: LiveRun; onFinish: () => void }) {
  const { complete, reasons, score, full } = forecast
  return (
    <Banner style={styles.zone}>
      <Glyph name="flag" size={20} color="#FFFFFF" />
      <View style={styles.zoneTexts}>
        <Text style={styles.zoneTitle}>可以结束了</Text>
        <Text numberOfLines={2} style={styles.whiteText}>
          {complete ? '算完成 ✓' : reasons[0]} · 得分 {score} / {full}
        </Text>
      </View>
      <Pressable role="button" onPress={onFinish} style={({ pressed }) => [styles.finish, pressed && styles.pressed]}>
        <Text style={styles.finishLabel}>结束旅程</Text>
      </Pressable>
    </Banner>
  )
}

function MoreButton({ topInset, onOpen }: { topInset: number; onOpen: (anchor: Anchor) => void }) {
  const { width: windowWidth } = useWindowDimensions()
  const button = useRef<View>(null)
  const open = useCallback(() => {
    tapFeedback()
    const fallback = { x: windowWidth - 50, y: topInset + 6, width: 40, height: 36 }
    if (!button.current) return onOpen(fallback)
    button.current.measureInWindow((x, y, width, height) => onOpen(width ? { x, y, width, height } : fallback))
  }, [onOpen, topInset, windowWidth])
  return (
    <Pressable
      ref={button}
      role="button"
      aria-label="更多：全部站点、暂停、结束"
      onPress={open}
      style={({ pressed }) => [styles.more, pressed && styles.pressed]}
    >
      <Glyph name="ellipsis-horizontal" size={20} color={palette.text} />
    </Pressable>
  )
}

const LAYOUTS: { layout: TripLayout; label: string }[] = [
  { layout: 'map', label: '地图大' },
  { layout: 'half', label: '各半' },
  { layout: 'book', label: '路书大' },
]

function LayoutSwitch() {
  const chosen = useExploreTripStore((state) => state.layout)
  const { setLayout } = useExploreTripStore.getState()
  return (
    <View style={styles.switchPlace}>
      <View role="radiogroup" style={styles.switch}>
        {LAYOUTS.map(({ layout, label }) => (
          <Pressable
            key={layout}
            role="radio"
            aria-label={label}
            aria-checked={layout === chosen}
            hitSlop={{ top: 8, bottom: 8 }}
            onPress={() => setLayout(layout)}
            style={[styles.chip, layout === chosen && styles.chosen]}
          >
            <Text style={[styles.chipLabel, layout === chosen && styles.chosenLabel]}>{label}</Text>
          </Pressable>
        ))}
      </View>
    </View>
  )
}

/** Its own blue, so that it's no warning. */
const OFF_ROUTE = '#1D4ED8'

const styles = StyleSheet.create({
  pane: { flex: 1 },
  map: { flex: 1 },
  over: { position: 'absolute', left: 10, right: 10, gap: 8, pointerEvents: 'box-none' },
  bar: { flexDirection: 'row', alignItems: 'center', gap: 6, pointerEvents: 'box-none' },
  gap: { flex: 1, pointerEvents: 'none' },
  pill: {
    flexShrink: 1,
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
    flexShrink: 1,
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
  pressed: { opacity: 0.75 },
  banner: {
    // The map's own buttons stay free.
    marginRight: 52,
    maxWidth: 520,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 10,
    paddingVertical: 9,
    paddingHorizontal: 13,
    borderRadius: 14,
    backgroundColor: palette.surface,
    boxShadow: '0 2px 8px rgba(0, 0, 0, 0.2)',
  },
  bannerText: { flex: 1, fontSize: 14, lineHeight: 20, color: palette.text },
  strong: { fontWeight: '800' },
  off: { backgroundColor: OFF_ROUTE },
  whiteText: { flexShrink: 1, fontSize: 13.5, lineHeight: 19, fontWeight: '600', color: '#FFFFFF' },
  notice: { backgroundColor: '#FDE7B3' },
  noticeText: { flex: 1, fontSize: 13.5, lineHeight: 19, color: '#5B3A00' },
  zone: { backgroundColor: '#177245' },
  zoneTexts: { flex: 1 },
  zoneTitle: { fontSize: 15.5, lineHeight: 22, fontWeight: '800', color: '#FFFFFF' },
  finish: {
    minHeight: 44,
    justifyContent: 'center',
    paddingHorizontal: 14,
    borderRadius: 12,
    backgroundColor: '#FFFFFF',
  },
  finishLabel: { fontSize: 14.5, lineHeight: 20, fontWeight: '800', color: '#177245' },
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
