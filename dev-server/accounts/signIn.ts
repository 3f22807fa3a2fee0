/*
 * Signs users in by password, by SMS code or by refresh token, and tells them who they are. Both
 * ways of logging in first find the account and then issue tokens for it, so they answer alike.
 * The rules check a body's form; whether its values are right is for the accounts to decide.
 */
import { open, signedIn } from '../wire/routes'
import { anyText, matching, oneOf, record, text } from '../wire/rules'
import { userRecord } from './accounts'

const clientType = oneOf('mobile')

export const signInRoutes = [
  open(
    'POST /api/v1/auth/login',
    { body: record({ identity: anyText, password: anyText, client_type: clientType }) },
    ({ state, body }) => state.accounts.issueTokens(state.accounts.logIn(body.identity, body.password)),
  ),
  open('POST /api/v1/auth/sms/send-code', { body: record({ phone: text }) }, ({ state, body }) =>
    state.accounts.sendCode(body.phone),
  ),
  open(
    'POST /api/v1/auth/sms/login',
    { body: record({ phone: text, code: matching(/^\d{6}$/, 'six digits'), client_type: clientType }) },
    ({ state, body }) => state.accounts.issueTokens(state.accounts.logInWithCode(body.phone, body.code)),
  ),
  open('POST /api/v1/auth/refresh', { body: record({ refresh_token: text }) }, ({ state, body }) =>
    state.accounts.refresh(body.refresh_token),
  ),
  signedIn('GET /api/v1/users/me', {}, ({ user }) => userRecord(user)),
]
