/*
 * Looks back at what was recorded: the last point, its source and the number of quality samples,
 * with technical details folded away below. Everything is read from the ingestion store or the
 * capture tab's hooks, so the panel takes no props and shows the phone's current state, not a
 * journey picked from a list. `SyncDetails` lives in the panel's body and exists only while that
 * is open.
 */
import { useState } from 'react'
import { Pressable, StyleSheet, Text, View } from 'react-native'
import { useIngestionStore } from '@/capture/ingestionStore'
import { Glyph } from '@/ui/Glyph'
import { palette } from '@/ui/theme'
import { formatProvider, formatTime } from '../captureTab/captureLabels'
import { useLastPosition, useUploadAddress } from '../captureTab/captureView'
import { ExpandableJourneyPanel } from './JourneyPanel'

export function ReviewPanel() {
  // Decides the summary by itself: without a point it says that there is nothing to look back at,
  // whatever the source is.
  const point = useIngestionStore((state) => state.lastPoint)
  // The label is made inside the selector, so the store compares the finished result, and changes
  // of `sourceStatus` that leave it the same cause no render.
  const provider = useIngestionStore((state) => formatProvider(state.sourceStatus.providerHint))
  const samples = useIngestionStore((state) => state.intervalSummary.sampleCount)
  // May be missing, and then the text falls back to "尚未记录". It is asked for separately from
  // `point`, so the two need their own fallbacks.
  const place = useLastPosition()
  return (
    <ExpandableJourneyPanel
      title="旅程回顾"
      icon="time-outline"
      subtitle="结束后，你可以回看这段路的轨迹、时间和关键节点。"
      summary={point ? `${formatTime(point.device_time)} · ${provider}` : '还没有旅程回顾数据'}
    >
      {() => (
        <>
          <View style={styles.card}>
            <Text style={styles.title}>这不是一条轨迹，这是你完成的一段旅程。</Text>
            <Text style={styles.text}>{`最近定位：${place ?? '尚未记录'}`}</Text>
            <Text style={styles.text}>{`定位来源：${provider}`}</Text>
            <Text style={styles.text}>{`质量样本：${samples} 个`}</Text>
          </View>
          <SyncDetails />
        </>
      )}
    </ExpandableJourneyPanel>
  )
}

/**
 * Separate from `ReviewPanel` so that its fold and its wide subscription begin with the opened
 * panel. Folding the outer panel unmounts it, and the details are closed again next time.
 */
function SyncDetails() {
  const [isOpen, setOpen] = useState(false)
  // Called without a selector, this follows the whole store and renders on each of its changes,
  // incoming points included.
  const { trackId, currentTrackTitle, lastImportedTrack, lastPayloadPreview } = useIngestionStore()
  // Pairs of label and value; the labels double as React keys and must stay distinct. The array is
  // built at each render, even while folded, because `useUploadAddress` is a hook and mustn't move
  // into the open branch. An import of 120 points from `a.nmea` reads "a.nmea · 120 点".
  const rows = [
    ['Track ID', trackId],
    ['旅程名称', currentTrackTitle ?? '未命名旅程'],
    ['上传地址', useUploadAddress()],
    ['导入文件', lastImportedTrack ? `${lastImportedTrack.fileName} · ${lastImportedTrack.pointCount} 点` : '尚未导入'],
  ]
  // The values and the payload are selectable, so that they can be copied out of the app.
  return (
    <>
      <Pressable role="button" aria-expanded={isOpen} onPress={() => setOpen(!isOpen)} style={styles.toggle}>
        <Text style={styles.toggleLabel}>{isOpen ? '收起同步详情' : '查看同步详情'}</Text>
        <Glyph name={isOpen ? 'chevron-up' : 'chevron-down'} size={16} color={palette.accentText} />
      </Pressable>
      {isOpen ? (
        <>
          {rows.map(([label, value]) => (
            <View key={label}>
              <Text style={styles.label}>{label}</Text>
              <Text selectable style={styles.value}>
                {value}
              </Text>
            </View>
          ))}
          <Text selectable style={styles.payload}>
            {lastPayloadPreview ?? '暂无载荷预览'}
          </Text>
        </>
      ) : null}
    </>
  )
}

const styles = StyleSheet.create({
  card: { gap: 6, padding: 14, borderRadius: 16, backgroundColor: palette.surfaceRaised },
  title: { fontSize: 15, lineHeight: 22, fontWeight: '800', color: palette.text },
  text: { fontSize: 13, lineHeight: 19, color: palette.textSoft },
  toggle: { minHeight: 44, flexDirection: 'row', alignItems: 'center', gap: 6 },
  toggleLabel: { fontSize: 13.5, fontWeight: '700', color: palette.accentText },
  label: { fontSize: 12, lineHeight: 17, color: palette.textMuted },
  value: { fontSize: 13.5, lineHeight: 20, color: palette.text },
  payload: { fontFamily: 'monospace', fontSize: 11, lineHeight: 16, color: palette.textSoft },
})
