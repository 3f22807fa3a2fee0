/*
 * Shows the waypoints of the roadbook being driven with their state, and a warning when some were
 * missed. The passes come from two sides: the run in the execution store, or the last one when
 * that is what is shown, and the server's answer for the same track. `buildWaypointRows` merges
 * them, and the title's counts are taken from the finished rows, so that the header and the list
 * agree.
 */
import { useEffect, useMemo, useState } from 'react'
import { FlatList, StyleSheet, Text, View } from 'react-native'
import { useSignedInUser } from '@/session/signedInUser'
import { Glyph } from '@/ui/Glyph'
import { useInsets } from '@/ui/screen/insets'
import { EmptyState } from '@/ui/screenKit'
import { useExecutionStore } from '../executionStore'
import { InstrumentPage } from '../InstrumentPage'
import { INSTRUMENT_PALETTE } from '../instrumentPalette'
import { fetchServerNodePasses } from '../passes/nodePassApi'
import { waypointItemKey } from '../roadbook/waypoints'
import { useDrivenRoadbook } from '../roadbookMode/drivenRoadbook'
import { WaypointRowView } from './WaypointRowView'
import { buildWaypointRows, resolveDisplayedPasses, summarizeWaypoints } from './waypointRows'

/**
 * Shown for a roadbook that is there but yields no rows; the text below is for when there is no
 * roadbook at all.
 */
const NO_WAYPOINTS = '当前路书里没有识别出航点。若路书是在工作台手工绘制的，请确认节点上挂了航点类图标。'
const NO_ROADBOOK = '还没有本地路书，先在活动页下载后再进入执行。'

/** What the server holds of a track; an answer for another one is dropped. */
function useServerPasses(trackId: string | null, roadbookVersionId: string | null): string[] {
  const user = useSignedInUser()
  // The track is kept with the passes, so that an answer can be matched to the track that is shown
  // at the moment.
  const [passes, setPasses] = useState<{ trackId: string; itemIds: string[] } | null>(null)
  useEffect(() => {
    // Without a user, a track and a roadbook version there is nothing to ask for, and the server's
    // part stays out of the rows.
    if (!user || !trackId || !roadbookVersionId) return
    // Belongs to this one run of the effect. The cleanup clears it, so an answer that arrives
    // after a change of user, track or version, or after the screen is gone, is not stored.
    let isWanted = true
    fetchServerNodePasses({ accessToken: user.accessToken, trackId, roadbookVersionId }).then((itemIds) => {
      // An answer without a list leaves the passes known so far in place.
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
  const { bottom } = useInsets()
  const roadbook = useDrivenRoadbook()
  const execution = useExecutionStore((state) => state.execution)
  const roadbookVersionId = roadbook?.currentVersion.id ?? null
  // This decides which run the screen tells of, and the track asked of the server has to follow
  // from it, or the two kinds of passes would belong to different runs.
  const shown = resolveDisplayedPasses({ execution, roadbookVersionId })
  const { passedItemIds, currentIndex } = shown
  // `shown.trackId` is set only for the last run; for the current one the track comes from its
  // context, and is null where there is none.
  const serverPassedItemIds = useServerPasses(shown.trackId ?? execution.context?.trackId ?? null, roadbookVersionId)
  const rows = useMemo(
    () => buildWaypointRows({ items: roadbook?.items ?? [], passedItemIds, serverPassedItemIds, currentIndex }),
    [roadbook, passedItemIds, serverPassedItemIds, currentIndex],
  )
  const { total, validated, missed } = summarizeWaypoints(rows)

  return (
    <InstrumentPage
      title="航点列表"
      subtitle={`已验证 ${validated} / ${total}${missed > 0 ? ` · 已错过 ${missed}` : ''}`}
      back="返回执行页"
    >
      {missed > 0 && (
        <View style={styles.notice}>
          <Glyph name="alert-circle" size={18} color={INSTRUMENT_PALETTE.danger} />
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
    </InstrumentPage>
  )
}

/**
 * In `list`, the screen adds its own `paddingBottom` after this style, which overrides the 10 at
 * the bottom to keep the last row clear of the inset.
 */
const styles = StyleSheet.create({
  notice: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 8,
    paddingHorizontal: 16,
    paddingVertical: 10,
    backgroundColor: INSTRUMENT_PALETTE.dangerGround,
  },
  noticeText: { flex: 1, color: INSTRUMENT_PALETTE.danger, fontSize: 14, lineHeight: 20, fontWeight: '600' },
  list: { width: '100%', maxWidth: 720, alignSelf: 'center', gap: 8, padding: 10 },
})
