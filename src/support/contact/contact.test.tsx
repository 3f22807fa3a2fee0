// @vitest-environment happy-dom
import { cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { usePrivacyStore } from '@/consent/privacyStore'
import { useAuthStore } from '@/session/authStore'
import { useDialogStore } from '@/ui/dialogs/dialogs'
import { LINYUAN, SUHE, signIn } from '../../../test/accounts'
import { devServer } from '../../../test/devServer'
import { writeText } from '../../../test/platform/files'
import { submitFeedback } from './contactApi'
import { feedbackError, isMobilePhone, leadError, prefillPhone, upcomingMonths } from './contactForms'
import { feedbackForm, leadForm, openContact, openHostEvent, useContactStore } from './contactStore'
import { modelName } from './deviceInfo'
import { ContactSheet } from './sheet/ContactSheet'
import { preparedScreenshots } from './sheet/screenshots'

/** Three large screenshots, which the phone makes smaller when it is told to. */
const phone = vi.hoisted(() => ({ prepare: () => {}, isReady: Promise.resolve() }))
// Vitest moves these mocks above the imports, which is why the phone object they share comes from
// vi.hoisted.
vi.mock('@/platform/pictures/photoPicker', () => ({
  pickPhotos: async () => ['a', 'b', 'c'].map((name) => ({ place: `${name}.png`, width: 1440, height: 3200 })),
}))
// Holds each picture back until phone.isReady resolves, then writes a small file under the new
// name: "a.png" gives "a.jpg". The size fits a height of 2048, as 1440 × 2048 / 3200 is about 922.
vi.mock('@/platform/pictures/jpeg', () => ({
  encodeJpeg: async (place: string) => {
    await phone.isReady
    const small = place.replace('png', 'jpg')
    await writeText(small, 'small')
    return { place: small, width: 922, height: 2048 }
  },
}))

const server = devServer()
const press = (name: string | RegExp) => fireEvent.click(screen.getByRole('button', { name }))
const field = (label: string) => screen.getByLabelText(label) as HTMLInputElement
const type = (label: string, text: string) => fireEvent.change(field(label), { target: { value: text } })

// The stores and both forms live outside the components, so unmounting doesn't empty them. Passing
// true replaces the whole state instead of merging into it, and the forms are dropped one by one.
beforeEach(() => {
  server.state.reset()
  server.moods.calm()
  usePrivacyStore.setState({ status: 'agreed' })
  useAuthStore.setState({ ...useAuthStore.getInitialState(), isHydrated: true }, true)
  useContactStore.setState(useContactStore.getInitialState(), true)
  for (const form of [leadForm, feedbackForm]) form.drop()
})
afterEach(cleanup)

// Follows a guest's text through the sign-in. Nothing here opens the sheet a second time: the
// contact store has put the request aside and opens it again when a session appears.
test('what a guest wrote is still there after the sign-in, and is sent once', async () => {
  render(<ContactSheet />)
  openContact('feedback', 'app-profile')
  await screen.findByText('每一条我们都会看')
  press('产品缺陷')
  type('描述', '过点以后没有响，已经试了三次。')
  press('登录后提交')
  expect(useContactStore.getState().request).toBeNull()

  await signIn(LINYUAN)
  await screen.findByText('我的反馈')
  expect(field('描述').value).toBe('过点以后没有响，已经试了三次。')
  // The guest left the contact field alone, so it takes the number of the account that has just
  // signed in.
  expect(field('联系方式').value).toBe(LINYUAN)
  press('提交')
  await screen.findByText('已收到，谢谢你')
  const [sent] = server.state.feedback.all
  expect(sent).toMatchObject({ userId: 'user-linyuan', category: 'bug', fields: { device_model: 'Xiaomi 23127PN0CC' } })

  press('知道了')
  openContact('feedback', 'app-profile')
  await screen.findByText('每一条我们都会看')
  // A form that was sent starts empty the next time; only unsent text is kept.
  expect(field('描述').value).toBe('')
})

test('feedback waits for its screenshots, and the next user of the phone sees nothing of it', async () => {
  // The executor runs at once, so phone.prepare is already the resolver when the pictures are
  // picked.
  phone.isReady = new Promise((ready) => {
    phone.prepare = ready
  })
  await signIn(LINYUAN)
  render(<ContactSheet />)
  openContact('feedback', 'app-profile')
  await screen.findByText('每一条我们都会看')
  type('描述', '过点以后没有响，已经试了三次。')
  press('添加截图')
  // All three pictures can be seen and removed while their smaller copies are still being made.
  expect(await screen.findAllByRole('button', { name: '删掉这张截图' })).toHaveLength(3)
  const isSent = vi.fn()
  const prepared = preparedScreenshots().then((places) => isSent(places))
  // Gives a promise that resolves too early the time to show itself; without this pause the next
  // check would prove nothing.
  await new Promise((later) => setTimeout(later, 50))
  expect(isSent).not.toHaveBeenCalled()
  // The promise stays resolved after this, so later tests don't have to reset it.
  phone.prepare()
  await prepared
  expect(isSent).toHaveBeenCalledWith(['a.jpg', 'b.jpg', 'c.jpg'])

  await useAuthStore.getState().logout()
  await waitFor(() => expect(field('描述').value).toBe(''))
  expect(screen.queryByRole('button', { name: '删掉这张截图' })).toBeNull()
})

test('an enquiry begins with what the user came for, and only with that', async () => {
  render(<ContactSheet />)
  openHostEvent('app-profile')
  await screen.findByText('想办什么')
  // Switching tabs changes only the tab of the request, so the intent it was opened with is still
  // there on the way back.
  fireEvent.click(screen.getByRole('tab', { name: '反馈问题' }))
  fireEvent.click(screen.getByRole('tab', { name: '合作咨询' }))
  await screen.findByText('想办什么')
  useContactStore.getState().close()
  openContact('lead', 'app-tools')
  // This request carries no intent, so the form asks for one and the questions about an event stay
  // away.
  await screen.findByText('我想')
  expect(screen.queryByText('想办什么')).toBeNull()
})

test('a hotel’s login page takes no feedback, and another user finds none of it', async () => {
  await signIn(LINYUAN)
  render(<ContactSheet />)
  openHostEvent('app-event-detail')
  await screen.findByText('想办什么')
  // From here on a foreign page answers in the server's place. The enquiry must not pass as sent:
  // the user reads that there is no network, and the text stays in the form.
  server.moods.loginPage()
  fireEvent.click(screen.getByRole('checkbox'))
  type('补充说明', '想在敦煌办一场。')
  press('提交')
  await screen.findByText('网络不通，联网后再试。')
  expect(field('补充说明').value).toBe('想在敦煌办一场。')

  server.moods.calm()
  // The second account signs in without a logout in between, and the form must still change hands:
  // the text goes and the other phone number comes in.
  await signIn(SUHE)
  await waitFor(() => expect(field('补充说明').value).toBe(''))
  expect(field('手机号').value).toBe(SUHE)
})

test('an answer that comes late belongs to its own form', async () => {
  await signIn(LINYUAN)
  render(<ContactSheet />)
  openHostEvent('app-profile')
  await screen.findByText('想办什么')
  fireEvent.click(screen.getByRole('checkbox'))
  // The enquiry is still waiting for its answer when the user moves on to the feedback form.
  const answer = server.moods.hold({ path: '/leads' })
  press('提交')
  openContact('feedback', 'app-profile')
  await screen.findByText('每一条我们都会看')
  answer.letGo()
  // Waiting for busy to end proves that the answer has been dealt with. Only then does the missing
  // thank-you text mean something: noteArrival ignores an answer whose tab is no longer the open
  // one.
  await waitFor(() => expect(leadForm.getState().busy).toBe(false))
  expect(server.state.feedback.leads).toHaveLength(1)
  expect(screen.queryByText(/^已收到/)).toBeNull()
})

test('who closed the sheet too early hears that nothing was sent, and finds the text again', async () => {
  await signIn(LINYUAN)
  render(<ContactSheet />)
  openContact('feedback', 'app-profile')
  await screen.findByText('每一条我们都会看')
  press('产品缺陷')
  type('描述', '过点以后没有响，已经试了三次。')
  // Limited to POST because submitFeedback first reads the list from the same path, and that
  // request has to get through.
  server.moods.refuse(503, { path: '/feedback', method: 'POST' })
  const answer = server.moods.hold({ path: '/feedback', method: 'POST' })
  press('提交')
  // Closing the sheet before the request has reached the server would test a different case.
  await answer.arrived
  useContactStore.getState().close()
  answer.letGo()
  // With the sheet gone, the failure has to be told in a dialog.
  await waitFor(() => expect(useDialogStore.getState().queue[0]?.title).toBe('没有提交成功'))
  openContact('feedback', 'app-profile')
  await waitFor(() => expect(field('描述').value).toBe('过点以后没有响，已经试了三次。'))
})

/**
 * A form without faults, from which each row below breaks one rule. The space and the hyphen in
 * the phone number show that both are ignored.
 */
const LEAD = {
  contactName: '林远',
  phone: '138 0000-0001',
  intent: 'other' as const,
  activityType: null,
  expectedSize: null,
  expectedMonth: null,
  organization: '',
  message: '',
  consent: true,
}
/**
 * The content has exactly 10 characters, the shortest that passes.
 */
const FEEDBACK = {
  category: 'bug' as const,
  content: '一二三四五六七八九十',
  screenshots: [],
  contact: '',
  includeDevice: true,
}

// The errors are worked out while the table is built, before beforeEach runs, which works because
// both checks depend on nothing but their argument. The content with nine characters is 12 long
// with its spaces, so it fails only because it is trimmed first.
test.each([
  [leadError(LEAD), null],
  [leadError({ ...LEAD, contactName: ' ' }), '请填写称呼'],
  [leadError({ ...LEAD, phone: '12800000001' }), '请填写正确的手机号'],
  [leadError({ ...LEAD, intent: null }), '请选择「我想」'],
  [leadError({ ...LEAD, consent: false }), '请先阅读并同意隐私政策'],
  [feedbackError(FEEDBACK), null],
  [feedbackError({ ...FEEDBACK, category: null }), '请选择类型'],
  [feedbackError({ ...FEEDBACK, content: '  一二三四五六七八九 ' }), '描述至少写 10 个字'],
  [feedbackError({ ...FEEDBACK, content: '字'.repeat(1001) }), '描述最多 1000 个字'],
])('what a form still lacks: %s', (found, expected) => {
  expect(found).toBe(expected)
})

test('phone numbers, months and device names', () => {
  expect(isMobilePhone('138000000011')).toBe(false)
  expect([prefillPhone('phone', '+86 138 0000 0001'), prefillPhone('email', '13800000001')]).toEqual([
    '13800000001',
    '',
  ])
  // Starts on the last day of December, so the second month has to move into the next year.
  expect(upcomingMonths(new Date(2026, 11, 31).getTime(), 2)).toEqual([
    { key: '2026-12', label: '2026 年 12 月' },
    { key: '2027-01', label: '2027 年 1 月' },
  ])
  // A model that already begins with its maker, in whatever case, doesn't get it twice, and a
  // blank model gives null.
  expect([modelName('HUAWEI', 'huawei P60'), modelName('vivo', 'V2309A'), modelName('x', ' ')]).toEqual([
    'huawei P60',
    'vivo V2309A',
    null,
  ])
})

// The words are shorter than the form would allow; submitFeedback doesn't check that, its callers
// do.
test('feedback that was refused is not taken for what had the same words last week', async () => {
  await signIn(LINYUAN)
  const token = useAuthStore.getState().session?.accessToken ?? ''
  const form = { category: 'bug' as const, content: '闪退', screenshots: [], contact: '', includeDevice: false }
  const device = { appVersion: '1.18.0', platform: 'android', osVersion: '14', deviceModel: 'X' } as const
  const send = () => submitFeedback(token, form, { source: 'app-profile', device, eventId: null, trackId: null })
  // Leaves an entry with the same category and words on the server, which the later sends must not
  // mistake for their own.
  await send()
  server.moods.refuse(503, { path: '/feedback', method: 'POST' })
  await expect(send()).rejects.toThrow()
  server.moods.calm()

  // One whose answer was lost is there once, however often it is sent.
  server.moods.loseAnswer({ path: '/feedback', method: 'POST', times: 1 })
  await send()
  // One POST for each send. The second was refused, so the third finds only the first entry, which
  // it knows by its id, and posts again. When that answer is lost, the new id in the list proves
  // the arrival and no fourth POST follows.
  expect(server.state.requestsTo('/feedback').filter(({ method }) => method === 'POST')).toHaveLength(3)
})
