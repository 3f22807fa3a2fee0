import type { ReactElement, ReactNode } from 'react'
import { StyleSheet, Text, View } from 'react-native'
import { Glyph } from '@/ui/Glyph'
import { useCarStyles, useCarTimes } from '@/ui/screen/inCar'
import { palette } from '@/ui/screenKit'
import { Tappable } from '@/ui/Tappable'
import { scopeOf } from '../journey/journeyCounts'
import type { LocalJourney } from '../journey/localJourney'
import type { ServerJourney } from '../trip/serverJourney'
import type { ApproachResult } from '../trip/targets'
import { formatMeters } from '../trip/tripTexts'
import type { LiveRun } from './useLiveTrip'

/** So many times larger on a tablet, where the banners' words are as large as the names in the roadbook. */
const AT_A_GLANCE = 2

export interface Happening {
  live: LiveRun
  notice: string | null
  /** The journey on another phone that keeps the server from beginning this one. */
  openElsewhere: Pick<ServerJourney, 'routeId' | 'routeName'> | null
  /** While a finish can still be taken back, nothing asks for another one. */
  isEnding: boolean
  onFinish: () => void
}

/** What the user has to know now, from top to bottom. */
export function bannersOf({ live, notice, openElsewhere, isEnding, onFinish }: Happening): ReactElement[] {
  const { journey, approach, offRouteM, isInFinishZone } = live
  const banners: ReactElement[] = []
  if (isInFinishZone && !isEnding) banners.push(<ZoneBanner key="zone" live={live} onFinish={onFinish} />)
  else if (approach?.kind === 'near') banners.push(<Near key="near" {...approach} />)
  if (offRouteM !== null) banners.push(<OffRoute key="off" metres={offRouteM} />)
  const refusal = refusalOf(journey, openElsewhere)
  if (refusal !== null) banners.push(<Notice key="refusal" role="status" text={refusal} />)
  if (notice !== null) banners.push(<Notice key={NOTICE} role="alert" text={notice} />)
  return banners
}

/**
 * Why the server doesn't take the journey. In as few words as possible: it may stay all day, where the driver looks for the
 * time and the way.
 */
function refusalOf(journey: LocalJourney, openElsewhere: Happening['openElsewhere']): string | null {
  // Then nobody waits for the server.
  if (scopeOf(journey) === 'none') return null
  if (!openElsewhere) return journey.refusal
  // The name of this very route would be taken for this journey.
  const { routeId, routeName } = openElsewhere
  return `${routeId === journey.routeId ? '另一台手机上的旅程' : `「${routeName}」`}还没结束`
}

const NOTICE = 'notice'
export const BANNER_GAP = 8

/**
 * The banners that have room, at least one. Where there isn't room for all, a notice comes first, since it goes soon.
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
  <View style={[useCarStyles(STYLES, AT_A_GLANCE).banner, style]}>{children}</View>
)

function Near({ point, distanceM }: ApproachResult) {
  const styles = useCarStyles(STYLES, AT_A_GLANCE)
  return (
    <Banner>
      <Text numberOfLines={2} style={styles.text}>
        前方 <Text style={styles.strong}>{point.name}</Text> · 还有 {formatMeters(distanceM)} · {point.radiusM} m
        内可打卡
      </Text>
    </Banner>
  )
}

function OffRoute({ metres }: { metres: number }) {
  const styles = useCarStyles(STYLES, AT_A_GLANCE)
  return (
    <Banner style={styles.off}>
      <Glyph name="navigate-outline" size={17 * useCarTimes(AT_A_GLANCE)} color="#FFFFFF" />
      <Text style={styles.whiteText}>偏离路线 {formatMeters(metres)}</Text>
    </Banner>
  )
}

function ZoneBanner({ live: { forecast }, onFinish }: { live: LiveRun; onFinish: () => void }) {
  const styles = useCarStyles(STYLES, AT_A_GLANCE)
  const { complete, reasons, score, full } = forecast
  return (
    <Banner style={styles.zone}>
      <View style={styles.zoneTexts}>
        <View style={styles.zoneHead}>
          <Glyph name="flag" size={16 * useCarTimes(AT_A_GLANCE)} color="#FFFFFF" />
          <Text style={styles.zoneTitle}>可以结束了</Text>
        </View>
        <Text numberOfLines={3} style={styles.whiteText}>
          {complete ? '算完成 ✓' : reasons[0]} · 得分 {score} / {full}
        </Text>
      </View>
      <Tappable onPress={onFinish} style={styles.finish}>
        <Text style={styles.finishLabel}>结束旅程</Text>
      </Tappable>
    </Banner>
  )
}

function Notice({ role, text }: { role: 'status' | 'alert'; text: string }) {
  const styles = useCarStyles(STYLES, AT_A_GLANCE)
  return (
    <Banner style={styles.notice}>
      <Text role={role} style={styles.noticeText}>
        {text}
      </Text>
    </Banner>
  )
}

/** Being off the route is no warning: it has a blue of its own. */
const OFF_ROUTE = '#1D4ED8'

const STYLES = StyleSheet.create({
  banner: {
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
  // Where the words would fall apart beside the button, the button stands below them.
  zone: { flexWrap: 'wrap', backgroundColor: '#177245' },
  zoneTexts: { flexGrow: 1, flexShrink: 1, flexBasis: 120 },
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
})
