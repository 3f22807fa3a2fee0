/*
 * Holds the tabs of the hub that inform: introduction, own results, group ranking and penalty
 * rules. The first two load their data by event id. The ranking keeps nothing itself: the chosen
 * stage and the driver's own row belong to the parent, which hears of changes through callbacks.
 * The rules are listed from the tasks alone, and a press leads on to the penalties of that stage.
 */
import { router } from 'expo-router'
import { ScrollView, StyleSheet, Text, View } from 'react-native'
import { publicEventOf } from '@/events/publicEvents'
import type { StageTask } from '@/events/stageTasks'
import { EventPersonalPanel } from '@/results/event/EventPersonalPanel'
import { useMyEventResults } from '@/results/event/useMyEventResults'
import type { StandingRow } from '@/results/resultRecords'
import { MutedLine } from '@/results/resultsKit'
import { GroupStandingsPanel } from '@/results/standings/GroupStandingsPanel'
import { OwnStandingSpace } from '@/results/standings/OwnStanding'
import { useSignedInUser } from '@/session/signedInUser'
import { Chips } from '@/ui/formKit'
import { Glyph } from '@/ui/Glyph'
import { NotLoaded } from '@/ui/loading/NotLoaded'
import { useQuestion } from '@/ui/loading/useLoaded'
import { CardRow, palette } from '@/ui/screenKit'
import { RaceIntro } from '../introduction/RaceIntro'
import { openPenalties } from './useStageFlows'

/** The event as the public catalogue shows it. Nothing is loaded without an event. @public */
export function useRaceIntro(eventId: string | null) {
  const user = useSignedInUser()
  return useQuestion(eventId === null ? null : publicEventOf(eventId, user), '请稍后重试。')
}

export function IntroTab({ eventId }: { eventId: string }) {
  const intro = useRaceIntro(eventId)
  // Data is looked at first, so an introduction that is there is shown whatever else the question
  // reports. NotLoaded gets the whole result and covers both waiting and failure.
  if (intro.data) {
    return (
      <View>
        <RaceIntro event={intro.data} />
      </View>
    )
  }
  return <NotLoaded {...intro} title="介绍加载失败，下拉重试。" waiting="正在加载介绍…" />
}

export function ResultsTab({ eventId }: { eventId: string }) {
  const loaded = useMyEventResults(eventId)
  return (
    <>
      <EventPersonalPanel
        {...loaded}
        onOpenStage={(stageId) => router.push({ pathname: '/result-stage', params: { eventId, stageId } })}
      />
      <MutedLine text="成绩怎么来：跑完 → 系统计算（初步，可能变）→ 组织方核对后公布（正式）。对罚时有疑问，在成绩详情里联系负责人。" />
    </>
  )
}

interface RankingTabProps {
  eventId: string
  tasks: readonly StageTask[]
  /** Null for the whole event. */
  stageId: string | null
  /**
   * Gets null when the total is chosen, never the chip's own key.
   */
  onStage: (stageId: string | null) => void
  /**
   * Comes back from GroupStandingsPanel by way of onOwnRow. While it is set, the tab ends with
   * OwnStandingSpace.
   */
  ownRow: StandingRow | null
  onOwnRow: (row: StandingRow | null) => void
}

/**
 * Chips work with string keys, while the parent knows the whole event as null. This key stands for
 * it among the chips and is translated on the way in and on the way out.
 */
const TOTAL = ''

export function RankingTab({ eventId, tasks, stageId, onStage, ownRow, onOwnRow }: RankingTabProps) {
  // A stage without a code goes by its name on the chip.
  const stages = tasks.map(({ stage }) => ({ key: stage.id, label: stage.stageCode || stage.stageName }))
  return (
    <>
      <ScrollView horizontal showsHorizontalScrollIndicator={false} style={styles.chips}>
        <Chips
          options={[{ key: TOTAL, label: '总成绩' }, ...stages]}
          selected={[stageId ?? TOTAL]}
          onToggle={(key) => onStage(key || null)}
        />
      </ScrollView>
      <MutedLine text="只显示你所在组别的排名；其他组别以组织方发布的成绩公告为准。" />
      <GroupStandingsPanel eventId={eventId} stageId={stageId} onMyRow={onOwnRow} />
      {ownRow ? <OwnStandingSpace /> : null}
    </>
  )
}

export function RulesTab({ tasks }: { tasks: readonly StageTask[] }) {
  // Without this line an event that has no tasks yet would leave the tab blank.
  if (tasks.length === 0) return <MutedLine text="赛段公布后，各赛段的罚规在这里查看。" />
  return tasks.map((task) => (
    <CardRow key={task.stage.id} onPress={() => openPenalties(task)}>
      <Text style={styles.code}>{task.stage.stageCode || '赛段'}</Text>
      <View style={styles.texts}>
        <Text numberOfLines={1} style={styles.name}>
          {task.stage.stageName}
        </Text>
        <Text style={styles.line}>罚规 · 按时间开关开放</Text>
      </View>
      <Glyph name="chevron-forward" size={18} color={palette.textMuted} />
    </CardRow>
  ))
}

/**
 * A ScrollView grows by default, so flexGrow 0 keeps the row of chips from taking height away from
 * the standings. In a row of the rules, minWidth 0 lets a long stage name shrink and be cut off
 * instead of pushing the arrow out.
 */
const styles = StyleSheet.create({
  chips: { flexGrow: 0 },
  code: { minWidth: 40, fontSize: 15, fontWeight: '800', color: palette.accentText },
  texts: { flex: 1, minWidth: 0 },
  line: { fontSize: 13, lineHeight: 19, color: palette.textMuted },
  name: { fontSize: 16, lineHeight: 22, fontWeight: '700', color: palette.text },
})
