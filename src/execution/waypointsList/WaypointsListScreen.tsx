import { useEffect, useMemo, useState } from 'react'
import { FlatList, Pressable, StyleSheet, Text, View } from 'react-native'
import { useSignedInUser } from '@/session/signedInUser'
import { Glyph } from '@/ui/Glyph'
import { useGoBack } from '@/ui/screen/goBack'
import { useInsets } from '@/ui/screen/insets'
import { AppScreen, EmptyState } from '@/ui/screenKit'
import { useExecutionStore } from '../executionStore'
import { fetchServerNodePasses } from '../passes/nodePassApi'
import { waypointItemKey } from '../roadbook/waypoints'
import { useDrivenRoadbook } from '../roadbookMode/drivenRoadbook'
import { WaypointRowView } from './WaypointRowView'
import { WAYPOINT_COLOURS as COLOURS } from './waypointColours'
import { buildWaypointRows, resolveDisplayedPasses, summarizeWaypoints } from './waypointRows'

const NO_WAYPOINTS = '当前路书里没有识别出航点。若路书是在工作台手工绘制的，请确认节点上挂了航点类图标。'
const NO_ROADBOOK = '还没有本地路书，先在活动页下载后再进入执行。'

/** What the server holds of a track; an answer for another one is dropped. */
function useServerPasses(trackId: string | null, roadbookVersionId: string | null): string[] {
  const user = useSignedInUser()
  const [passes, setPasses] = useState<{ trackId: string; itemIds: string[] } | null>(null)
  useEffect(() => {
    if (!user || !trackId || !roadbookVersionId) return
    let isWanted = true
    fetchServerNodePasses({ accessToken: user.accessToken, trackId, roadbookVersionId }).then((itemIds) => {
      if (isWanted && itemIds) setPasses({ trackId, itemIds })
    })
    return () => {
      isWanted = false
    }
  }, [user, trackId, roadbookVersionId])
  // Another track's passes would show waypoints as done that nobody has passed.
  return passes?.trackId === trackId ? (passes?.itemIds ?? []) : []
}

/** Which waypoints are done, which were missed, and how many are left. */
export function WaypointsListScreen() {
  const goBack = useGoBack('trips')
  const { bottom } = useInsets()
  const roadbook = useDrivenRoadbook()
  const execution = useExecutionStore((state) => state.execution)
  const roadbookVersionId = roadbook?.currentVersion.id ?? null
  const shown = resolveDisplayedPasses({ execution, roadbookVersionId })
  const { passedItemIds, currentIndex } = shown
  const serverPassedItemIds = useServerPasses(shown.trackId ?? execution.context?.trackId ?? null, roadbookVersionId)
  const rows = useMemo(
    () => buildWaypointRows({ items: roadbook?.items ?? [], passedItemIds, serverPassedItemIds, currentIndex }),
    [roadbook, passedItemIds, serverPassedItemIds, currentIndex],
  )
  const { total, validated, missed } = summarizeWaypoints(rows)

  return (
    <AppScreen fullBleed hideAuthButton scroll={false} surfaceColor="#E7EBEF">
      <View style={styles.header}>
        <Pressable
          role="button"
          accessibilityLabel="返回执行页"
          style={({ pressed }) => [styles.back, pressed && styles.pressed]}
          onPress={goBack}
        >
          <Glyph name="arrow-back" size={24} color={COLOURS.text} />
        </Pressable>
        <View style={styles.titles}>
          <Text role="heading" style={styles.title}>
            航点列表
          </Text>
          <Text style={styles.subtitle}>
            {`已验证 ${validated} / ${total}${missed > 0 ? ` · 已错过 ${missed}` : ''}`}
          </Text>
        </View>
      </View>
      {missed > 0 && (
        <View style={styles.notice}>
          <Glyph name="alert-circle" size={18} color={COLOURS.missed} />
          <Text style={styles.noticeText}>{`有 ${missed} 个航点在车辆驶过时没有验证成功，无法补记。`}</Text>
        </View>
      )}
      <FlatList
        data={rows}
        keyExtractor={({ item }) => waypointItemKey(item)}
        renderItem={({ item }) => <WaypointRowView row={item} />}
        contentContainerStyle={[styles.list, { paddingBottom: bottom + 16 }]}
        ListEmptyComponent={
          <EmptyState icon="flag-outline" title="没有可显示的航点" body={roadbook ? NO_WAYPOINTS : NO_ROADBOOK} />
        }
      />
    </AppScreen>
  )
}

const styles = StyleSheet.create({
  header: { flexDirection: 'row', alignItems: 'center', gap: 10, padding: 8, backgroundColor: '#FFFFFF' },
  back: {
    width: 56,
    height: 56,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: 16,
    backgroundColor: COLOURS.quiet,
  },
  pressed: { opacity: 0.7 },
  titles: { flex: 1 },
  title: { color: COLOURS.text, fontSize: 20, lineHeight: 27, fontWeight: '800' },
  subtitle: { color: COLOURS.muted, fontSize: 14, lineHeight: 20, fontVariant: ['tabular-nums'] },
  notice: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 8,
    paddingHorizontal: 16,
    paddingVertical: 10,
    backgroundColor: COLOURS.missedGround,
  },
  noticeText: { flex: 1, color: COLOURS.missed, fontSize: 14, lineHeight: 20, fontWeight: '600' },
  list: { width: '100%', maxWidth: 720, alignSelf: 'center', gap: 8, padding: 10 },
})
