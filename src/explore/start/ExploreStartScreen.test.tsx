// @vitest-environment happy-dom
import { act, cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { usePrivacyStore } from '@/consent/privacyStore'
import { askAgain, forgetAnswers } from '@/server/answers'
import { AppDialogHost } from '@/ui/dialogs/AppDialogHost'
import { useDialogStore } from '@/ui/dialogs/dialogs'
import { LINYUAN, signIn } from '../../../test/accounts'
import { devServer } from '../../../test/devServer'
import { router } from '../../../test/expoRouter'
import { useExploreTripStore } from '../tripStore'
import { ExploreStartScreen } from './ExploreStartScreen'

// The map draws nothing here, so the page is tested without a map component.
vi.mock('../map/TripMap', () => ({ TripMap: () => null }))
// With `fix: null` the location row offers no button, and its check never depends on the machine
// that runs the tests.
vi.mock('./locationCheck', () => ({ checkLocation: async () => ({ tone: 'ok', value: '已打开', fix: null }) }))

const { state, moods } = devServer()
const ROUTE = 'route-yadan-sunset'
const button = (name: string) => screen.findByRole('button', { name })
/**
 * Has the dialog host beside the page, for the tests that press a button in a dialog.
 */
const renderPage = () =>
  render(
    <>
      <ExploreStartScreen routeId={ROUTE} />
      <AppDialogHost />
    </>,
  )
const isDisabled = (element: HTMLElement) => element.getAttribute('aria-disabled') === 'true'

// The server is put back to its beginnings before the sign-in, which would otherwise meet the
// state or the mood of the test before.
beforeEach(async () => {
  state.reset()
  moods.calm()
  usePrivacyStore.setState({ status: 'agreed' })
  await signIn(LINYUAN)
})
// The page is unmounted first, so that it doesn't react to the stores being emptied. They live in
// modules and would carry a journey or an open dialog into the next test.
afterEach(() => {
  cleanup()
  forgetAnswers()
  useDialogStore.setState({ queue: [] })
  useExploreTripStore.setState({ trip: null, journey: null, server: null })
  vi.clearAllMocks()
})

// The two rows with 404 differ only in their detail: with one it is a refusal that holds, without
// one the copy on the phone stays good for setting off.
test.each([
  ['registration withdrawn', 403, '你已退出这个活动。', true],
  ['route withdrawn', 404, '这条路线已经下线。', true],
  ['service being replaced', 404, undefined, false],
  ['service in trouble', 503, '稍后再试', false],
])('a route that was taken along, %s: a %i, "%s" keeps from setting off: %s', async (_, status, detail, isKept) => {
  render(<ExploreStartScreen routeId={ROUTE} />)
  // This first load succeeds and leaves the copy that the page falls back on below.
  expect(isDisabled(await button('开始这段旅程'))).toBe(false)
  moods.refuse(status, { times: 99, detail, path: '/trip' })
  await act(() => askAgain())
  expect(isDisabled(await button('开始这段旅程'))).toBe(isKept)
  // In the row without a detail the dash is looked for, which isn't on the page, so the expected
  // false holds there too.
  expect(screen.queryByText(detail ?? '—') !== null).toBe(isKept)
  expect(screen.queryByText(/^正在使用上次下载的路书/) !== null).toBe(!isKept)

  // Without network the refusal still holds.
  moods.unreachable()
  await act(() => askAgain())
  expect(isDisabled(await button('开始这段旅程'))).toBe(isKept)

  // A journey under way outweighs any refusal: the button changes its label and can be pressed in
  // all four rows. If the prepared trip were missing, nothing would start and the search for that
  // label would fail.
  const { start, prepared } = useExploreTripStore.getState()
  if (prepared[ROUTE]) act(() => void start(prepared[ROUTE] as never))
  expect(isDisabled(await button('回到这段旅程'))).toBe(false)
})

test('a double tap opens one page; what was looked at is no choice before one has set off', async () => {
  useExploreTripStore.setState({ lastUploadScope: null })
  render(<ExploreStartScreen routeId={ROUTE} />)
  fireEvent.click(await button('开始这段旅程'))
  // The pattern fits one card only, 只传打卡点, because each card is named by its title and not by its
  // body.
  fireEvent.click(await screen.findByRole('radio', { name: /只/ }))
  // Found once and clicked twice, so that the second click hits the same element even though the
  // sheet is closing.
  const goOn = await button('继续')
  fireEvent.click(goOn)
  fireEvent.click(goOn)
  expect(router.push).toHaveBeenCalledTimes(1)
  expect(useExploreTripStore.getState().lastUploadScope).toBeNull()
})

test('on a weak network the copy comes first, and setting off waits for what the server says', async () => {
  render(<ExploreStartScreen routeId={ROUTE} />)
  await button('开始这段旅程')
  // Unmounting and forgetting the answers makes the second render ask again; what it can show
  // before the held answer is the stored copy.
  cleanup()
  forgetAnswers()
  const answer = moods.hold({ path: '/trip' })
  render(<ExploreStartScreen routeId={ROUTE} />)
  expect(isDisabled(await screen.findByRole('button', { name: '开始这段旅程' }, { timeout: 5000 }))).toBe(true)
  answer.letGo()
  // The button is looked up anew on each try, as the page may have replaced it when the answer
  // came.
  await waitFor(async () => expect(isDisabled(await button('开始这段旅程'))).toBe(false))
  expect(screen.queryByText(/^正在使用上次下载的路书/)).toBeNull()
})

test('a trip that is open on another phone is named before a new one begins, which may begin all the same', async () => {
  const theirs = { clientId: 'theirs', routeId: 'route-dunhuang-town', uploadScope: 'full' as const }
  // Started on the server directly, so this phone has no journey of its own and learns of it only
  // from the server.
  const open = state.journeys.start('user-linyuan', { ...theirs, startedAt: new Date().toISOString() })
  renderPage()
  const press = async (name: string) => fireEvent.click(await button(name))
  await press('开始这段旅程')
  await screen.findByText(/「绿洲老城一日」可能正在另一台手机上进行/)
  await press('去看看')
  expect(router.push).toHaveBeenLastCalledWith({ pathname: '/explore-start', params: { routeId: theirs.routeId } })
  await press('开始这段旅程')
  await press('照样出发')
  await press('继续')
  expect(router.push).toHaveBeenLastCalledWith(expect.objectContaining({ pathname: '/explore-approach' }))

  // Changes the server's own record. The next press has to ask afresh to notice it, and then
  // reaches the scope sheet without a question.
  open.finish = { ended_at: new Date().toISOString(), early: true, reason: null }
  await press('开始这段旅程')
  await button('继续')
  expect(screen.queryByText(/另一台手机/)).toBeNull()
})

test.each([
  ['is there', '继续'],
  ['is away', '查看数据同步'],
  ['takes ages', '查看数据同步'],
])('what the trip before still has to send is sent before a new one is refused; the network %s', async (how, next) => {
  renderPage()
  await button('开始这段旅程')
  // Starts and finishes through the store while the server can't be reached, which leaves a
  // finished journey that is still to be sent.
  const { start, finish, prepared } = useExploreTripStore.getState()
  moods.unreachable()
  start(prepared[ROUTE] as never)
  await act(() => finish({ early: false, reason: null }))
  moods.calm()
  // Answers are held back in both bad cases; what tells them apart is `navigator.onLine` below,
  // false only for "is away".
  const answers = how === 'is there' ? null : moods.hold({ times: 99 })
  const online = vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(how !== 'is away')
  fireEvent.click(await button('开始这段旅程'))
  if (how === 'takes ages') await screen.findByText('正在上传上一段旅程…')
  // The slow case gets 7000 ms, since the page first waits for the upload before it gives up.
  await screen.findByRole('button', { name: next }, { timeout: how === 'takes ages' ? 7000 : 2000 })
  // `clearAllMocks` only forgets calls and would leave this spy in place for later tests.
  online.mockRestore()
  answers?.letGo()
})
