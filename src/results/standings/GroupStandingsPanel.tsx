/*
 * Loads the user's groups for an event, picks one, loads its standings and shows them, with chips
 * to switch when there is more than one group. The two loads form a chain: the second has no key
 * until the first has given a group. The board that results is drawn here and also told to the
 * parent through onMyRow. The chosen group and the gap mode live here, above the board, so they
 * outlast its remounts.
 */
import { useEffect, useEffectEvent, useState } from 'react'
import { ScrollView, StyleSheet, View } from 'react-native'
import { useSignedInUser } from '@/session/signedInUser'
import { Chips } from '@/ui/formKit'
import { NotLoaded } from '@/ui/loading/NotLoaded'
import { useLoaded } from '@/ui/loading/useLoaded'
import { EmptyState } from '@/ui/screenKit'
import type { ResultGroup, StandingRow, Standings } from '../resultRecords'
import { fetchResultGroups, fetchStandings } from '../resultsApi'
import { useRefreshKey } from '../useRefreshKey'
import type { GapMode } from './StandingLine'
import { StandingsBoard } from './StandingsBoard'

interface GroupStandingsPanelProps {
  eventId: string
  /** Null for the boards of the whole event. */
  stageId: string | null
  /** Each change of it loads anew. */
  refreshKey?: number
  /** The user's own line with its board; nulls while there is none. */
  onMyRow?: (row: StandingRow | null, standings: Standings | null) => void
}

const NO_GROUPS: ResultGroup[] = []

/** The boards of the groups that the user is in. */
export function GroupStandingsPanel({ eventId, stageId, refreshKey = 0, onMyRow }: GroupStandingsPanelProps) {
  useRefreshKey(refreshKey)
  const user = useSignedInUser()
  const token = user?.accessToken ?? ''
  const [selectedId, setSelectedId] = useState<string | null>(null)
  const [gapMode, setGapMode] = useState<GapMode>('previous')

  // Signed out, the key is null rather than a text, so no user means no question by name.
  const groups = useLoaded(
    user && `result-groups ${eventId}`,
    () => fetchResultGroups(token, eventId),
    '组别加载失败。',
  )
  const visible = (groups.data ?? NO_GROUPS).filter((group) => stageId === null || group.stageIds.includes(stageId))
  // A selection that isn't among the visible groups, say after stageId has changed, falls back to
  // the first one; current is undefined only when none is visible.
  const current = visible.find((group) => group.groupId === selectedId) ?? visible[0]
  const groupId = current?.groupId ?? null
  const boardKey = user && groupId !== null ? `standings ${eventId} ${stageId} ${groupId}` : null
  const standings = useLoaded(
    boardKey,
    () => fetchStandings(token, { eventId, groupId: groupId ?? '', stageId }),
    '组别成绩加载失败。',
  )
  const board = boardKey === null ? null : standings.data

  // An effect event sees the newest onMyRow without being a dependency, so a parent that passes a
  // new function on each render doesn't set the effect off again.
  const tell = useEffectEvent((now: Standings | null) => onMyRow?.(now?.rows.find((row) => row.isMe) ?? null, now))
  useEffect(() => tell(board), [board])

  // The early returns stand below all hooks, which have to run in the same order on each render.
  if (!groups.data) {
    return <NotLoaded {...groups} title="组别加载失败" waiting="正在加载组别…" />
  }
  if (!current) {
    return stageId === null ? (
      <EmptyState
        icon="people-outline"
        title="你尚未分入组别"
        body="暂无组内排名，个人成绩可以在「个人成绩」里查看。"
      />
    ) : (
      <EmptyState icon="people-outline" title="没有可看的组别榜" body="你所在的组别不参加这个赛段。" />
    )
  }
  // The board's key changes with the group, so a switch mounts a fresh board that starts again
  // with its first lines.
  return (
    <View style={styles.panel}>
      {visible.length > 1 ? (
        <ScrollView horizontal showsHorizontalScrollIndicator={false} keyboardShouldPersistTaps="handled">
          <Chips
            options={visible.map((group) => ({ key: group.groupId, label: group.groupName }))}
            selected={[current.groupId]}
            onToggle={setSelectedId}
          />
        </ScrollView>
      ) : null}
      {board ? (
        <StandingsBoard
          key={boardKey}
          board={board}
          gapMode={gapMode}
          onSwitchGap={() => setGapMode(gapMode === 'previous' ? 'leader' : 'previous')}
        />
      ) : (
        <NotLoaded {...standings} title="组别成绩加载失败" waiting="正在加载组别成绩…" />
      )}
    </View>
  )
}

const styles = StyleSheet.create({
  panel: { gap: 12 },
})
