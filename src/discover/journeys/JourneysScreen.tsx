/*
 * Builds the journeys page and decides where a departure leads. A signed-in user gets `Workbench`,
 * a guest gets an invitation to log in, and until either is settled a notice of restoring is
 * shown. `Workbench` calls `useJourney` once and hands the same result to the panels and the
 * departure dialog, so they agree on stage, checks and recording. It also owns the flags that open
 * the checks, the stage picker and the dialog, because these lead to one another.
 */
import { router } from 'expo-router'
import { useState } from 'react'
import { StyleSheet, Text, View } from 'react-native'
import type { SignedInUser } from '@/session/authSession'
import { useSignedInUser } from '@/session/signedInUser'
import { Glyph } from '@/ui/Glyph'
import { PageTopBar } from '@/ui/screen/PageTopBar'
import { useIsGuest } from '@/ui/screen/useIsGuest'
import { AppScreen, HeroCard, LoginRequiredNotice, Panel, palette } from '@/ui/screenKit'
import { Tappable } from '@/ui/Tappable'
import { RouteHero } from '../landing/RouteHero'
import { DepartureDialog } from './DepartureDialog'
import { CheckRow, ExpandableJourneyPanel, PanelAction } from './JourneyPanel'
import { countChecks, type JourneyCheck } from './journeyChecks'
import { RecordingPanel } from './RecordingPanel'
import { ReviewPanel } from './ReviewPanel'
import { RoadbookPreviewList } from './RoadbookPreviewList'
import { StagePicker } from './StagePicker'
import { useJourney } from './useJourney'

/**
 * Fixed rows for guests, since `useJourney` is called only in `Workbench`, which needs a user. The
 * labels serve as React keys and must differ.
 */
const UNTIL_SIGNED_IN: JourneyCheck[] = [
  { label: '账号', value: '等待登录', status: 'warn' },
  { label: '路书', value: '登录后可下载', status: 'warn' },
  { label: '轨迹', value: '登录后可保存', status: 'warn' },
]

/** The page of a journey, from the choice of its stage to the look back at it. */
export function JourneysScreen() {
  const isGuest = useIsGuest()
  // The user is looked at before `isGuest`. If there is no user and `isGuest` is false too, the
  // session is still open, and the login notice would be premature.
  const user = useSignedInUser()
  return (
    <AppScreen compactTop hideAuthButton>
      <PageTopBar title="旅程" home="trips" />
      {user ? (
        <Workbench key={user.userId} user={user} />
      ) : isGuest ? (
        <>
          <HeroCard
            eyebrow="旅程工作台"
            title="登录后，开始一段可记录、可同步、可回看的旅程"
            body="Ranvik会保存路线、定位和路书执行状态，让每一次出发都有完整记录。"
          />
          <Panel title="出发前准备" icon="shield-checkmark-outline" subtitle="账号用于同步活动、路书和旅程记录。">
            {UNTIL_SIGNED_IN.map((check) => (
              <CheckRow key={check.label} {...check} />
            ))}
          </Panel>
          <LoginRequiredNotice showAction body="登录后可以加入活动、下载路书，并开始记录你的探索。" />
        </>
      ) : (
        <HeroCard eyebrow="旅程" title="正在恢复当前旅程" body="准备好以后，就继续出发。" />
      )}
    </AppScreen>
  )
}

/**
 * Rendered with the user's id as its key, so a change of account mounts it afresh and none of the
 * flags below carry over.
 */
function Workbench({ user }: { user: SignedInUser }) {
  const journey = useJourney()
  const { roadbook, canEnter, checks } = journey
  // Kept here and not in the panel, because the header button, a blocked departure and the
  // dialog's "再检查一次" open the checks as well.
  const [areChecksOpen, setChecksOpen] = useState(false)
  // Changes the header button from "开始检查" to "重新检查". Unfolding the panel by its summary doesn't
  // set it; going through `showChecks` does.
  const [wereChecked, setChecked] = useState(false)
  const [isPicking, setPicking] = useState(false)
  const [isDeparting, setDeparting] = useState(false)

  // Runs no check itself: `useJourney` works them out at each render, so what unfolds here is
  // already current.
  const showChecks = () => {
    setChecked(true)
    setChecksOpen(true)
  }
  // The order decides. A stage that can be entered comes first, so that a drive under way is
  // resumed and not started again. A stored roadbook then leads to the stage's start without
  // regard to the checks. Only a journey without a roadbook depends on them: a 'bad' one unfolds
  // the checks, while 'warn' lets the dialog open. With two failed uploads and uploading switched
  // on, network and upload are both 'bad', and the driver sees the checks instead of the dialog.
  const openDepartureFlow = () => {
    if (canEnter) router.push('/roadbook-mode')
    else if (roadbook) router.push('/stage-start')
    else if (countChecks(checks, 'bad') === 0) setDeparting(true)
    else showChecks()
  }
  // The summary names this count only above zero. With no roadbook, uploading on and nothing
  // recorded, sent or failed yet, it reads "正常 0 项 · 注意 4 项".
  const bad = countChecks(checks, 'bad')
  const counts = `正常 ${countChecks(checks, 'ok')} 项 · 注意 ${countChecks(checks, 'warn')} 项`

  return (
    <>
      <RouteHero title="路上的故事" text="每一次前行，都值得被看见。" />
      <Panel title="当前旅程" icon="map-outline" subtitle="把这次出发的活动、路线和起终点先看清楚。">
        <Tappable onPress={() => setPicking(true)} style={styles.stage}>
          <View style={styles.texts}>
            <Text style={styles.caption}>赛段选择</Text>
            <Text style={styles.stageName}>{journey.stageLabel}</Text>
          </View>
          <Glyph name="chevron-forward" size={18} color={palette.textMuted} />
        </Tappable>
      </Panel>
      <ExpandableJourneyPanel
        title="出发检查"
        icon="shield-checkmark-outline"
        subtitle="出发前先做一轮关键检查，避免上路后才发现问题。"
        summary={bad > 0 ? `${counts} · 异常 ${bad} 项` : counts}
        headerAction={<PanelAction label={wereChecked ? '重新检查' : '开始检查'} onPress={showChecks} />}
        isOpen={areChecksOpen}
        onToggle={() => setChecksOpen(!areChecksOpen)}
      >
        {() => checks.map((check) => <CheckRow key={check.label} {...check} />)}
      </ExpandableJourneyPanel>
      <ExpandableJourneyPanel
        title="路书执行"
        icon="book-outline"
        subtitle="行进中会根据当前位置提示当前节点。"
        summary={journey.summary}
        headerAction={
          <PanelAction label={canEnter ? '进入路书' : roadbook ? '开始赛事' : '开始旅程'} onPress={openDepartureFlow} />
        }
      >
        {() => <RoadbookPreviewList {...journey} />}
      </ExpandableJourneyPanel>
      <RecordingPanel user={user} journey={journey} />
      <ReviewPanel />
      <StagePicker visible={isPicking} onClose={() => setPicking(false)} />
      <DepartureDialog
        visible={isDeparting}
        user={user}
        journey={journey}
        onClose={() => setDeparting(false)}
        onCheck={() => {
          // The dialog has to go first, as it is a modal over the page and would hide the checks
          // that unfold beneath it.
          setDeparting(false)
          showChecks()
        }}
      />
    </>
  )
}

const styles = StyleSheet.create({
  stage: { minHeight: 52, flexDirection: 'row', alignItems: 'center', gap: 10 },
  texts: { flex: 1, gap: 2 },
  caption: { fontSize: 12, lineHeight: 17, color: palette.textMuted },
  stageName: { fontSize: 16, lineHeight: 23, fontWeight: '800', color: palette.accentText },
})
