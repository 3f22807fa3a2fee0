/*
 * Checks how loosely typed answers about public events become values that the pages can show, and
 * how failures are worded. The first tests feed the normalizers by hand with missing, mistyped and
 * surplus values. The later ones send real requests to the dev server, which can be told to refuse
 * them.
 */
import { expect, test } from 'vitest'
import { devServer } from '../../test/devServer'
import {
  fetchPublicEventDetail,
  fetchPublicEvents,
  normalizePublicEvent,
  normalizePublicEventDetail,
} from './publicEvents'
import { normalizeRegistration } from './registration/registration'

test('a public event: ids and counts are converted, an unfit limit is none', () => {
  // Counts and limits are read differently: the text '12' becomes the number 12, while the limit
  // '30' becomes null, because a limit must arrive as a number. Likewise `is_demo` must be true
  // itself, so 1 is not enough.
  const sent = { event_id: 7, cover_image_url: '', participant_count: '12', participant_limit: '30', is_demo: 1 }
  expect(normalizePublicEvent(sent)).toMatchObject({
    eventId: '7',
    name: '',
    coverImageUrl: null,
    participantCount: 12,
    participantLimit: null,
    isDemo: false,
  })
  expect(normalizePublicEvent({ participant_count: 'many' }).participantCount).toBe(0)
})

test('an event page leaves out what it can not show', () => {
  // One unfit part costs only itself: the null stage and the video block go, the distance sent as
  // text becomes null, and an organizer without a name is dropped along with its phone.
  const detail = normalizePublicEventDetail({
    stages: [{ stage_no: 1, stage_name: '雅丹北环', distance_km: '20' }, null],
    intro_blocks: [{ type: 'video' }, { type: 'image', image_url: '/a.jpg', text: '' }],
    notices: [{ title: '集合', pinned: 1 }],
    organizer: { name: '', phone: '110' },
    registration: { state: 5 },
  })
  expect(detail).toMatchObject({
    stages: [{ stageNo: 1, stageCode: null, stageName: '雅丹北环', stageDay: null, startTime: null, distanceKm: null }],
    groups: [],
    introBlocks: [{ type: 'image', text: null, imageUrl: '/a.jpg', caption: null }],
    notices: [{ title: '集合', content: '', pinned: true }],
    organizer: null,
    registration: null,
  })
  // A value that is no object is read as one without fields, so nothing throws here.
  expect(normalizePublicEventDetail('nothing')).toMatchObject({ eventId: '', stages: [], organizer: null })
})

test('a registration needs a state, the rest has defaults', () => {
  const open = {
    state: 'open',
    approvalRequired: false,
    inviteRequired: false,
    registrationStartTime: null,
    registrationEndTime: null,
    participantLimit: null,
    taken: 0,
    memberStatus: null,
    submittedAt: null,
  }
  // The text 'true' does not count as true, and an empty time becomes null.
  expect(normalizeRegistration({ state: 'open', approval_required: 'true', registration_end_time: '' })).toEqual(open)
  expect(normalizeRegistration({ state: 'open', invite_required: true, taken: 8 })).toEqual({
    ...open,
    inviteRequired: true,
    taken: 8,
  })
  expect(normalizeRegistration('open')).toBeNull()
})

test('the catalogue and an event page are there for everybody', async () => {
  const events = await fetchPublicEvents()
  const { eventId, name } = events[0] as (typeof events)[0]
  expect(await fetchPublicEventDetail(eventId)).toMatchObject({ eventId, name })
})

test.each([
  [404, '这场赛事不存在或还没公开。', '没有公开活动'],
  [500, '赛事详情加载失败，请稍后重试。', '没有公开活动'],
])("after a %i the page has its own words, the catalogue the server's", async (status, page, catalogue) => {
  // Two refusals, one for each of the requests below.
  devServer().moods.refuse(status, { times: 2, detail: '没有公开活动' })
  await expect(fetchPublicEventDetail('event-yadan')).rejects.toThrow(page)
  await expect(fetchPublicEvents()).rejects.toThrow(catalogue)
})
