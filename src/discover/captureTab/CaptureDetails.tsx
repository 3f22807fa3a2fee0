/*
 * Shows two folded panels of detail about the current track: how evenly its samples arrive, and
 * where it is uploaded to. Both panels hand their content to Collapsible as a function, and the
 * rows that need live data are components of their own. They therefore subscribe to the ingestion
 * store only while their panel is open, and a closed panel costs no re-render when a new position
 * or payload arrives.
 */
import { type ReactNode, useState } from 'react'
import { Pressable, StyleSheet, Text } from 'react-native'
import { useIngestionStore } from '@/capture/ingestionStore'
import { InfoRow, Panel, palette } from '@/ui/screenKit'
import { useLastPosition, useUploadAddress } from './captureView'

/**
 * Children is called during this component's own render, and only while open. It must not call
 * hooks itself, since their number would change with the toggle; the components it returns may.
 * Closing unmounts them, so any state they held is lost.
 */
function Collapsible(props: { title: string; summary: string; children: () => ReactNode }) {
  const [open, setOpen] = useState(false)
  return (
    <Panel title={props.title}>
      <Pressable accessibilityRole="button" aria-expanded={open} style={styles.toggle} onPress={() => setOpen(!open)}>
        <Text style={styles.summary}>{props.summary}</Text>
        <Text style={styles.action}>{open ? '收起' : '展开'}</Text>
      </Pressable>
      {open ? props.children() : null}
    </Panel>
  )
}

/**
 * Null and 0 both give the dash; 999.6 gives "1000 ms".
 */
const formatInterval = (ms: number | null) => (ms ? `${Math.round(ms)} ms` : '—')

export function TrackQuality() {
  const summary = useIngestionStore((state) => state.intervalSummary)
  const { sampleCount, averageMs, medianMs, maxGapMs } = summary
  return (
    <Collapsible title="轨迹质量" summary={sampleCount > 0 ? `近窗样本 ${sampleCount} 个` : '尚未形成质量样本'}>
      {() => (
        <>
          <InfoRow label="平均间隔" value={formatInterval(averageMs)} />
          <InfoRow label="中位间隔" value={formatInterval(medianMs)} />
          <InfoRow label="最大间隔" value={formatInterval(maxGapMs)} />
          <LastPosition />
        </>
      )}
    </Collapsible>
  )
}

/**
 * Kept apart from TrackQuality so that a new position re-renders this row alone.
 */
const LastPosition = () => <InfoRow label="最近定位" value={useLastPosition() ?? '—'} />

export function TechnicalDetails() {
  return (
    <Collapsible title="技术详情" summary="研发排障信息已下沉到二级面板。">
      {() => <UploadDetails />}
    </Collapsible>
  )
}

function UploadDetails() {
  const imported = useIngestionStore((state) => state.lastImportedTrack)
  const preview = useIngestionStore((state) => state.lastPayloadPreview)
  return (
    <>
      <InfoRow label="上传地址" value={useUploadAddress()} />
      <InfoRow
        label="文件导入"
        value={imported ? `${imported.pointCount} 点 · ${imported.approxHz ?? '—'} Hz` : '尚未导入'}
      />
      <Text style={styles.summary}>最近载荷预览</Text>
      <Text selectable style={styles.payload}>
        {preview ?? '暂无载荷预览'}
      </Text>
    </>
  )
}

const styles = StyleSheet.create({
  toggle: { minHeight: 44, flexDirection: 'row', alignItems: 'center', gap: 12 },
  summary: { flex: 1, color: palette.textMuted, fontSize: 13, lineHeight: 19 },
  action: { color: palette.accentText, fontSize: 13, fontWeight: '700' },
  payload: {
    color: palette.textSoft,
    fontSize: 11,
    lineHeight: 16,
    fontFamily: 'monospace',
  },
})
