/*
 * Takes a report from a member of the group and stores it with the sender's id.
 */
import { Refusal } from '../wire/answers'
import { signedIn } from '../wire/routes'
import { report } from './report'

const ABOUT_A_MESSAGE = ['message_id', 'message_seq', 'content', 'reported_user_id', 'reported_name'] as const

export const reportRoutes = [
  signedIn('POST /api/v1/mobile/reports', { body: report }, ({ state, user, body }) => {
    const given = ABOUT_A_MESSAGE.filter((key) => body[key] !== undefined).length
    // A message needs all five keys and a group none, so three of them are refused for both. Null
    // counts as given.
    if (given !== (body.target_type === 'chat_message' ? ABOUT_A_MESSAGE.length : 0)) {
      throw new Refusal(422, `body: these belong to a message, all of them: ${ABOUT_A_MESSAGE.join(', ')}`)
    }
    // Called only for its refusal, so it must come before the report is stored.
    state.groups.forMember(body.im_group_id, user)
    state.reports.push({ ...body, by: user.id })
    return { message: '已收到举报，我们会在 24 小时内处理。' }
  }),
]
