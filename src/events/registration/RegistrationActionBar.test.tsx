// @vitest-environment happy-dom
import { act, cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { askAgain } from '@/server/answers'
import { useAuthStore } from '@/session/authStore'
import { useSignedInUser } from '@/session/signedInUser'
import { useDialogStore } from '@/ui/dialogs/dialogs'
import { useQuestion } from '@/ui/loading/useLoaded'
import { LINYUAN, SUHE, signIn } from '../../../test/accounts'
import { devServer } from '../../../test/devServer'
import { fetchPublicEventDetail, publicEventOf } from '../publicEvents'
import { RegistrationActionBar } from './RegistrationActionBar'
import { useRegistrationChange } from './useRegistrationChange'

/**
 * Read at the time of the call, so a test has to sign in first; without a session it is ''.
 */
const token = () => useAuthStore.getState().session?.accessToken ?? ''

/**
 * Shows the bar alone, with a registration that was fetched once. `onChanged` is a mock that it
 * returns, so a new registration is reported there but never comes back to the bar as a prop.
 * EventPage below closes that circle.
 */
async function open(eventId: string, inviteCode?: string) {
  const { registration, groups, name } = await fetchPublicEventDetail(eventId, token())
  const onChanged = vi.fn()
  const page = (
    <RegistrationActionBar
      kind="race"
      targetId={eventId}
      title={name}
      subtitle={null}
      groups={groups.map(({ groupName }) => groupName)}
      registration={registration}
      inviteCode={inviteCode}
      page="/"
      fallback={{ title: '' }}
      onChanged={onChanged}
      onOpenTrip={() => {}}
    />
  )
  render(page)
  return onChanged
}

const press = (name: string | RegExp) => fireEvent.click(screen.getByRole('button', { name }))
const fill = (name: string, text: string) => fireEvent.change(screen.getByLabelText(name), { target: { value: text } })
/**
 * The bodies and number of registrations that reached the server. Other methods on the same path
 * are left out, so an empty list means that nothing was submitted.
 */
const sent = () =>
  devServer()
    .state.requestsTo('/registration')
    .filter(({ method }) => method === 'POST')

beforeEach(() => devServer().state.reset())
// The dialog store lives outside React and outlasts cleanup, so its queue is emptied by hand.
// Otherwise a dialog of one test would be the first that the next one finds.
afterEach(() => {
  cleanup()
  devServer().moods.calm()
  useDialogStore.setState({ queue: [] })
})

test('a form that does not load is no form to agree to: nothing is sent until it is there', async () => {
  await signIn(SUHE)
  const onChanged = await open('event-qilian')
  // One refusal only: the first opening fails and the retry gets the form.
  devServer().moods.refuse(503, { path: '/registration-form', times: 1 })
  press('报名')
  await screen.findByText('报名表没有加载出来')
  expect(screen.queryByRole('button', { name: '提交报名' })).toBeNull()

  press('重试')
  await screen.findByLabelText('姓名')
  fill('姓名', '苏禾')
  fill('身份证号（主办方统一投保用）', '622821199508153321')
  fireEvent.click(screen.getByRole('checkbox', { name: /仅用于为我办理/ }))
  fill('紧急联系人', '苏父')
  fill('联系人电话', '13900002222')
  fill('车辆类型', '燃油越野车')
  press('汽车组')
  press('没去过')
  press('拖车绳')
  press('对讲机')
  fill('血型', 'O')
  // Everything is filled in but the waiver isn't agreed to, so this press must end in a message
  // and not in a request.
  press('提交报名')
  await screen.findByText('请先阅读并同意参与须知与免责声明')
  expect(sent()).toEqual([])

  fireEvent.click(screen.getByRole('checkbox', { name: /已阅读并同意/ }))
  press('提交报名')
  await waitFor(() => expect(onChanged).toHaveBeenCalledWith(expect.objectContaining({ state: 'pending' })))
  expect(sent()[0]?.body).toMatchObject({
    answers: { altitude: '没去过', gear: ['拖车绳', '对讲机'], blood: 'O' },
    group_name: '汽车组',
    team_name: null,
    save_profile: false,
  })
  // The form leaves a part out, so the profile is saved by itself.
  await waitFor(() => expect(devServer().state.registrations.profileOf('user-suhe').real_name).toBe('苏禾'))
})

test('a renewed token leaves alone what was typed; what the organiser does not ask for stays in the profile', async () => {
  await signIn(LINYUAN)
  const onChanged = await open('event-badain', 'K7QM2X')
  press('报名')
  const name = await screen.findByLabelText('姓名')
  await waitFor(() => expect(name).toHaveProperty('value', '林远'))
  fill('姓名', '林远航')
  // A new `accessToken` for the same user, as after a renewal. The form must not take this for a
  // reason to load the profile over the typed name.
  const { session } = useAuthStore.getState()
  act(() =>
    useAuthStore.setState({
      session: session && { ...session, issuedAt: session.issuedAt + 1, accessToken: 'renewed' },
    }),
  )
  expect(screen.getByLabelText('姓名')).toHaveProperty('value', '林远航')

  // The token 'renewed' is made up here, so the session from signIn is put back before anything is
  // sent.
  act(() => useAuthStore.setState({ session }))
  fill('你的保险公司和保单号', '平安 A-1')
  press('提交报名')
  await waitFor(() => expect(onChanged).toHaveBeenCalledWith(expect.objectContaining({ state: 'joined' })))
  // This organiser doesn't ask for the ID number, so the request carries null. The profile must
  // still keep the number it had, which the next line checks.
  expect(sent()[0]?.body).toMatchObject({ id_no: null, invite_code: 'K7QM2X', insurance_note: '平安 A-1' })
  expect(devServer().state.registrations.profileOf('user-linyuan').id_no).toBe('620982199004121234')
})

test('a wrong invite code is asked for again', async () => {
  await signIn(LINYUAN)
  await open('event-badain')
  press('输入邀请码报名')
  expect(screen.getByRole('button', { name: '下一步' })).toHaveProperty('disabled', true)
  // Typed in small letters; the input turns them into capitals, as the last check shows.
  fill('邀请码', 'abcdef')
  press('下一步')
  // The argument is awaited before `fill` runs, so the field is there by the time it is looked up.
  // The same pattern returns in the tests below.
  fill('你的保险公司和保单号', await screen.findByLabelText('你的保险公司和保单号').then(() => '平安'))
  press('提交报名')
  await screen.findByText('邀请码不对，请向组织方确认。')
  expect(screen.getByLabelText('邀请码')).toHaveProperty('value', 'ABCDEF')
})

test('nobody agrees to a waiver that they have not seen, and what was typed outlasts a changed form', async () => {
  await signIn(LINYUAN)
  const onChanged = await open('event-badain', 'K7QM2X')
  // This is the dev server's own object: changing it below changes what the next request for the
  // form gets, while the open page still shows what it loaded before.
  const form = devServer().state.registrations.forms['event-badain']
  if (!form) throw new Error('The event has no form')
  press('报名')
  fill('你的保险公司和保单号', await screen.findByLabelText('你的保险公司和保单号').then(() => '平安 A-1'))
  fill('姓名', '林远航')
  form.waiver = { text: '夜间有穿越路段。', version: '2' }
  form.questions = [{ id: 'blood', title: '血型', kind: 'text', options: [], required: true }]
  // Submitting asks for the form once more and compares. As the waiver has changed, the new one is
  // shown with its box unticked and no registration is sent, though the typed name stays.
  press('提交报名')
  await screen.findByText(/更新了《参与须知与免责声明》/)
  expect(sent()).toEqual([])
  expect(screen.getByLabelText('姓名')).toHaveProperty('value', '林远航')
  expect(screen.getByRole('checkbox', { name: /已阅读并同意/ }).getAttribute('aria-checked')).toBe('false')

  // One tap beside the sheet costs nothing but the agreement.
  fill('血型', 'O')
  press('关闭表单')
  press('报名')
  expect(await screen.findByLabelText('姓名')).toHaveProperty('value', '林远航')
  expect(await screen.findByLabelText('血型')).toHaveProperty('value', 'O')
  fireEvent.click(screen.getByRole('checkbox', { name: /已阅读并同意/ }))

  // The look at the form before sending can fail as well. Then nothing may be sent, since the
  // waiver might have changed; the second press gets through because only one refusal was ordered.
  devServer().moods.refuse(503, { path: '/registration-form', times: 1 })
  press('提交报名')
  await screen.findByText(/报名表加载失败/)
  expect(sent()).toEqual([])
  press('提交报名')
  await waitFor(() => expect(onChanged).toHaveBeenCalledWith(expect.objectContaining({ state: 'joined' })))
  expect(sent()[0]?.body).toMatchObject({ real_name: '林远航', answers: { blood: 'O' }, waiver_agreed: true })
})

test('who has agreed to the new waiver stays agreed when a slow answer brings it once more', async () => {
  await signIn(LINYUAN)
  await open('event-badain', 'K7QM2X')
  const form = devServer().state.registrations.forms['event-badain']
  if (!form) throw new Error('The event has no form')
  press('报名')
  fill('你的保险公司和保单号', await screen.findByLabelText('你的保险公司和保单号').then(() => '平安 A-1'))
  form.waiver = { text: '夜间有穿越路段。', version: '2' }
  // Holds the look that submitting takes at the form. The second hold is set up only after this
  // request has arrived, so that it catches the next one and not the same.
  const first = devServer().moods.hold({ path: '/registration-form' })
  press('提交报名')
  await first.arrived
  const second = devServer().moods.hold({ path: '/registration-form' })
  first.letGo()
  await screen.findByText(/更新了《参与须知与免责声明》/)
  await second.arrived
  const agreement = () => screen.getByRole('checkbox', { name: /已阅读并同意/ })
  // The user agrees while the second answer, with the same version '2', is still held back. When
  // it arrives it must not clear the box.
  fireEvent.click(agreement())
  second.letGo()
  // The late answer changes nothing that could be waited for, so the test gives it 100 ms to be
  // handled. A check right away could pass before it had any effect.
  await act(() => new Promise((resolve) => setTimeout(resolve, 100)))
  expect(agreement().getAttribute('aria-checked')).toBe('true')
})

test('a refusal that comes when the form is closed is told all the same', async () => {
  await signIn(LINYUAN)
  await open('event-badain', 'K7QM2X')
  press('报名')
  fill('你的保险公司和保单号', await screen.findByLabelText('你的保险公司和保单号').then(() => '平安'))
  const answer = devServer().moods.hold({ path: '/registration', method: 'POST' })
  // The limit drops after the form has loaded, so the page can't know of it and the refusal comes
  // from the server, by which time the sheet is closed. With no form left to show it, the dialog
  // has to.
  Object.assign(devServer().state.events.get('event-badain')?.registration ?? {}, { limit: 1 })
  press('提交报名')
  await answer.arrived
  press('关闭表单')
  answer.letGo()
  await waitFor(() => expect(useDialogStore.getState().queue[0]).toMatchObject({ title: '报名没有成功' }))
})

/**
 * The bar as a page uses it: the event comes from a question that can be asked again, and
 * `onChanged` feeds a new registration back into what is shown. Tests that need the page to hear
 * of a change by itself use this and not `open`.
 */
function EventPage({ eventId }: { eventId: string }) {
  const { shown, onChanged } = useRegistrationChange(useQuestion(publicEventOf(eventId, useSignedInUser()), ''))
  return shown ? (
    <RegistrationActionBar
      kind="race"
      targetId={shown.eventId}
      title={shown.name}
      subtitle={null}
      registration={shown.registration}
      inviteCode="K7QM2X"
      page="/"
      fallback={{ title: '' }}
      onChanged={onChanged}
      onOpenTrip={() => {}}
    />
  ) : null
}

test('who leaves the page while the form is on its way, and opens both again, finds the form closed once it has arrived', async () => {
  await signIn(LINYUAN)
  const { unmount } = render(<EventPage eventId="event-badain" />)
  fireEvent.click(await screen.findByRole('button', { name: '报名' }))
  fill('你的保险公司和保单号', await screen.findByLabelText('你的保险公司和保单号').then(() => '平安'))
  // Set up only now that the form is open, so it catches the look taken on submitting and not the
  // first loading.
  const lastLook = devServer().moods.hold({ path: '/registration-form' })
  press('提交报名')
  await lastLook.arrived
  // The submission must outlive the component that began it: the page mounted next finds it still
  // running, with the button saying so.
  unmount()

  render(<EventPage eventId="event-badain" />)
  fireEvent.click(await screen.findByRole('button', { name: '报名' }))
  await screen.findByRole('button', { name: '提交中…' })
  lastLook.letGo()
  await waitFor(() => expect(useDialogStore.getState().queue[0]).toMatchObject({ title: '报名成功' }))
  // The pattern covers both labels of the button, the idle and the busy one, so its absence means
  // that the form has closed and not merely changed state.
  await waitFor(() => expect(screen.queryByRole('button', { name: /^提交/ })).toBeNull())
})

const dialog = () => useDialogStore.getState().queue[0]
const profile = () => devServer().state.registrations.profileOf('user-linyuan')

/**
 * Waits until the name from the profile is in its field, so that a test starts typing only after
 * the form has been filled.
 */
async function openForm(eventId: string) {
  await signIn(LINYUAN)
  render(<EventPage eventId={eventId} />)
  fireEvent.click(await screen.findByRole('button', { name: '报名' }))
  await waitFor(() => expect(screen.getByLabelText('姓名')).toHaveProperty('value', '林远'))
}

// Each row tells what the user does after the answer was lost, and whether the success dialog must
// then warn that the organiser may hold the earlier content.
test.each<[string, () => unknown, boolean]>([
  ['as it was', () => press('提交报名'), false],
  [
    'left alone until the network returns',
    () => act(async () => void window.dispatchEvent(new Event('online'))),
    false,
  ],
  [
    'as it was, in a form that is opened again without network',
    async () => {
      // The form can't load while the network is away, so the reopened sheet has no fields.
      // askAgain then stands for the moment when the questions are asked anew.
      devServer().moods.unreachable()
      press('关闭表单')
      await waitFor(() => expect(screen.queryByLabelText('姓名')).toBeNull())
      press('报名')
      await screen.findByText('报名表没有加载出来')
      devServer().moods.calm()
      await act(() => askAgain())
    },
    false,
  ],
  [
    'corrected',
    () => {
      fill('联系人电话', '13711112222')
      press('提交报名')
    },
    true,
  ],
  [
    'corrected, and not sent yet when the page hears of the first',
    () => {
      // The correction is typed but never submitted, so the page learns of the first registration,
      // which holds the old number.
      fill('联系人电话', '13711112222')
      return act(() => askAgain())
    },
    true,
  ],
  [
    'corrected, and put aside when the page hears of the first',
    () => {
      // The same, with the sheet closed: a correction that was put aside still counts as a
      // difference from what was sent.
      fill('联系人电话', '13711112222')
      press('关闭表单')
      return act(() => askAgain())
    },
    true,
  ],
])('a registration whose answer was lost, %s', async (_, goOn, mayBeEarlier) => {
  const { moods } = devServer()
  await openForm('event-kumtag')
  fireEvent.click(screen.getByRole('checkbox', { name: /仅用于为我办理/ }))
  fill('联系人电话', '13733334444')
  // The registration reaches the server but its answer doesn't come back, and the event page can't
  // be read either. Without the second line the page could find out at once that the user is
  // registered, and there would be no error to go on from.
  moods.loseAnswer({ path: '/registration', method: 'POST' })
  moods.unreachable({ path: '/public-events' })
  press('提交报名')
  await screen.findByText('网络不好，请稍后重试。')
  moods.calm()
  await goOn()
  await waitFor(() => expect(dialog()).toMatchObject({ title: '报名成功' }))
  // The warning belongs to the corrected rows alone. Where nothing was changed, the content that
  // the server holds is what the user sees, whichever attempt got through.
  expect(dialog()?.message?.includes('组织方收到的可能是之前提交的内容，请联系组织方更正。')).toBe(mayBeEarlier)
  await waitFor(() => expect(screen.queryByLabelText('联系人电话')).toBeNull())
  // Success can be noticed by the submission and by the page asking again, yet the user must be
  // told of it once.
  expect(useDialogStore.getState().queue).toHaveLength(1)
})

test.each<[string, () => unknown, string | null]>([
  [
    'an ID number that was deleted elsewhere stays deleted',
    () => devServer().state.registrations.saveProfile('user-linyuan', { id_no: null }),
    null,
  ],
  [
    'a profile that cannot be read once more hinders nobody',
    () => devServer().moods.refuse(503, { path: '/registration-profile', method: 'GET' }),
    '620982199004121234',
  ],
])('where the organiser gets the same as before: %s', async (_, change, idNo) => {
  await openForm('event-badain')
  // The insurance note is the one thing typed; the fields that came from the profile stay as they
  // were loaded.
  fill('你的保险公司和保单号', '平安')
  // Runs after the form has loaded, so the form still works with the profile as it was before the
  // change.
  change()
  press('提交报名')
  await waitFor(() => expect(dialog()).toMatchObject({ title: '报名成功' }))
  // In the first row null shows that registering hasn't written the old number back. In the second
  // the number is kept although the profile couldn't be read again.
  expect(profile().id_no).toBe(idNo)
})
