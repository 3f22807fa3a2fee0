import { router } from 'expo-router'
import { StyleSheet, Text, View } from 'react-native'
import { formatCoordinate, formatDistanceMeters } from '@/events/eventFormats'
import type { RoadbookItem } from '@/events/roadbook/roadbookDocument'
import { openTab } from '@/ui/screen/openTab'
import { EmptyState, palette, SecondaryButton, SectionLabel } from '@/ui/screenKit'
import { twoDigits } from '@/ui/texts/localTime'
import type { Journey } from './useJourney'

const PREVIEWED = 6

/** Where the drive is, and the first boxes of its roadbook. */
export function RoadbookPreviewList({ roadbook, currentItem, summary, canEnter }: Journey) {
  if (!roadbook) {
    return (
      <EmptyState
        icon="download-outline"
        title="还没有可执行路书"
        body="先从「行程」进入已加入的活动并下载路书，再开始赛段执行。"
        action={<SecondaryButton label="返回行程" icon="home-outline" onPress={() => openTab('trips')} />}
      />
    )
  }
  return (
    <>
      <View style={styles.live}>
        <SectionLabel>当前位置</SectionLabel>
        <Text style={styles.place}>{summary}</Text>
        <Text style={styles.text}>{currentItem?.instruction || '继续按路书行驶'}</Text>
      </View>
      {roadbook.items.slice(0, PREVIEWED).map((item) => (
        <BoxRow key={String(item.id)} item={item} isActive={item === currentItem} />
      ))}
      {canEnter ? (
        <SecondaryButton label="回到当前位置" icon="locate-outline" onPress={() => router.push('/roadbook-mode')} />
      ) : null}
    </>
  )
}

const BoxRow = ({ item, isActive }: { item: RoadbookItem; isActive: boolean }) => (
  <View style={[styles.box, isActive && styles.active]}>
    <Text style={styles.number}>{twoDigits(item.seqNo)}</Text>
    <View style={styles.texts}>
      <Text style={styles.title}>{item.title ?? `节点 ${item.seqNo}`}</Text>
      {item.instruction ? <Text style={styles.text}>{item.instruction}</Text> : null}
      <Text style={styles.meta}>
        {`${formatDistanceMeters(item.distanceM)} · ${formatCoordinate(item.lat)}, ${formatCoordinate(item.lng)}`}
      </Text>
    </View>
  </View>
)

const styles = StyleSheet.create({
  live: { gap: 4, padding: 14, borderRadius: 16, backgroundColor: palette.surfaceRaised },
  place: { fontSize: 17, lineHeight: 24, fontWeight: '800', color: palette.text },
  text: { fontSize: 13.5, lineHeight: 20, color: palette.textSoft },
  box: {
    flexDirection: 'row',
    gap: 12,
    padding: 12,
    borderRadius: 14,
    borderWidth: 1,
    borderColor: palette.border,
  },
  active: { borderColor: palette.accent, backgroundColor: palette.accentSoft },
  number: {
    width: 34,
    height: 34,
    overflow: 'hidden',
    textAlign: 'center',
    borderRadius: 9,
    backgroundColor: palette.surfaceRaised,
    fontSize: 14,
    lineHeight: 34,
    fontWeight: '800',
    color: palette.text,
  },
  texts: { flex: 1, minWidth: 0, gap: 2 },
  title: { fontSize: 14.5, lineHeight: 20, fontWeight: '700', color: palette.text },
  meta: { fontSize: 12, lineHeight: 17, color: palette.textMuted },
})
