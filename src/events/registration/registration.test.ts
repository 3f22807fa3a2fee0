/*
 * Checks the rules of registering without a server: the bar's texts, what stops a race form from
 * being sent, what a request body holds, and how codes, ID numbers and lists are tidied. Raw
 * objects like the server's mostly go through the real parsers first, so the parsers' defaults are
 * tested along with the rules. Time is fixed at NOW, which the tests of the bar pass in.
 */
import { expect, test } from 'vitest'
import { cleanInviteInput } from './inviteCode'
import { mergePending } from './pendingRegistrations'
import {
  DEFAULT_RACE_FORM,
  fittingAnswers,
  parseRaceForm,
  type RaceFormValues,
  raceFormFor,
  raceFormProblem,
} from './raceForm'
import { normalizeRegistration } from './registration'
import { raceRegistrationBody } from './registrationApi'
import { registrationBar } from './registrationBar'
import { maskIdNo, parseRegistrationProfile } from './registrationProfile'

const NOW = Date.parse('2026-05-02T04:00:00Z')
/**
 * ISO text, as the parser expects it from a server: inHours(36) is 2026-05-03T16:00:00Z, and
 * inHours(-1) falls on 2 May at 03:00 UTC, the day that two rows below expect.
 */
const inHours = (hours: number) => new Date(NOW + hours * 3_600_000).toISOString()

// 36 hours are 1.5 days and read as 2. An end that is an hour past still reads as 1 day while the
// state is "open": the state decides what the bar says, not the clock.
test.each([
  [
    { state: 'open', registration_end_time: inHours(36), participant_limit: 30 },
    'race',
    '报名还剩 2 天 · 限 30 人',
    null,
    '报名',
  ],
  [{ state: 'open', registration_end_time: inHours(-1), taken: 4 }, 'race', '报名还剩 1 天', '已报 4 人', '报名'],
  [{ state: 'open' }, 'explore', '随时出发', '直接加入', '参加'],
  [{ state: 'open', approval_required: true }, 'explore', '随时出发', '报名后由组织方审核', '报名'],
  [{ state: 'invite_required' }, 'race', '报名中', null, '输入邀请码报名'],
  [{ state: 'login_required' }, 'race', '报名中', '登录后报名', '登录 / 注册'],
  [{ state: 'joined' }, 'race', '你已加入', '赛段、成绩都在赛事主页', '查看行程'],
  [{ state: 'joined' }, 'explore', '你已加入', '点上面的路线出发', null],
  [{ state: 'rejected' }, 'race', '报名未通过', '可以联系组织方了解原因', null],
  [{ state: 'not_open' }, 'race', ' 开始报名', null, '未开始'],
  [{ state: 'full', participant_limit: 8 }, 'race', '名额已满', '限 8 人', null],
  [{ state: 'closed', registration_end_time: inHours(-1) }, 'race', '报名已截止', '5月2日截止', null],
  [{ state: 'pending', submitted_at: inHours(-1) }, 'explore', '已报名 · 等待审核', '5月2日 提交', '取消报名'],
  [{ state: 'ended' }, 'race', '活动已结束', null, null],
] as const)('the bar for %o of a %s: %s', (registration, kind, title, body, label) => {
  const bar = registrationBar(normalizeRegistration(registration), { now: NOW, kind })
  expect(bar).toMatchObject({ title, body, label })
})

test('a demo event is joined without a form, and an unknown state shows no bar', () => {
  const of = (state: string) =>
    registrationBar(normalizeRegistration({ state, taken: 9 }), { now: NOW, kind: 'race', demo: true })
  expect(of('open')).toMatchObject({ action: 'demo_join', body: '不用填报名信息 · 已加入 9 人' })
  expect(of('login_required')).toMatchObject({ action: 'login', body: '登录后一键加入' })
  expect(of('joined')?.action).toBe('trip')
  // normalizeRegistration keeps a state it doesn't know, so the null comes from registrationBar
  // itself.
  expect(of('on_the_moon')).toBeNull()
})

/**
 * Passes the default form as it is; each row below spoils one value or changes the form, so the
 * problem reported can come from nothing else.
 */
const COMPLETE: RaceFormValues = {
  realName: '苏禾',
  idNo: '620982199004121234',
  idConsent: true,
  emergencyName: '苏父',
  emergencyPhone: '13900002222',
  vehicleType: '',
  navigator: '',
  teamName: '',
  groupName: '',
  answers: {},
  insuranceNote: '',
  waiverAgreed: true,
}

/**
 * Parts that aren't named keep their usual level: with `id_no` off, the emergency contact is still
 * required.
 */
const part = (level: object) => parseRaceForm({ fields: level })
const asking = (question: object) => parseRaceForm({ questions: [{ id: 'q', title: '血型', ...question }] })

// An optional ID number still needs consent once it is typed; with the part off it needs none.
// Without groups, raceFormFor turns a required group request off. The default form has no waiver
// text, yet the last row is stopped: raceFormProblem looks at the flag alone, and it is the form
// hook that sets it for an empty text.
test.each<[string | null, object, Partial<RaceFormValues>]>([
  [null, DEFAULT_RACE_FORM, {}],
  ['请填姓名', DEFAULT_RACE_FORM, { realName: ' ' }],
  ['请填身份证号', DEFAULT_RACE_FORM, { idNo: '12345' }],
  ['请先同意身份证号的用途', part({ id_no: 'optional' }), { idConsent: false }],
  [null, part({ id_no: 'off' }), { idConsent: false }],
  ['请填紧急联系人电话', DEFAULT_RACE_FORM, { emergencyPhone: '1390' }],
  ['请选想报的组别', part({ group_request: 'required' }), {}],
  [null, raceFormFor(part({ group_request: 'required' }), []), {}],
  ['请回答「血型」', asking({ kind: 'multi', required: true }), { answers: { q: [] } }],
  ['请回答「血型」', asking({ kind: 'text', required: 1 }), { answers: { q: '  ' } }],
  [null, asking({ kind: 'text', required: true }), { answers: { q: 'O' } }],
  ['请填你的保险公司和保单号', parseRaceForm({ insurance: 'self' }), {}],
  ['请先阅读并同意参与须知与免责声明', DEFAULT_RACE_FORM, { waiverAgreed: false }],
])('what keeps a registration from being sent: %s', (problem, form, values) => {
  expect(raceFormProblem(form as typeof DEFAULT_RACE_FORM, { ...COMPLETE, ...values })).toBe(problem)
})

test('answers to what is no longer asked are left out', () => {
  const question = (id: string, kind: string, options: string[]) => ({ id, title: id, kind, options })
  const form = parseRaceForm({
    questions: [question('a', 'single', ['x']), question('b', 'multi', ['y']), question('c', 'text', [])],
  })
  // "a" has lost the option that was chosen and becomes an empty text, which a required question
  // counts as unanswered. "d" has no question and goes altogether.
  expect(fittingAnswers(form, { a: 'gone', b: ['y', 'gone'], c: 'O', d: 'x' })).toEqual({ a: '', b: ['y'], c: 'O' })
})

test('an organiser gets nothing of a part that the form leaves out', () => {
  const profile = parseRegistrationProfile({ real_name: ' 苏禾 ', id_no: '620982', plate_no: '甘F', navigator: '林远' })
  const form = part({ id_no: 'off', vehicle: 'off', navigator: 'optional' })
  const input = {
    idNoConsent: true,
    answers: {},
    insuranceNote: '平安',
    waiverAgreed: true,
    groupName: '',
    saveProfile: false,
  }
  // The consent was given, but goes out as false because the ID number isn't asked for. The
  // insurance note is dropped since a form that names no insurance falls back to "organizer".
  expect(raceRegistrationBody(form, { profile, ...input })).toMatchObject({
    real_name: '苏禾',
    id_no: null,
    id_no_consent: false,
    plate_no: null,
    navigator: '林远',
    insurance_note: null,
    invite_code: null,
  })
})

test('invite codes as they are typed, ID numbers as they are shown', () => {
  expect(['k7qm 2x-01', 'ioabcdefgh'].map(cleanInviteInput)).toEqual(['K7QM2X', 'ABCDEF'])
  // Up to eight characters nothing is shown; from nine on, four stay at each end. A number that is
  // masked already comes out unchanged.
  const masked = ['12345678', '123456789', '620982199004121234', '6209**********1234', '  '].map(maskIdNo)
  expect(masked).toEqual(['********', '1234*6789', '6209**********1234', '6209**********1234', ''])
})

test('what waits for a decision is listed by its start', () => {
  const entry = (id: string, startTime: string | null) =>
    ({ id, startTime }) as Parameters<typeof mergePending>[0][number]
  const merged = mergePending([entry('race', '2026-05-05')], [entry('any', null), entry('explore', '2026-05-01')])
  expect(merged.map(({ id }) => id)).toEqual(['explore', 'race', 'any'])
})
