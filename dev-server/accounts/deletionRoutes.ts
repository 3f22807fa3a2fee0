/*
 * Lets signed-in users see, confirm and withdraw the deletion of their account. The handlers
 * change the shared Deletions in the server's state and answer with the same status, which is
 * worked out anew from the time of the request. With SMS as the method, a code has to be sent
 * before the deletion can be confirmed.
 */
import type { DevState } from '../state'
import { Refusal } from '../wire/answers'
import { signedIn } from '../wire/routes'
import { optional, record, text } from '../wire/rules'
import type { Account } from './accounts'

const COOLING_DAYS = 7
const DAY_MS = 86_400_000

function statusOf(state: DevState, user: Account) {
  const at = state.deletions.requestedAt(user.id)
  return {
    status: at === null ? 'none' : 'pending',
    requested_at: at === null ? null : new Date(at).toISOString(),
    due_at: at === null ? null : new Date(at + COOLING_DAYS * DAY_MS).toISOString(),
    cooling_days: COOLING_DAYS,
    blockers: state.events.registrationsOf(user.id).map((event) => event.name),
    method: state.deletions.method,
    phone_masked: user.phone.replace(/^(\d{3})\d{4}/, '$1****'),
  }
}

export const deletionRoutes = [
  signedIn('GET /api/v1/mobile/account/deletion', {}, ({ state, user }) => statusOf(state, user)),

  signedIn('POST /api/v1/mobile/account/deletion/send-code', {}, ({ state, user }) => {
    // The route that confirms looks the code up by this same phone.
    state.deletions.codes.send(user.phone)
    return statusOf(state, user)
  }),

  signedIn(
    'POST /api/v1/mobile/account/deletion',
    { body: record({ code: optional(text), password: optional(text) }) },
    ({ state, user, body }) => {
      const { method, codes } = state.deletions
      const given = method === 'sms' ? body.code : body.password
      if (given === undefined || Object.keys(body).length !== 1) {
        // Proof of the wrong kind is refused, and so are both kinds together.
        throw new Refusal(422, `body: this account confirms with ${method === 'sms' ? 'code' : 'password'} alone`)
      }
      // Checked before the code is used, so a refusal here doesn't spend it.
      if (state.events.registrationsOf(user.id).length > 0)
        throw new Refusal(409, '还有报名中或进行中的活动，暂时不能注销。')
      if (method === 'password' && given !== user.password) throw new Refusal(403, '登录密码不正确，请重新输入。')
      if (method === 'sms') {
        try {
          codes.use(user.phone, given)
        } catch {
          throw new Refusal(400, '验证码不正确或已失效，请重新输入。')
        }
      }
      // Asking again keeps the first time, so the due date doesn't move.
      state.deletions.request(user.id)
      return statusOf(state, user)
    },
  ),

  signedIn('DELETE /api/v1/mobile/account/deletion', {}, ({ state, user }) => {
    state.deletions.withdraw(user.id)
    return statusOf(state, user)
  }),
]
