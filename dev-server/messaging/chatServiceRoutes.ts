/*
 * Gives the browser access to ChatService over HTTP. A phone first registers with a signature and
 * gets a key and a cursor; the key then stands for the user in the other calls, in place of the
 * usual sign-in. With the cursor it asks for news again and again, each answer bringing the next
 * cursor.
 */
import { Refusal } from '../wire/answers'
import { open } from '../wire/routes'
import { flag, record, text, whole } from '../wire/rules'
import { APP_ID } from './groupRoutes'

// What the browser's side of our own chat service talks to. No part of the product's API.

const keyOf = (query: URLSearchParams) => query.get('phone') ?? ''

export const chatServiceRoutes = [
  open(
    'POST /api/chat-service/phones',
    { body: record({ app: whole(1), user: text, signature: text }) },
    ({ state, body }) => {
      if (body.app !== APP_ID || !state.groups.isSignedFor(body.signature, body.user)) {
        throw new Refusal(403, '消息服务不认识这个签名。')
      }
      // The cursor marks the present end of the log, so news brings only what is said later. Older
      // messages come from the conversations and messages routes.
      return { phone: state.chat.logIn(body.user), cursor: state.chat.cursor() }
    },
  ),
  open('DELETE /api/chat-service/phones', { query: ['phone'] }, ({ state, query }) => {
    state.chat.logOut(keyOf(query))
    return {}
  }),
  open('GET /api/chat-service/news', { query: ['phone', 'after'] }, ({ state, query }) =>
    state.chat.news(keyOf(query), query.get('after') ?? ''),
  ),
  open('GET /api/chat-service/conversations', { query: ['phone'] }, ({ state, query }) =>
    state.chat.conversationsOf(state.chat.userOf(keyOf(query))),
  ),
  open('GET /api/chat-service/messages/{id}', { query: ['phone', 'before'] }, ({ state, query, params }) => {
    // Two checks in a row: userOf refuses a key that is unknown or ended with 401, then groupFor
    // refuses a group that the user isn't in with 404.
    const { id } = state.chat.groupFor(state.chat.userOf(keyOf(query)), params.id ?? '')
    // A missing `before` becomes 0 and then undefined, which makes page return the newest
    // messages. With 31 it returns numbers 16 to 30.
    return state.chat.page(id, Number(query.get('before')) || undefined)
  }),
  open(
    'POST /api/chat-service/messages/{id}',
    { query: ['phone'], body: record({ id: text, text }) },
    ({ state, query, params, body }) => state.chat.send(keyOf(query), { groupId: params.id ?? '', ...body }),
  ),
  open('POST /api/chat-service/read/{id}', { query: ['phone'] }, ({ state, query, params }) => {
    state.chat.markRead(state.chat.userOf(keyOf(query)), params.id ?? '')
    return {}
  }),
  open(
    'POST /api/chat-service/muted/{id}',
    { query: ['phone'], body: record({ muted: flag }) },
    ({ state, query, params, body }) => {
      state.chat.mute(state.chat.userOf(keyOf(query)), params.id ?? '', body.muted)
      return {}
    },
  ),
]
