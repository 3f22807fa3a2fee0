import { readdirSync } from 'node:fs'
import type { DevState } from '../dev-server/state'
import { scopesOfEvent } from '../dev-server/stories/storyFacts'
import { writeStory } from '../dev-server/stories/storyWriter'
import { PAGES } from '../src/ui/screen/pages'

// Every screen of the app, found by itself, with something to show on it.

export interface Screen {
  path: string
  /** What it reads of its address. */
  parameters: readonly string[]
}

/** How screens say what becomes of them. */
export const WORDS = {
  loading: /^正在(?!探索|跑|走|记录|进行|执行)|加载中|请稍候/,
  broken: /这个页面出了点问题|页面没有加载出来/,
  tab: /^(发现|行程|消息|我的|\d+)$/,
  back: /^返回|^关闭|^退出|^跳过|回到|^去发现页|^取消$/,
}

const STAGE = 'stage-yadan-1'
const USER = 'user-linyuan'

export const SCREENS: Screen[] = readdirSync('src/app', { recursive: true, encoding: 'utf8' })
  .filter((file) => /^[^+_]*\.tsx$/.test(file.replace(/^.*\//, '')))
  .map((file) => `/${file.replace(/(index)?\.tsx$/, '').replace(/\(\w+\)\//, '')}`)
  .sort()
  .map((path) => ({ path, parameters: (PAGES as Record<string, readonly string[]>)[path] ?? [] }))

/** What the demo's server has to show, by the parameter's name, or by the screen's where names mean several things. */
const KNOWN: Record<string, (state: DevState) => string | undefined> = {
  activityId: () => 'activity-yadan',
  distanceM: () => '18650',
  eventId: () => 'event-yadan',
  exploreJourneyId: () => '',
  groupId: () => '@TGS#event-yadan',
  invite: () => '',
  journeyId: (state) => state.journeys.of(USER)[0]?.id,
  notification_id: () => '',
  onboarding: () => '1',
  page: () => '',
  preview: () => '1',
  routeId: () => 'route-yadan-sunset',
  scope: () => 'checkins',
  stageId: () => STAGE,
  tab: () => 'stages',
  type: () => 'self_drive',
  '/notification id': (state) => state.notices.of(USER)[0]?.id,
  '/route-contribute-edit id': (state) => state.contributions.list(USER)[0]?.id,
  '/story id': (state) => state.stories.list(USER)[0]?.id,
  '/story-submit id': (state) => state.stories.list(USER)[0]?.id,
  '/tutorial id': () => 'lesson-boxes',
}

/** The screen's address, about things that exist. */
export function addressOf({ path, parameters }: Screen, state: DevState): string {
  const query = new URLSearchParams()
  for (const name of parameters) {
    const value = (KNOWN[`${path} ${name}`] ?? KNOWN[name])?.(state)
    if (value === undefined) throw new Error(`${path} reads "${name}": say in e2e/screens.ts what exists of it`)
    if (value) query.set(name, value)
  }
  return query.size ? `${path}?${query}` : path
}

/** What a broken link, an old notice or a curious person makes of an address. */
export const NONSENSE = ['gone-404', '../x', '', 'NaN', '很长'.repeat(400)]

/** Each parameter stands there twice. */
export const nonsensical = ({ path, parameters }: Screen, value: string): string =>
  `${path}?${new URLSearchParams([...parameters, ...parameters].map((name) => [name, value]))}`

/** The driver of the demo has a result, a story about it and a journey behind them. */
export function fillAccount(state: DevState): void {
  const user = state.accounts.list().find(({ id }) => id === USER)
  if (!user) throw new Error(`No ${USER}`)
  state.results.release(STAGE, 'final')
  const [adopted] = state.contributions.list(USER)
  if (adopted) state.contributions.decide(state.contributions.submit(USER, adopted.route).id, 'needs_info')
  const facts = scopesOfEvent(state, user, 'event-yadan').find(({ stageId }) => stageId === STAGE)?.facts
  if (!facts) throw new Error('Nothing to tell of the demo stage')
  const { title, blocks } = writeStory(facts, { style: '纪实', length: '中', requirements: null, photoIds: [] })
  const hour = 3_600_000
  state.stories.add(
    {
      userId: USER,
      eventId: 'event-yadan',
      journeyId: null,
      stageId: STAGE,
      eventName: facts.event,
      scopeLabel: facts.stage,
      style: '纪实',
      length: '中',
      clientRequestId: 'told-before',
      title,
      socialCopy: '',
      blocks,
      photos: [],
    },
    Date.now() - hour,
  )
  const journey = state.journeys.start(USER, {
    clientId: 'walked-before',
    routeId: 'route-yadan-sunset',
    uploadScope: 'full',
    startedAt: new Date(Date.now() - 3 * hour).toISOString(),
  })
  journey.finish = {
    ended_at: new Date(Date.now() - hour).toISOString(),
    early: false,
    reason: null,
    distance_m: 21_400,
  }
}
