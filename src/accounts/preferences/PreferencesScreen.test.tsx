// @vitest-environment happy-dom
import { act, cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react'
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { askAgain } from '@/server/answers'
import { useAuthStore } from '@/session/authStore'
import { LINYUAN, SUHE, signIn } from '../../../test/accounts'
import { devServer } from '../../../test/devServer'
import { router } from '../../../test/expoRouter'
import { useGrowthStore } from '../growth/growthStore'
import { PreferencesScreen } from './PreferencesScreen'

/**
 * vi.mock is moved above the imports, so the set its factory uses must be hoisted as well. The
 * tests read it to play the phone's back key.
 */
const backKeyListeners = vi.hoisted(() => new Set<() => boolean>())
vi.mock('@/platform/screen/backKey', () => ({
  onBackKey: (listener: () => boolean) => {
    backKeyListeners.add(listener)
    return () => backKeyListeners.delete(listener)
  },
}))

const { state, moods } = devServer()

// The test's browser measures nothing; the grids wait for their width.
Object.defineProperty(HTMLElement.prototype, 'offsetWidth', { value: 358 })
// Reports once for each observed element, and in a microtask, as a real observer doesn't call back
// during observe either. With the width of 358 above, a cell of the grids becomes (358 - 30) / 4 =
// 82 wide.
globalThis.ResizeObserver = class {
  constructor(private readonly report: ResizeObserverCallback) {}
  observe(target: Element) {
    queueMicrotask(() => this.report([{ target } as ResizeObserverEntry], this))
  }
  unobserve() {}
  disconnect() {}
}

/**
 * Waits for the button to appear, so tests need no separate wait for loading.
 */
const button = (name: string) => screen.findByRole('button', { name })
/**
 * One press after the other, each looking its button up afresh. That is why the same name can be
 * given twice to go two steps on.
 */
const press = async (...names: string[]) => {
  for (const name of names) fireEvent.click(await button(name))
}
const isOn = async (name: string) => (await button(name)).getAttribute('aria-pressed') === 'true'
/**
 * Read from the aria attribute, which holds the text 'true' when the button is disabled.
 */
const isDisabled = async (name: string) => (await button(name)).getAttribute('aria-disabled') === 'true'
/**
 * What the test server holds, not what the page shows.
 */
const stored = (userId: string) => state.growth.preferencesOf(userId)

// The stores and the server's state live as long as the module, so each test has to start by
// putting them back. The second argument true replaces a store's whole state instead of merging
// into it.
beforeEach(() => {
  state.reset()
  moods.calm()
  useAuthStore.setState({ ...useAuthStore.getInitialState(), isHydrated: true }, true)
  useGrowthStore.setState(useGrowthStore.getInitialState(), true)
})
afterEach(() => {
  cleanup()
  // Forgets the recorded calls, else toHaveBeenCalledOnce would count those of earlier tests.
  for (const call of Object.values(router)) call.mockClear()
})

it('asks who is not signed in to do so', async () => {
  render(<PreferencesScreen onboarding />)
  screen.getByText('登录后可以设置出行偏好。')
  await press('登录 / 注册')
  expect(router.push).toHaveBeenCalledWith('/(tabs)/profile')
})

describe('the page', () => {
  it('shows what is stored, and saves what is changed', async () => {
    await signIn(LINYUAN)
    render(<PreferencesScreen onboarding={false} />)
    // The stored choices have to show before anything is pressed; the presses below depend on what
    // is on.
    expect([await isOn('越野'), await isOn('沙漠'), await isOn('车队'), await isOn('骑行')]).toEqual([
      true,
      true,
      true,
      false,
    ])
    screen.getByText('荒野领航员')
    expect(await isDisabled('保存')).toBe(true)

    // Three kinds of toggle at once: taking back the primary mode makes hiking the primary one,
    // another duration replaces the stored one, and a second tap on the stored difficulty clears
    // it to null.
    await press('越野', '半天', '有挑战')
    // The previewed title follows the new primary mode before anything is saved.
    screen.getByText('山野行者')
    await press('保存')
    await waitFor(() => expect(router.back).toHaveBeenCalledOnce())
    expect(stored('user-linyuan')).toMatchObject({
      modes: [{ code: 'hike', is_primary: true }],
      tags: ['terrain_desert', 'terrain_plateau', 'purpose_challenge', 'with_club'],
      duration: 'half_day',
      difficulty: null,
    })
  })

  it('says where a dimension is full, until one is taken back', async () => {
    await signIn(LINYUAN)
    render(<PreferencesScreen onboarding={false} />)
    // Desert and plateau are stored, so the forest is the third of 3 and the coast is refused.
    await press('森林', '海岸')
    screen.getByText('「喜欢的地貌」最多选 3 个，先取消一个')
    expect(await isOn('海岸')).toBe(false)
    // The club is stored, so the partner is the second of 2 and the family is refused. Its notice
    // takes the place of the one about landscapes.
    await press('伴侣', '家人')
    screen.getByText('「和谁一起」最多选 2 个，先取消一个')
    expect(screen.queryByText(/「喜欢的地貌」/)).toBeNull()
    await press('伴侣')
    expect(screen.queryByText(/先取消一个/)).toBeNull()
  })

  it('takes the notice away after a while', async () => {
    await signIn(LINYUAN)
    render(<PreferencesScreen onboarding={false} />)
    await press('森林')
    // Only now, because press waits with real timers for its buttons and would hang on faked ones.
    // For the same reason the next click uses getByRole, which doesn't wait.
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
    fireEvent.click(screen.getByRole('button', { name: '海岸' }))
    // The notice stays for 2200 ms: it is still there after 2199 and gone one later.
    act(() => vi.advanceTimersByTime(2199))
    screen.getByText(/先取消一个/)
    act(() => vi.advanceTimersByTime(1))
    expect(screen.queryByText(/先取消一个/)).toBeNull()
    vi.useRealTimers()
  })

  it('can be saved only with a difference, also after clearing everything', async () => {
    await signIn(LINYUAN)
    render(<PreferencesScreen onboarding={false} />)
    await press('清空全部偏好')
    expect(screen.queryByText('清空全部偏好')).toBeNull()
    expect(await isDisabled('保存')).toBe(false)
    // Chooses by hand just what was stored, with the off-road mode first so that it becomes
    // primary again. The draft then equals the stored one and there is nothing to save.
    await press('越野', '徒步', '沙漠', '高原', '挑战', '车队', '两三天', '有挑战')
    expect(await isDisabled('保存')).toBe(true)
    // The switch alone counts as a difference, even though the draft has none.
    fireEvent.click(screen.getByRole('switch', { name: '个性化推荐' }))
    expect(await isDisabled('保存')).toBe(false)
  })

  it('stays with the reason when saving fails, until the next change', async () => {
    await signIn(LINYUAN)
    render(<PreferencesScreen onboarding={false} />)
    // Only PUT is refused, so the page can still load.
    moods.refuse(422, { method: 'PUT', detail: '标签已下架' })
    await press('骑行', '保存')
    await screen.findByText('标签已下架')
    expect(await isOn('骑行')).toBe(true)
    // Any change to the draft takes the old reason away, even one that takes the failed choice
    // back.
    await press('骑行')
    expect(screen.queryByText('标签已下架')).toBeNull()
    expect(router.back).not.toHaveBeenCalled()
  })

  it('leaves what another device has changed, also of the rest: the switch until it is moved, the choices until one is', async () => {
    await signIn(LINYUAN)
    render(<PreferencesScreen onboarding={false} />)
    expect([await isOn('越野'), await isOn('沙漠')]).toEqual([true, true])
    // Changed elsewhere before the user has touched anything, so the page takes over both values.
    state.growth.change('user-linyuan', { personalization: false, duration: 'half_day' })
    await act(askAgain)
    // From this first choice on, the draft is the user's own.
    await press('森林')
    // Comes too late to alter the draft: the tags seen before are saved again, with the forest
    // added at the end.
    state.growth.change('user-linyuan', { tags: [] })
    await act(askAgain)
    await press('保存')
    await waitFor(() => expect(router.back).toHaveBeenCalledOnce())
    // The switch was never moved, so the value set by the other device stays.
    expect(stored('user-linyuan')).toMatchObject({
      personalization: false,
      duration: 'half_day',
      tags: ['terrain_desert', 'terrain_plateau', 'purpose_challenge', 'with_club', 'terrain_forest'],
    })
  })

  it('loses nothing that it could not load', async () => {
    state.growth.change('user-linyuan', { personalization: false })
    await signIn(LINYUAN)
    // Only the first reading fails. The page then shows the options with nothing chosen, though
    // the server holds choices.
    moods.refuse(500, { path: '/profile/preferences', method: 'GET', times: 1 })
    render(<PreferencesScreen onboarding={false} />)
    expect(await isOn('越野')).toBe(false)
    // The coast is the only choice made, so it replaces the stored landscapes. Modes, purpose,
    // company, duration and the switch were left alone and stay as stored.
    await press('海岸', '保存')
    await waitFor(() => expect(router.back).toHaveBeenCalledOnce())
    expect(stored('user-linyuan')).toMatchObject({
      modes: [{ code: 'drive_offroad' }, { code: 'hike' }],
      tags: ['terrain_coast', 'purpose_challenge', 'with_club'],
      duration: 'weekend',
      personalization: false,
    })
  })

  it('loses nothing that it could not load either when the user has to sign in again before saving', async () => {
    await signIn(LINYUAN)
    moods.refuse(500, { path: '/profile/preferences', method: 'GET', times: 1 })
    const { unmount } = render(<PreferencesScreen onboarding={false} />)
    await press('海岸')
    // The session ends with an unsaved choice on the page. That choice has to outlive the
    // component, since a new one is rendered after signing in again.
    useAuthStore.setState({ connectionStatus: 'reauth_required' })
    unmount()
    await signIn(LINYUAN)
    render(<PreferencesScreen onboarding={false} />)
    expect(await isOn('海岸')).toBe(true)
    await press('保存')
    await waitFor(() => expect(router.back).toHaveBeenCalledOnce())
    expect(stored('user-linyuan')).toMatchObject({
      modes: [{ code: 'drive_offroad' }, { code: 'hike' }],
      tags: ['terrain_coast', 'purpose_challenge', 'with_club'],
      duration: 'weekend',
    })
  })

  it('goes back once, also when the user was faster than the server', async () => {
    await signIn(LINYUAN)
    const { unmount } = render(<PreferencesScreen onboarding={false} />)
    // Holds the answer back, so that the page can be left while saving is still under way.
    const answer = moods.hold({ method: 'PUT' })
    // The press on the busy button must not send a second request, and the press on the back
    // button is the one time the page goes back.
    await press('骑行', '保存', '保存中…', '返回')
    unmount()
    answer.letGo()
    await waitFor(() => expect(stored('user-linyuan').modes).toHaveLength(3))
    // Gives a late second way back time to happen; without the wait the check below could pass too
    // early.
    await act(() => new Promise((resolve) => setTimeout(resolve, 50)))
    expect(router.back).toHaveBeenCalledOnce()
    expect(state.requests.filter((request) => request.method === 'PUT')).toHaveLength(1)
  })

  it('shows nothing of the user before', async () => {
    await signIn(LINYUAN)
    render(<PreferencesScreen onboarding={false} />)
    await press('骑行')
    // The page stays mounted while the user changes, so a draft left over from the first user
    // would show here.
    await act(() => signIn(SUHE))
    expect([await isOn('骑行'), await isOn('越野')]).toEqual([false, false])
  })

  it('says why there is nothing to choose from', async () => {
    await signIn(LINYUAN)
    // Without the options there is nothing to draw, so the reason takes the place of the choices
    // and the save button is missing.
    moods.unreachable({ path: 'tag-options' })
    render(<PreferencesScreen onboarding={false} />)
    await screen.findByText('网络不通，联网后再试。')
    expect(screen.queryByText('保存')).toBeNull()
  })
})

describe('the onboarding', () => {
  it('asks one thing at a time, then saves and leads on', async () => {
    await signIn(SUHE)
    render(<PreferencesScreen onboarding />)
    screen.getByText('正在加载标签…')
    await press('徒步', '下一步')
    screen.getByText('喜欢什么样的路？')
    // Going back must not lose the choice, as the draft is shared by all the steps.
    await press('上一步')
    expect(await isOn('徒步')).toBe(true)
    await press('下一步', '森林', '下一步')
    screen.getByText('最后一步')
    await press('放空', '完成，开始探索')
    await waitFor(() => expect(router.push).toHaveBeenCalledWith('/(tabs)/discover'))
    expect(stored('user-suhe')).toMatchObject({
      modes: [{ code: 'hike', is_primary: true }],
      tags: ['terrain_forest', 'purpose_relax'],
      onboarding: 'done',
    })
  })

  it('goes a step back with the phone’s back key, which the first step leaves alone', async () => {
    await signIn(SUHE)
    render(<PreferencesScreen onboarding />)
    await press('下一步', '下一步')
    // Like a phone, asks the listeners until one says it has taken the key; with none registered
    // the result is false. Running in act lets the listener of the new step replace the old one
    // before the next press.
    const pressBackKey = () => {
      let taken = false
      act(() => {
        taken = [...backKeyListeners].some((listener) => listener())
      })
      return taken
    }
    // Two steps on means index 2, so two presses are taken and lead back to the first question.
    expect([pressBackKey(), pressBackKey()]).toEqual([true, true])
    screen.getByText('你平时怎么出行？')
    expect(pressBackKey()).toBe(false)
  })

  it('can be skipped, without saving and without network', async () => {
    await signIn(SUHE)
    render(<PreferencesScreen onboarding />)
    await press('徒步', '跳过')
    await waitFor(() => expect(router.push).toHaveBeenCalledWith('/(tabs)/discover'))
    // The mode chosen before skipping was not sent; only the onboarding's state has changed.
    expect(stored('user-suhe')).toMatchObject({ modes: [], onboarding: 'skipped' })
    // Removes the first screen, else the second render would put two skip buttons on the page. The
    // recorded call is cleared as well, so that it can't pass for the second one.
    cleanup()

    router.push.mockClear()
    // Now no request gets through: the skip button has to work while the options can't be loaded,
    // and leaving must not depend on the server's answer.
    moods.unreachable()
    render(<PreferencesScreen onboarding />)
    await press('跳过')
    await waitFor(() => expect(router.push).toHaveBeenCalledWith('/(tabs)/discover'))
  })

  it('stays on its last step when saving fails', async () => {
    await signIn(SUHE)
    render(<PreferencesScreen onboarding />)
    await press('徒步', '下一步', '下一步')
    // Fails just once, so the same button succeeds when pressed again below.
    moods.unreachable({ method: 'PUT', times: 1 })
    await press('完成，开始探索')
    await screen.findByText('网络不通，联网后再试。')
    screen.getByText('最后一步')
    // A failed save must not end the onboarding on the server.
    expect(stored('user-suhe').onboarding).toBe('pending')
    await press('完成，开始探索')
    await waitFor(() => expect(stored('user-suhe').onboarding).toBe('done'))
  })
})
