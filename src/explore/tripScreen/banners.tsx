import type { ReactElement, ReactNode } from 'react'
import { Pressable, StyleSheet, Text, View } from 'react-native'
import { Glyph } from '@/ui/Glyph'
import { palette } from '@/ui/screenKit'
import { formatMeters } from '../trip/tripTexts'
import type { LiveRun } from './useLiveTrip'

interface Happening {
  live: LiveRun
  notice: string | null
  /** While a finish can still be taken back, nothing asks for another one. */
  isEnding: boolean
  onFinish: () => void
}

/** What the user has to know now, from top to bottom. */
export function bannersOf({ live, notice, isEnding, onFinish }: Happening): ReactElement[] {
  const { journey, approach, offRouteM, isInFinishZone } = live
  const banners: ReactElement[] = []
  if (isInFinishZone && !isEnding) banners.push(<ZoneBanner key="zone" live={live} onFinish={onFinish} />)
  else if (approach?.kind === 'near') {
    banners.push(
      <Banner key="near">
        <Text numberOfLines={2} style={styles.text}>
          前方 <Text style={styles.strong}>{approach.point.name}</Text> · 还有 {formatMeters(approach.distanceM)} ·{' '}
          {approach.point.radiusM} m 内可打卡
        </Text>
      </Banner>,
    )
  }
  if (offRouteM !== null) {
    banners.push(
      <Banner key="off" style={styles.off}>
        <Glyph name="navigate-outline" size={17} color="#FFFFFF" />
        <Text style={styles.whiteText}>偏离路线 {formatMeters(offRouteM)}</Text>
      </Banner>,
    )
  }
  if (journey.refusal !== null) banners.push(<Notice key="refusal" role="status" text={journey.refusal} />)
  if (notice !== null) banners.push(<Notice key={NOTICE} role="alert" text={notice} />)
  return banners
}

const NOTICE = 'notice'
export const BANNER_GAP = 8

/**
 * Those that have room, of which there is always one. Where there isn't any for all, a notice comes first: it goes soon.
 */
export function withRoom<T extends Pick<ReactElement, 'key'>>(
  banners: readonly T[],
  room: number,
  heightOf: (banner: T) => number,
): T[] {
  const shown: T[] = []
  let left = room
  for (const banner of [...banners].sort((a, b) => Number(b.key === NOTICE) - Number(a.key === NOTICE))) {
    left -= heightOf(banner) + BANNER_GAP
    if (left < 0 && shown.length > 0) break
    shown.push(banner)
  }
  return banners.filter((banner) => shown.includes(banner))
}

const Banner = ({ style, children }: { style?: object; children: ReactNode }) => (
  <View style={[styles.banner, style]}>{children}</View>
)

function ZoneBanner({ live: { forecast }, onFinish }: { live: LiveRun; onFinish: () => void }) {
  const { complete, reasons, score, full } = forecast
  return (
    <Banner style={styles.zone}>
      <View style={styles.zoneTexts}>
        <View style={styles.zoneHead}>
          <Glyph name="flag" size={16} color="#FFFFFF" />
          <Text style={styles.zoneTitle}>可以结束了</Text>
        </View>
        <Text numberOfLines={3} style={styles.whiteText}>
          {complete ? '算完成 ✓' : reasons[0]} · 得分 {score} / {full}
        </Text>
      </View>
      <Pressable role="button" onPress={onFinish} style={({ pressed }) => [styles.finish, pressed && styles.pressed]}>
        <Text style={styles.finishLabel}>结束旅程</Text>
      </Pressable>
    </Banner>
  )
}

const Notice = ({ role, text }: { role: 'status' | 'alert'; text: string }) => (
  <Banner style={styles.notice}>
    <Text role={role} style={styles.noticeText}>
      {text}
    </Text>
  </Banner>
)

/** Its own blue, so that it's no warning. */
const OFF_ROUTE = '#1D4ED8'

const styles = StyleSheet.create({
  banner: {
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
  text: { flex: 1, fontSize: 14, lineHeight: 20, color: palette.text },
  strong: { fontWeight: '800' },
  off: { backgroundColor: OFF_ROUTE },
  whiteText: { flexShrink: 1, fontSize: 13.5, lineHeight: 19, fontWeight: '600', color: '#FFFFFF' },
  notice: { backgroundColor: '#FDE7B3' },
  noticeText: { flex: 1, fontSize: 13.5, lineHeight: 19, color: '#5B3A00' },
  zone: { backgroundColor: '#177245' },
  zoneTexts: { flex: 1 },
  zoneHead: { flexDirection: 'row', alignItems: 'center', gap: 5 },
  zoneTitle: { flexShrink: 1, fontSize: 15.5, lineHeight: 22, fontWeight: '800', color: '#FFFFFF' },
  finish: {
    minHeight: 44,
    justifyContent: 'center',
    paddingHorizontal: 14,
    borderRadius: 12,
    backgroundColor: '#FFFFFF',
  },
  finishLabel: { fontSize: 14.5, lineHeight: 20, fontWeight: '800', color: '#177245' },
  pressed: { opacity: 0.75 },
})
