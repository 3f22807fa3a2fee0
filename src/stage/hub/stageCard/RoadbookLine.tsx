/*
 * Shows a line under a stage card when the phone's roadbook is outdated or lacks pictures, and
 * lets the driver fetch the rest. A phone without any roadbook gets no line.
 */
import { useState } from 'react'
import { StyleSheet, Text, View } from 'react-native'
import { countMissingPictures } from '@/events/roadbook/roadbookPictures'
import { palette } from '@/ui/theme'
import type { StageCardProps } from './stageCardProps'
import { Notice } from './stageNotices'

type LineProps = Pick<StageCardProps, 'task' | 'roadbook' | 'cached' | 'downloading' | 'onUpdateRoadbook'>

/** Says what the phone's roadbook lacks, a newer version or pictures, and fetches it when it is pressed. */
export function RoadbookLine({ task, roadbook, cached, downloading, onUpdateRoadbook }: LineProps) {
  const [isBusy, setIsBusy] = useState(false)
  const [failure, setFailure] = useState<string | null>(null)
  const missing = roadbook ? countMissingPictures(roadbook) : 0
  // With an outdated version the line shows even if no picture is missing.
  if (!roadbook || (cached && missing === 0)) return null

  const update = async () => {
    setIsBusy(true)
    setFailure(null)
    // The callback resolves to a failure text, or to null when all went well, which leaves the
    // note empty.
    setFailure(await onUpdateRoadbook())
    setIsBusy(false)
  }
  // `isBusy` covers a press on this line, `downloading` a fetch begun elsewhere. Either one
  // disables the line, so a second fetch can't be started from it.
  const isComing = isBusy || downloading
  const newer = `组织方发布了新版路书 V${task.roadbook.versionNo}（本机是 V${roadbook.currentVersion.versionNo ?? '?'}），点此更新`
  const text = cached ? `还差 ${missing} 张图片，点此补齐` : newer
  const follows = roadbook.isDiskFull
    ? '手机存储空间不足。腾出一些空间，再点一次。'
    : '有网络时会自动补齐，不影响发车。'
  // Missing pictures get a standing hint, which depends on the disk space; only an outdated
  // version shows the failure of the last try.
  const note = cached ? follows : failure
  return (
    <View style={styles.line}>
      <Notice
        tone="warning"
        icon="cloud-download-outline"
        text={isComing ? (cached ? '正在补齐图片…' : '正在更新路书…') : text}
        disabled={isComing}
        onPress={() => void update()}
      />
      {note && !isComing ? <Text style={styles.note}>{note}</Text> : null}
    </View>
  )
}

const styles = StyleSheet.create({
  line: { gap: 4 },
  note: { paddingHorizontal: 12, fontSize: 13, lineHeight: 19, color: palette.textSoft },
})
