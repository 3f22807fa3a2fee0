/*
 * Shows one stage as a card: folded, with the reason, when its day is behind it or it is otherwise
 * set aside, or in full with roadbook, facts, start place, own status and actions. The card
 * remembers just whether it has been unfolded. Task, roadbook, status and time come in as props
 * and are passed on to the parts, along with isBegun, which is worked out once so that they agree.
 */
import { useState } from 'react'
import { StyleSheet, Text, View } from 'react-native'
import { countMissingPictures } from '@/events/roadbook/roadbookPictures'
import { MY_STAGE_STATUS_LABELS, participantStageStatus } from '@/events/statusLabels'
import { CARD, palette, StatusTag } from '@/ui/screenKit'
import { StartLocationRow } from '../startLocation/StartLocationRow'
import { type MyStageStatus, stageFoldReason } from './myStageStatus'
import { FoldedStageCard } from './stageCard/FoldedStageCard'
import { MyStatusBox } from './stageCard/MyStatusBox'
import { RoadbookLine } from './stageCard/RoadbookLine'
import { StageActions } from './stageCard/StageActions'
import { Departure, StageDetails, StartModeLine } from './stageCard/StageFacts'
import type { StageCardProps } from './stageCard/stageCardProps'

/** Everything that a driver has to know of a stage on its day, and the way into it. */
export function StageCard(props: StageCardProps) {
  const { task, roadbook, cached, myStatus } = props
  const { stage } = task
  // Nothing here folds the card again, so it stays open for as long as it is mounted.
  const [isExpanded, setIsExpanded] = useState(false)
  // rerunFrom is weighed as well, since a crew that is given another run needs its finished stage
  // unfolded.
  const foldReason = stageFoldReason(stage.status, myStatus.kind, myStatus.rerunFrom)
  if (foldReason && !isExpanded) {
    return <FoldedStageCard {...props} reason={foldReason} onExpand={() => setIsExpanded(true)} />
  }

  // 'rerun' isn't among these, so a crew with another run gets the card of a stage that is still
  // to be started.
  const isBegun = ['completed', 'pending_upload', 'running'].includes(myStatus.kind)
  // A cached roadbook that lacks 2 pictures is tagged '路书缺图片' rather than downloaded. One that is
  // there but not cached reads '路书有新版', and none at all '待下载路书'.
  const missing = roadbook && countMissingPictures(roadbook)
  // A preview replaces the roadbook's tag, and shows the roadbook line only if the roadbook is
  // cached.
  const isPreview = task.accessMode === 'admin_preview'
  return (
    <View style={styles.card}>
      <View style={styles.edge} />
      <Text numberOfLines={1} role="heading" aria-level={2} style={styles.name}>
        {stage.stageName}
      </Text>
      <View style={styles.tags}>
        <MyStatusTag kind={myStatus.kind} isDemo={task.event.isDemo} />
        <StatusTag {...participantStageStatus(stage.status)} />
        {isPreview ? (
          <StatusTag label="管理员预览" tone="muted" />
        ) : cached && !missing ? (
          <StatusTag label={`路书 V${task.roadbook.versionNo} 已下载`} tone="success" />
        ) : (
          <StatusTag label={cached ? '路书缺图片' : roadbook ? '路书有新版' : '待下载路书'} tone="warning" />
        )}
      </View>
      {cached || (!isBegun && !isPreview) ? <RoadbookLine {...props} /> : null}
      <StartModeLine {...props} isBegun={isBegun} />
      <Departure {...props} isBegun={isBegun} />
      <StageDetails {...props} />
      <StartLocationRow task={task} roadbook={roadbook} />
      {stage.startNotice ? <Text style={styles.startNotice}>{stage.startNotice}</Text> : null}
      <MyStatusBox myStatus={myStatus} isDemo={task.event.isDemo} />
      <StageActions {...props} isBegun={isBegun} />
    </View>
  )
}

function MyStatusTag({ kind, isDemo }: { kind: MyStageStatus['kind']; isDemo: boolean }) {
  if (kind === 'not_started') return null
  // On a demo event 'rerun' gets a label of its own but keeps the accent tone. 'running' and
  // 'pending_upload' end up with the warning tone.
  const label = kind === 'rerun' && isDemo ? '可以再跑' : MY_STAGE_STATUS_LABELS[kind]
  return <StatusTag label={label} tone={kind === 'completed' ? 'success' : kind === 'rerun' ? 'accent' : 'warning'} />
}

/**
 * The coloured edge lies over the card's left side, and overflow 'hidden' clips it to the round
 * corners. Its width of 4 is added to the padding, 16 + 4 = 20, so the content keeps the same
 * distance as on the right. CARD is spread in last and wins over the values before it.
 */
const styles = StyleSheet.create({
  card: { gap: 12, padding: 16, paddingLeft: 20, overflow: 'hidden', borderRadius: 20, ...CARD },
  edge: { position: 'absolute', top: 0, bottom: 0, left: 0, width: 4, backgroundColor: palette.accent },
  name: { fontSize: 19, lineHeight: 26, fontWeight: '800', color: palette.text },
  tags: { flexDirection: 'row', flexWrap: 'wrap', gap: 6, marginTop: -4 },
  startNotice: {
    paddingLeft: 12,
    paddingVertical: 4,
    borderLeftWidth: 3,
    borderLeftColor: palette.warning,
    fontSize: 14,
    lineHeight: 21,
    color: palette.textSoft,
  },
})
