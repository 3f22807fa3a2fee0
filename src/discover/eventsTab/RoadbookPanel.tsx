/*
 * Shows the selected event's roadbook with its version, the place of the drive and warnings, or
 * offers the download when there is none. Everything but the access token comes from the workbench
 * and execution stores. A press starts the store's download, and its progress, error and result
 * come back as store state that redraws the panel. The place is worked out separately, because the
 * drive may be counting boxes in a different roadbook from the one displayed.
 */
import { StyleSheet, Text, View } from 'react-native'
import type { RoadbookDocument } from '@/events/roadbook/roadbookDocument'
import { countMissingPictures } from '@/events/roadbook/roadbookPictures'
import { useWorkbenchStore } from '@/events/workbenchStore'
import { useExecutionStore } from '@/execution/executionStore'
import { describeProgress } from '@/execution/roadbook/box/boxTexts'
import { describeStandstill } from '@/execution/roadbook/boxAtDistance'
import { ErrorText } from '@/ui/ErrorText'
import { EmptyState, Panel, PrimaryButton, palette, SecondaryButton, StatTile } from '@/ui/screenKit'
import { CurrentPlace } from './Box'

/** The selected event's roadbook: the offer to download it, or what is on the phone. Its boxes follow below. */
export function RoadbookPanel({ token }: { token: string }) {
  const { events, selectedEventId, roadbookCache, roadbookStatus, roadbookError, downloadingEventId } =
    useWorkbenchStore()
  const downloadRoadbook = useWorkbenchStore((state) => state.downloadRoadbook)
  // The event and its roadbook are looked up independently. With an empty list but a stored
  // roadbook, the panel shows both the request to choose an event and the roadbook.
  const selected = events.find(({ eventId }) => eventId === selectedEventId)
  // A stored roadbook can be read before the list of events has arrived.
  const roadbook = selectedEventId === null ? undefined : roadbookCache[selectedEventId]
  // Only a download of the selected event makes the button busy; one running for another event
  // leaves it enabled.
  const busy = roadbookStatus === 'downloading' && downloadingEventId === selectedEventId
  // Without a roadbook both values are neutral, so neither warning appears.
  const missingPictures = roadbook ? countMissingPictures(roadbook) : 0
  const standstill = roadbook ? describeStandstill(roadbook.items) : null
  // The promise is not awaited, since the outcome is read from the store. The same function serves
  // the first download and the repeated one.
  const download = () => {
    if (selectedEventId !== null) void downloadRoadbook(token, selectedEventId)
  }

  return (
    <Panel title="当前路书" icon="map-outline" subtitle="这里优先展示用户真正需要执行的节点，而不是原始技术信息。">
      <ErrorText text={roadbookError} />
      {selected && !roadbook ? (
        <EmptyState
          icon="download-outline"
          title="这场赛事还没有下载路书"
          body="先把当前版本下载到本地，采集页才能结合节点和区段给出更准确的执行反馈。"
          action={
            <PrimaryButton
              label={busy ? '下载中…' : '下载当前路书'}
              icon="cloud-download-outline"
              disabled={busy}
              onPress={download}
            />
          }
        />
      ) : null}
      {selected ? null : (
        <EmptyState
          icon="compass-outline"
          title="先选择一场赛事"
          body="底部导航已经把 App 拆成赛事、采集、我的三部分。这里负责让用户先明确当前执行的是哪一场。"
        />
      )}
      {roadbook ? (
        <>
          <View style={styles.header}>
            <View style={styles.texts}>
              <Text role="heading" aria-level={3} style={styles.title}>
                {roadbook.event.name}
              </Text>
              <Text style={styles.version}>
                {`V${roadbook.currentVersion.versionNo} · ${roadbook.currentVersion.itemCount} 个节点`}
              </Text>
            </View>
            <SecondaryButton
              size="compact"
              label={busy ? '同步中…' : '重新下载'}
              icon="refresh-outline"
              disabled={busy}
              onPress={download}
            />
          </View>
          <Place roadbook={roadbook} />
          {standstill ? <Text style={styles.warning}>{`${standstill.label}：${standstill.hint}`}</Text> : null}
          {missingPictures > 0 ? (
            <Text style={styles.warning}>{`有 ${missingPictures} 张图片还不在手机上，出发前请联网重新下载。`}</Text>
          ) : null}
        </>
      ) : null}
    </Panel>
  )
}

/** A drive of this event goes by its stage's roadbook, whose boxes have other places; without one it all lies ahead. */
function useDrivenBoxes({ event, items, currentVersion }: RoadbookDocument) {
  // The position is a bare index, which means something only in the roadbook it was counted in;
  // boxes and index must therefore be returned as a pair.
  const { context, progress } = useExecutionStore((state) => state.execution)
  const ofStage = useWorkbenchStore((state) => state.stageRoadbookCache[context?.stageId ?? ''])
  // The event's own roadbook is tried first, then the stage's, and the one whose version id equals
  // that of the drive is taken. The stage's may not be stored, hence the check for undefined.
  const driven = [{ items, currentVersion }, ofStage].find(
    (roadbook) => roadbook !== undefined && roadbook.currentVersion.id === context?.roadbookVersionId,
  )
  // With the drive at index 4 of this event's stage roadbook, the result is the stage's boxes and
  // 4, so the fifth box is shown. A drive of another event, or one whose version matches neither
  // roadbook, gives the event's own boxes from index 0.
  return context?.eventId === event.eventId && driven
    ? { items: driven.items, currentIndex: progress.currentIndex }
    : { items, currentIndex: 0 }
}

/**
 * The number of boxes is that of the event's roadbook, even while the place is counted in the
 * stage's. An empty roadbook has no item at index 0, which CurrentPlace accepts.
 */
function Place({ roadbook }: { roadbook: RoadbookDocument }) {
  const { items, currentIndex } = useDrivenBoxes(roadbook)
  const place = describeProgress({ items, progress: { currentIndex } })
  return (
    <>
      <View style={styles.tiles}>
        <StatTile label="节点数" value={roadbook.currentVersion.itemCount} tone="accent" />
        <StatTile label="当前位置" value={place} />
      </View>
      <CurrentPlace label="当前匹配" place={place} item={items[currentIndex]} />
    </>
  )
}

const styles = StyleSheet.create({
  warning: { fontSize: 13, lineHeight: 19, color: palette.warning },
  header: { flexDirection: 'row', alignItems: 'center', gap: 10 },
  texts: { flex: 1, gap: 2 },
  tiles: { flexDirection: 'row', flexWrap: 'wrap', gap: 10 },
  title: { fontSize: 17, lineHeight: 24, fontWeight: '700', color: palette.text },
  version: { fontSize: 13, lineHeight: 18, color: palette.textMuted },
})
