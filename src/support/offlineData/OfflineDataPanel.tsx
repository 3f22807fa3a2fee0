/*
 * Lists the unsent data on this phone, also that of other accounts, and exports it as JSON.
 * useOfflineOwners reads it again when the queues change or the user asks for it; the panel
 * derives its totals and the blocks per owner from that one result. Export reads nothing from the
 * list on screen: it calls exportOfflineData, whose answer becomes the message.
 */
import { useCallback, useEffect, useRef, useState } from 'react'
import { StyleSheet, Text, View } from 'react-native'
import { useIngestionStore } from '@/capture/ingestionStore'
import type { VaultOwner } from '@/capture/vault/offlineVault'
import { useExecutionStore } from '@/execution/executionStore'
import { errorText } from '@/server/apiRequest'
import { Panel, PrimaryButton, palette, SecondaryButton } from '@/ui/screenKit'
import { dayAndClock } from '../dataSync/lastUpload'
import { summarizeBundle } from './exportBundle'
import { deleteOldExports, exportOfflineData, readOfflineData } from './offlineData'

interface Props {
  userId: string
  displayName: string | null
}

export function OfflineDataPanel({ userId, displayName }: Props) {
  const { owners, refresh } = useOfflineOwners(userId)
  const [isExporting, setExporting] = useState(false)
  const [message, setMessage] = useState<string | null>(null)
  // Before the first read the totals are those of an empty list. That makes isEmpty true and keeps
  // the export button disabled until something is known.
  const totals = summarizeBundle({ owners: owners ?? [] })
  const isEmpty = totals.journeys + totals.nodePasses === 0

  // Clearing up runs once when the panel opens. If it fails, the panel works all the same, so the
  // failure isn't shown.
  useEffect(() => {
    deleteOldExports().catch(() => {})
  }, [])

  async function exportAll() {
    if (isExporting) return
    setExporting(true)
    setMessage(null)
    try {
      setMessage(await exportOfflineData({ userId, displayName }))
    } catch (error) {
      // The empty fallback tells a failure with a readable reason from one without, which gets the
      // short message and no dangling colon.
      const reason = errorText(error, '')
      setMessage(reason ? `导出失败：${reason}` : '导出失败')
    } finally {
      setExporting(false)
    }
  }

  return (
    <Panel title="本机未上传数据" icon="archive-outline">
      <Text role="status" style={[styles.verdict, isEmpty ? styles.ok : styles.warn]}>
        {owners === null
          ? '正在读取本机数据…'
          : isEmpty
            ? '没有未上传的数据'
            : `${totals.journeys} 条旅程 · ${totals.points} 个轨迹点 · ${totals.nodePasses} 条过点`}
      </Text>
      <Text style={styles.hint}>
        含这台机器上其他账号留下的数据。导出成 JSON 后，在后台「旅程」页导入即可补进服务器。
      </Text>
      {owners?.map((owner) => (
        <OwnerBlock
          key={owner.userId}
          owner={owner}
          name={owner.userId === userId ? `${displayName ?? '当前账号'}（当前登录）` : shortId(owner.userId)}
        />
      ))}
      {message ? (
        <Text role="alert" style={styles.message}>
          {message}
        </Text>
      ) : null}
      <PrimaryButton
        icon="share-outline"
        label={isExporting ? '导出中…' : '导出 JSON'}
        disabled={isExporting || isEmpty}
        onPress={exportAll}
      />
      <SecondaryButton icon="refresh-outline" label="刷新" onPress={refresh} />
    </Panel>
  )
}

/** Null until the vault was read. Points of a running track come every second, and only their number counts here. */
function useOfflineOwners(userId: string) {
  const [owners, setOwners] = useState<VaultOwner[] | null>(null)
  // The queue's content isn't used here. Subscribing to it makes the effect below run again when
  // the store replaces the queue.
  const nodePassQueue = useExecutionStore((state) => state.nodePassQueue)
  // The vault would otherwise be read for every new point. Rounding up gives 1 for 1 to 100 points
  // and 2 from 101 on, so the first point triggers a read and then only each further hundred; in
  // between the selector's result is unchanged and nothing renders.
  const hundreds = useIngestionStore((state) => Math.ceil((state.pointsQueued + state.pendingJourneyPoints) / 100))
  // Numbers the reads. It is a ref because counting must not cause a render.
  const lastRead = useRef(0)
  // Reads can overlap and finish out of order. If read 1 ends after read 2 has started, its number
  // 1 no longer matches 2 and its result is dropped. A new userId makes a new refresh, which sets
  // off the effect below.
  const refresh = useCallback(async () => {
    lastRead.current += 1
    const own = lastRead.current
    const vault = await readOfflineData(userId)
    if (own === lastRead.current) setOwners(vault.owners)
  }, [userId])
  // biome-ignore lint/correctness/useExhaustiveDependencies: read again whenever the phone holds something else
  useEffect(() => void refresh(), [refresh, nodePassQueue, hundreds])
  return { owners, refresh }
}

/**
 * Up to 14 characters are shown whole. A longer id keeps its last 12 behind an ellipsis, so one of
 * 20 characters loses its first 8.
 */
const shortId = (id: string) => (id.length <= 14 ? id : `…${id.slice(-12)}`)

/**
 * A time of 0 counts as unknown and shows a dash instead of a day in 1970.
 */
const formatMoment = (time: number): string => (time ? dayAndClock(time) : '—')

/**
 * A journey without a title is named by its shortened track id. Groups of passes are keyed by
 * track and roadbook version together, as the track alone needn't be unique among them.
 */
function OwnerBlock({ owner, name }: { owner: VaultOwner; name: string }) {
  return (
    <View style={styles.owner}>
      <View style={styles.head}>
        <Text style={styles.name}>{name}</Text>
        <Text style={styles.hint}>{`封存于 ${formatMoment(owner.archivedAt)}`}</Text>
      </View>
      {owner.journeys.map(({ trackId, title, points, parkedAt, remoteTrackReady, lastError }) => (
        <Leftover
          key={trackId}
          title={title ?? shortId(trackId)}
          note={`${points.length} 个点 · ${formatMoment(parkedAt)}${remoteTrackReady ? '' : ' · 服务器上没有这条轨迹'}`}
          reason={lastError}
        />
      ))}
      {owner.nodePassGroups.map(({ trackId, roadbookVersionId, pending, blockedReason }) => (
        <Leftover
          key={`${trackId} ${roadbookVersionId}`}
          title={`过点 · ${shortId(trackId)}`}
          note={`${pending.length} 条未上传`}
          reason={blockedReason}
        />
      ))}
    </View>
  )
}

/**
 * The reason is left out when it is null or empty, so no blank red line appears.
 */
const Leftover = ({ title, note, reason }: { title: string; note: string; reason: string | null }) => (
  <View>
    <Text style={styles.title}>{title}</Text>
    <Text style={styles.hint}>{note}</Text>
    {reason ? <Text style={styles.reason}>{reason}</Text> : null}
  </View>
)

const styles = StyleSheet.create({
  verdict: { fontSize: 15, lineHeight: 22, fontWeight: '700' },
  ok: { color: palette.successText },
  warn: { color: palette.warningText },
  hint: { fontSize: 12.5, lineHeight: 19, color: palette.textMuted },
  message: { fontSize: 13, lineHeight: 20, color: palette.text },
  owner: { gap: 10, paddingTop: 12, borderTopWidth: StyleSheet.hairlineWidth, borderTopColor: palette.border },
  head: { flexDirection: 'row', flexWrap: 'wrap', justifyContent: 'space-between', columnGap: 12 },
  name: { flexShrink: 1, fontSize: 14, lineHeight: 20, fontWeight: '700', color: palette.text },
  title: { fontSize: 14, lineHeight: 20, color: palette.text },
  reason: { fontSize: 12.5, lineHeight: 18, color: palette.dangerText },
})
