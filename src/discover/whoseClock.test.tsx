// @vitest-environment happy-dom
import { render, screen } from '@testing-library/react'
import type { ReactElement } from 'react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { usePrivacyStore } from '@/consent/privacyStore'
import { useWorkbenchStore } from '@/events/workbenchStore'
import { NotificationDetailScreen } from '@/messaging/notifications/NotificationDetailScreen'
import { NotificationsScreen } from '@/messaging/notifications/NotificationsScreen'
import { NoticeEntryCard } from '@/messaging/notifications/noticeKit'
import { parseNotification } from '@/messaging/notifications/notices'
import { ResultStageScreen } from '@/results/stage/ResultStageScreen'
import { currentAccessToken } from '@/session/signedInUser'
import { StageTasksScreen } from '@/stage/hub/StageTasksScreen'
import { StageStartScreen } from '@/stage/start/StageStartScreen'
import { tellStart } from '../../dev-server/messaging/eventNotices'
import { LINYUAN, signIn } from '../../test/accounts'
import { demoRoadbook } from '../../test/demoRoadbook'
import { devServer } from '../../test/devServer'
import { TripsScreen } from './TripsScreen'

// The home pages and the organisers tell a start by Beijing's clock, the stage's pages by the phone's.

const { state } = devServer()
/**
 * The tests share this event and stage: the set-up moves the stage's start, announces it and
 * releases the result, and the pages below are then rendered for them.
 */
const EVENT = 'event-yadan'
const STAGE = 'stage-yadan-1'

// The reset comes first, so that each test gets its own moved start, notice and result. Signing in
// has to precede the loading, which passes on the current token and would otherwise send an empty
// one.
beforeEach(async () => {
  state.reset()
  // Counted from the real clock, so the start is still 20 minutes ahead whenever the tests run.
  state.events.moveStart(STAGE, Date.now() + 20 * 60_000)
  tellStart(state, STAGE)
  state.results.release(STAGE, 'final')
  usePrivacyStore.setState({ status: 'agreed' })
  await signIn(LINYUAN)
  const { loadEvents, loadStageTasks } = useWorkbenchStore.getState()
  await loadEvents(currentAccessToken() ?? '')
  for (const event of [EVENT, 'event-qilian']) await loadStageTasks(currentAccessToken() ?? '', event)
  const stageRoadbookCache = { [STAGE]: await demoRoadbook(1) }
  // The pages for the stages and for the start get no ids as props, unlike the result page, so the
  // choice is made in the store.
  useWorkbenchStore.setState({ selectedEventId: EVENT, selectedStageId: STAGE, stageRoadbookCache })
})
// Here and not at the end of the loop, so that a failed expectation can't leave its time zone to
// the next test.
afterEach(() => vi.unstubAllEnvs())

/**
 * A function, because the table below is built before `beforeEach` has run. The pages are
 * functions too, which puts the look-up off until they are rendered.
 */
const told = () => state.notices.of('user-linyuan')[0]
const latest = () => parseNotification({ id: 'n', title: told()?.title, created_at: new Date().toISOString() })
const byPhone = '本页按手机时间显示，不是北京时间'
const ofNotice = '文中的发车时间是北京时间'

// Each row has a page, a text that shows it has loaded, and the notes expected in UTC, in the
// order in which they stand on the page.
test.each<[string, () => ReactElement, RegExp, string[]]>([
  ['the trips', () => <TripsScreen />, /^下一段 SS1 · .*发车/, ['发车（北京时间）', '发车按北京时间']],
  ['the stages', () => <StageTasksScreen tab="stages" />, /^计划发车/, [byPhone]],
  ['the start', () => <StageStartScreen />, /^赛前检查/, [byPhone]],
  ['the result', () => <ResultStageScreen eventId={EVENT} stageId={STAGE} />, /^开始时间/, [byPhone]],
  ['the notices', () => <NotificationsScreen />, /首车改到/, [ofNotice]],
  ['a notice', () => <NotificationDetailScreen id={told()?.id} />, /首车改到/, [ofNotice]],
  [
    'the latest notice',
    () => <NoticeEntryCard latest={latest()} unread={1} onPress={vi.fn()} />,
    /首车改到/,
    [ofNotice],
  ],
])('%s: who is elsewhere reads by whose clock a start is told, nobody else does', async (_, page, sign, notes) => {
  // Singapore's clock shows the same time as Beijing's, so no note is due there although the zone
  // has another name.
  for (const [zone, expected] of [
    ['UTC', notes],
    ['Asia/Shanghai', []],
    ['Asia/Singapore', []],
  ] as const) {
    vi.stubEnv('TZ', zone)
    const { unmount } = render(page())
    // Without this wait the two zones that expect no notes would pass on a page that is still
    // loading.
    await screen.findAllByText(sign)
    expect(screen.queryAllByText(/北京时间/).map(({ textContent }) => textContent)).toEqual(expected)
    // A page left standing would add its notes to those found for the next zone.
    unmount()
  }
})
