/*
 * Loads one stage result for the signed-in user and shows the result, a notice that it isn't out
 * yet, or the state of loading. The loader sorts the failures: those that mean "not out yet"
 * become data with a notice, and the others are thrown on to `useLoaded`. Once there is a result
 * to show, the stage is marked as seen.
 */
import { useEffect, useRef } from 'react'
import { isForbidden, isNotFound } from '@/server/meaning'
import type { SignedInUser } from '@/session/authSession'
import { NotLoaded } from '@/ui/loading/NotLoaded'
import { useLoaded } from '@/ui/loading/useLoaded'
import { SignedInOnly } from '@/ui/SignedInOnly'
import { EmptyState, SecondaryButton } from '@/ui/screenKit'
import { NothingChosen } from '../NothingChosen'
import { ResultsPage } from '../ResultsPage'
import { fetchMyStageDetail, ResultsRequestError } from '../resultsApi'
import { useResultsSeenStore } from '../resultsSeenStore'
import type { StageResultDetail } from '../stageResultDetail'
import { StageDetail } from './StageDetail'

interface StageOfEvent {
  eventId: string
  stageId: string
}

/** The user's result of one stage with everything that led to it, and the boards of the stage. */
export const ResultStageScreen = ({ eventId, stageId }: Partial<StageOfEvent>) => (
  <SignedInOnly notice="登录后查看你的成绩与组内排名。">
    {(user) =>
      eventId && stageId ? (
        <StageResult key={`${eventId} ${stageId}`} user={user} eventId={eventId} stageId={stageId} />
      ) : (
        <NothingChosen what={eventId ? '赛段' : '活动'} />
      )
    }
  </SignedInOnly>
)

/** Why there is nothing to see yet. */
interface Notice {
  title: string
  body: string
}

const NOT_PUBLISHED: Notice = {
  title: '成绩未公布',
  body: '组织方还没有发布这个赛段的成绩。发布后这里会显示你的成绩、名次和判罚明细，下拉可以刷新。',
}

/**
 * Null means a real failure, which the caller must throw on. A result that isn't found gets the
 * fixed text, while a forbidden one shows the message that came with the error.
 */
function noticeOf(error: unknown): Notice | null {
  if (!(error instanceof ResultsRequestError)) return null
  if (isNotFound(error)) return NOT_PUBLISHED
  return isForbidden(error) ? { title: '成绩暂未公开', body: error.message } : null
}

function StageResult({ user, eventId, stageId }: StageOfEvent & { user: SignedInUser }) {
  // Outlives reloads, so the loader can fall back on the last result. The key set by the screen
  // mounts this component anew for another stage, so one stage's result never stands in for
  // another's.
  const shown = useRef<StageResultDetail | null>(null)
  const loaded = useLoaded<{ detail: StageResultDetail | null; notice: Notice | null }>(
    `stage-result ${eventId} ${stageId}`,
    async () => {
      try {
        shown.current = await fetchMyStageDetail(user.accessToken, { eventId, stageId })
      } catch (error) {
        // Three ways on from here: an unknown error is thrown, a notice is returned if nothing was
        // shown before, and otherwise the old result is returned below without a notice.
        const notice = noticeOf(error)
        if (!notice) throw error
        // A result that was out before stays in sight.
        if (!shown.current) return { detail: null, notice }
      }
      return { detail: shown.current, notice: null }
    },
    '赛段成绩加载失败。',
  )
  const { data, isLoading, reload } = loaded
  const detail = data?.detail
  // Runs after the result has been rendered, and again when a reload brings a new object. A notice
  // alone doesn't mark the stage.
  useEffect(() => {
    if (detail) useResultsSeenStore.getState().markSeen(eventId, stageId)
  }, [detail, eventId, stageId])

  return (
    <ResultsPage eventId={eventId} stageId={stageId} hasResult={Boolean(detail)}>
      {detail ? (
        <StageDetail detail={detail} />
      ) : data?.notice ? (
        <EmptyState
          icon="time-outline"
          {...data.notice}
          action={
            <SecondaryButton
              label={isLoading ? '正在刷新…' : '刷新'}
              icon="refresh-outline"
              disabled={isLoading}
              onPress={reload}
            />
          }
        />
      ) : (
        <NotLoaded {...loaded} title="赛段成绩加载失败" waiting="正在加载赛段成绩…" />
      )}
    </ResultsPage>
  )
}
