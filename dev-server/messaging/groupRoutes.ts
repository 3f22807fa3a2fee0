/*
 * Answers the app's chat requests: it opens a session with the user's groups and a new signature,
 * shows one group, lets its owner manage it, and creates a group for an event that lacks one.
 * Membership and the groups themselves are kept by `state.groups`; the functions here turn its
 * objects into records for the wire. The detail record is built on the summary, so a field added
 * to the summary shows up in both.
 */
import type { Account } from '../accounts/accounts'
import { DAY_MS } from '../events/catalogue'
import type { DevState } from '../state'
import { Refusal } from '../wire/answers'
import { signedIn } from '../wire/routes'
import { anyText, nullable, oneOf, record } from '../wire/rules'
import { ANNOUNCEMENT_MAX, type Group } from './groups'

export const APP_ID = 1400000001

const SESSION_LASTS_MS = 7 * DAY_MS

/**
 * Refuses with 404 when the group's event is gone, since `groups.event` throws. Somebody who isn't
 * on the list counts as a plain member.
 */
function groupRecord(state: DevState, group: Group, user: Account) {
  const { groups } = state
  return {
    im_group_id: group.id,
    kind: 'race_event',
    kind_label: '活动群',
    name: group.name,
    biz_type: 'race_event',
    event_id: group.eventId,
    event_status: groups.event(group.eventId).status,
    readonly: groups.isReadonly(group),
    member_count: group.people.length,
    my_role: groups.memberOf(group, user.id)?.role ?? 'member',
  }
}

function detailRecord(state: DevState, group: Group, { user, origin }: { user: Account; origin: string }) {
  // Three fields of the summary are dropped by naming them here; the rest goes on into the detail.
  const { kind: _, biz_type: __, event_status: ___, ...summary } = groupRecord(state, group, user)
  return {
    ...summary,
    announcement: group.announcement,
    announcement_max: ANNOUNCEMENT_MAX,
    muted_all: group.mutedAll,
    can_manage: summary.my_role === 'owner',
    joined_count: group.people.filter(({ joined }) => joined).length,
    members: group.people.map((person) => {
      // The crew and the filling drivers have ids that `peopleOf` makes up, such as
      // `event-yadan-crew-0`. Without a profile, a person keeps the nickname from the list and has
      // no avatar.
      const account = state.accounts.byId(person.userId)
      const profile = account && state.profiles.record(account, origin)
      return {
        user_id: person.userId,
        nickname: profile?.display_nickname ?? person.nickname,
        avatar: profile?.avatar ?? null,
        role: person.role,
        role_label: person.roleLabel,
        service_role: person.serviceRole,
        joined: person.joined,
      }
    }),
  }
}

const management = record({
  action: oneOf('announcement', 'mute_all', 'unmute_all', 'sync'),
  text: nullable(anyText),
})

export const groupRoutes = [
  signedIn('GET /api/v1/mobile/chat/session', {}, ({ state, user }) => {
    // Counted before `enter`, which may add the user to more groups. With one group before and two
    // after, the chat is touched; counted afterwards, the numbers would be equal and it never
    // would be.
    const known = state.groups.of(user.id).length
    const groups = state.groups.enter(user)
    if (groups.length > known) state.chat.touch()
    return {
      enabled: true,
      message: null,
      sdk_app_id: APP_ID,
      user_id: user.id,
      user_sig: state.groups.sign(user.id),
      expires_at: new Date(Date.now() + SESSION_LASTS_MS).toISOString(),
      groups: groups.map((group) => groupRecord(state, group, user)),
      creatable: state.groups.creatableFor(user).map((event) => ({
        event_id: event.id,
        name: event.name,
        member_count: event.registration.taken,
      })),
    }
  }),

  signedIn('GET /api/v1/mobile/chat/groups/{id}', {}, ({ state, user, origin, params }) =>
    detailRecord(state, state.groups.forMember(params.id ?? '', user).group, { user, origin }),
  ),

  signedIn(
    'POST /api/v1/mobile/chat/groups/{id}/manage',
    { body: management },
    ({ state, user, origin, params, body }) => {
      // Refuses with 404 before the role is looked at, so an outsider gets the same answer as for
      // an unknown group.
      const { group, me } = state.groups.forMember(params.id ?? '', user)
      if (me.role !== 'owner') throw new Refusal(403, '只有活动负责人能管理这个群。')
      // Both sides must agree: "announcement" needs a text, and the other actions need null. A
      // mute with a text is refused just like an announcement without one.
      if ((body.action === 'announcement') !== (body.text !== null)) {
        throw new Refusal(422, 'body.text: it belongs to "announcement", and to nothing else')
      }
      if (body.text !== null) {
        // Spreading counts code points, so a simple emoji takes one of the places, where `length`
        // would count two.
        if ([...body.text].length > ANNOUNCEMENT_MAX) throw new Refusal(422, `群公告最多 ${ANNOUNCEMENT_MAX} 个字`)
        // This is the stored group itself, so the change holds for later requests without a
        // separate save.
        group.announcement = body.text
      } else if (body.action === 'sync') {
        // The last one has never opened the app.
        for (const person of group.people.slice(0, -1)) person.joined = true
      } else group.mutedAll = body.action === 'mute_all'
      return detailRecord(state, group, { user, origin })
    },
  ),

  signedIn('POST /api/v1/mobile/chat/events/{id}/group', {}, ({ state, user, params }) => {
    // Looking only among the creatable events covers both reasons for a refusal. It also keeps
    // `create` from replacing a group that exists, with its announcement and `joined` marks.
    const event = state.groups.creatableFor(user).find(({ id }) => id === params.id)
    if (!event) throw new Refusal(409, '这场活动已经有群了，或者你不是它的负责人。')
    const group = state.groups.create(event.id)
    return { im_group_id: group.id, message: `「${event.name}」的群建好了，名单上的人打开「消息」就会进群。` }
  }),
]
