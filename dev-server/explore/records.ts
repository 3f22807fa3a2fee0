/*
 * Turns the demo catalogue into the JSON that the app reads, at three depths: a card for an
 * activity, its detail page with a list of routes, and a single route either as a page or as the
 * trip taken along. The deeper records reuse the shallower helpers, so counts, texts and pictures
 * agree between screens. Nothing is kept here: each call works from the catalogue and from the
 * user, journeys and state handed in.
 */
import type { Account } from '../accounts/accounts'
import { exploreRegistration } from '../registration/registrationRecords'
import type { DevState } from '../state'
import {
  ACTIVITIES,
  type DemoActivity,
  type DemoRoute,
  endOf,
  hasEnded,
  isoIn,
  ROUTES,
  type RoutePlace,
  turnsOf,
} from './catalogue'
import { type Journey, progressOn } from './journeys'
import { pictureUrl, SCENE_NAMES } from './pictures'
import { symbolRecord } from './symbols'

/**
 * The keys are the codes used in the catalogue, so a new code there needs its label here. TYPES
 * also serves as the recommended transport.
 */
const TYPES = { self_drive: '自驾', city_walk: '城市漫步', cycling: '骑行' }
const MODES = { walk: '步行', cycling: '骑行', drive: '自驾' }
const POLICIES = { open: '直接加入', approval: '需要审核', invite_only: '仅限邀请' }

export const routesOf = (activity: DemoActivity): DemoRoute[] =>
  ROUTES.filter(({ activityId }) => activityId === activity.id)

/**
 * A plain Error and not a Refusal, because a route without its activity is a mistake in the
 * catalogue and not in the request.
 */
export const activityOf = (route: DemoRoute): DemoActivity => {
  const activity = ACTIVITIES.find(({ id }) => id === route.activityId)
  if (!activity) throw new Error(`${route.id} belongs to no activity`)
  return activity
}

/**
 * Counts places where one can check in, not check-ins that were made. Both 'checkin' and
 * 'required' count.
 */
const checkins = (routes: DemoRoute[]) => routes.flatMap(({ places }) => places).filter(({ checkin }) => checkin).length

/**
 * The distance is that of the longest route, not the sum. The 0 keeps Math.max from giving
 * -Infinity when there are no routes, and the || then turns that 0 into null. An activity without
 * registration passes its empty value on instead of reaching isoIn.
 */
export const activityCard = (activity: DemoActivity, origin: string) => ({
  id: activity.id,
  name: activity.name,
  tagline: activity.tagline,
  city: activity.city,
  end_place: activity.endPlace,
  scope: activity.scope,
  scope_label: activity.scope === 'city' ? '同城' : '跨城',
  activity_type: activity.type,
  activity_type_label: TYPES[activity.type],
  difficulty_label: activity.difficulty,
  recommended_duration_minutes: activity.minutes,
  duration_unit: activity.inDays ? 'day' : null,
  total_distance_m: Math.max(0, ...routesOf(activity).map(({ lengthM }) => lengthM)) || null,
  join_policy: activity.joinPolicy,
  join_policy_label: POLICIES[activity.joinPolicy],
  audience_tags: activity.tags,
  is_featured: activity.featured,
  cover_url: pictureUrl(origin, activity.cover, 1),
  cover_thumb_url: pictureUrl(origin, activity.cover, 1, 'small'),
  route_count: routesOf(activity).length,
  checkin_count: checkins(routesOf(activity)),
  published_at: isoIn(activity.days[0] - 30),
  status: hasEnded(activity) ? 'finished' : 'published',
  status_label: hasEnded(activity) ? '已结束' : '进行中',
  start_time: isoIn(activity.days[0]),
  end_time: endOf(activity),
  registration_start_time: activity.registration && isoIn(activity.registration[0]),
  registration_end_time: activity.registration && isoIn(activity.registration[1]),
  participant_limit: activity.limit,
})

/**
 * The card with the rest of the page added. progressOn does not look at whose journeys it gets, so
 * journeys must hold just those of the reader. A route's thumbnail takes the same scene and seed
 * as cover_url in routeDetail, so list and page show the same view.
 */
export const activityDetail = (
  state: DevState,
  activity: DemoActivity,
  { origin, user, journeys }: { origin: string; user?: Account; journeys: Journey[] },
) => ({
  ...activityCard(activity, origin),
  description: activity.description,
  notice: activity.notice,
  best_season: activity.season,
  best_time_text: activity.bestTime,
  recommended_transport_label: TYPES[activity.type],
  safety_level: activity.risky ? 'caution' : 'normal',
  via_places:
    routesOf(activity).length > 0 && activity.scope === 'multi_city' ? ['嘉峪关', '玉门', '瓜州', '敦煌'] : [],
  registration: exploreRegistration(state, activity, user),
  routes: routesOf(activity).map((route) => ({
    id: route.id,
    name: route.name,
    tagline: route.tagline,
    distance_m: route.lengthM,
    estimated_duration_minutes: route.minutes,
    transport_mode_label: MODES[route.mode],
    difficulty_label: route.difficulty,
    checkin_count: checkins([route]),
    cover_thumb_url: pictureUrl(origin, activity.cover, route.id.length, 'small'),
    start_date: null,
    end_date: null,
    contributed: route.contributor !== undefined,
    my_progress: progressOn(route.id, journeys),
  })),
})

/** What can be read about a place, on a route's page and on the way. */
function placeTexts(place: RoutePlace, index: number, origin: string) {
  // Goes round the scenes so that neighbouring places and photos differ. The second photo of the
  // second place (index 1, photo 1) is scene 2, 'mountains', with seed 1 * 7 + 1 + 2 = 10. Seeds
  // stay apart between places as long as none has more than seven photos.
  const pictureOf = (photo: number, size: 'large' | 'small') =>
    pictureUrl(origin, SCENE_NAMES[(index + photo) % SCENE_NAMES.length] ?? '', index * 7 + photo + 2, size)
  // Water, fuel and toilets are facilities unless one can check in there, so the supply car with
  // its water symbol is a facility and the riverside with the same symbol is a sight. A place with
  // neither intro nor tip has no detail to open.
  return {
    point_key: place.key,
    name: place.name,
    category: ['toilet', 'fuel', 'water'].includes(place.symbol) && !place.checkin ? 'facility' : 'sight',
    symbol: symbolRecord(place.symbol),
    lat: place.lat,
    lng: place.lng,
    along_m: place.alongM,
    checkin: place.checkin ?? 'none',
    stay_minutes: place.stay ?? null,
    needs_booking: place.booking ?? false,
    intro: place.intro ?? '',
    address: place.address ?? '',
    tip: place.tip ?? '',
    ticket_text: place.ticket ?? '',
    open_text: place.open ?? '',
    closed_text: place.closed ?? '',
    photos: (place.photos ?? []).map((caption, photo) => ({
      url: pictureOf(photo, 'large'),
      thumb_url: pictureOf(photo, 'small'),
      large_url: pictureOf(photo, 'large'),
      caption,
      credit: '远行探索俱乐部',
    })),
    has_detail: place.intro !== undefined || place.tip !== undefined,
  }
}

/**
 * Width and height are those of the large picture as pictureRoutes.ts paints it and have to change
 * with it. The small one, 240 by 160, has the same proportions.
 */
const imageOf = (origin: string, scene: string, seed: number, caption: string) => ({
  id: `${scene}-${seed}`,
  caption,
  credit: null,
  width: 720,
  height: 480,
  large_url: pictureUrl(origin, scene, seed),
  thumb_url: pictureUrl(origin, scene, seed, 'small'),
})

/**
 * Spreading false adds nothing, so plain text carries no marks key at all.
 */
const said = (text: string, bold = false) => ({ type: 'text', text, ...(bold && { marks: [{ type: 'bold' }] }) })
const paragraph = (...content: object[]) => ({ type: 'paragraph', content })

/**
 * The text is a tree of nodes, and its image node names a picture by number: mediaId 1 is looked
 * up as key 1 of inline_images, so the two must change together. The gallery has one picture of
 * each scene, with seeds from 40 upwards.
 */
export const routeDetail = (route: DemoRoute, origin: string) => ({
  id: route.id,
  activity_id: route.activityId,
  activity_name: activityOf(route).name,
  name: route.name,
  tagline: route.tagline,
  highlights: route.highlights,
  audience_text: route.audience,
  takeaway_text: route.takeaway,
  practical_info: [
    { label: '起点', value: route.places[0]?.name ?? '' },
    { label: '停车', value: route.mode === 'drive' ? '每个打卡点都有停车的地方' : '起点附近有公共停车场' },
    { label: '信号', value: route.mode === 'drive' ? '大部分路段没有手机信号' : '全程有信号' },
  ],
  notice: route.notice,
  transport_mode_label: MODES[route.mode],
  difficulty_label: route.difficulty,
  estimated_duration_minutes: route.minutes,
  distance_m: route.lengthM,
  checkin_count: checkins([route]),
  start_date: null,
  end_date: null,
  contributor_name: route.contributor ?? null,
  photo_enabled: true,
  description_doc: {
    type: 'doc',
    content: [
      paragraph(said('出发前先把'), said('离线地图', true), said('存到手机，路上就不用再想信号的事。')),
      { type: 'heading', attrs: { level: 2 }, content: [said('怎么走')] },
      {
        type: 'orderedList',
        content: ['在起点放好手机，打开路书。', '看到想停的地方就停。', '到打卡点附近，手机会自己提醒。'].map(
          (text) => ({
            type: 'listItem',
            content: [paragraph(said(text))],
          }),
        ),
      },
      { type: 'image', attrs: { mediaId: 1 } },
      { type: 'blockquote', content: [paragraph(said('走得慢的人，看见的石头更多。'))] },
    ],
  },
  inline_images: { 1: imageOf(origin, activityOf(route).cover, 31, '路上') },
  gallery: SCENE_NAMES.map((scene, index) => imageOf(origin, scene, 40 + index, route.name)),
  cover_url: pictureUrl(origin, activityOf(route).cover, route.id.length),
  points: route.places.map((place, index) => ({ ...placeTexts(place, index, origin), category_label: null })),
})

/**
 * Used both for the single points and for the full score, so that the points of a trip add up to
 * full_score.
 */
export const CHECKIN_VALUE = 10
export const TASK_VALUE = 5

/** How many places have to be checked in at, besides the compulsory ones. */
export const requiredCountOf = (route: DemoRoute): number => Math.ceil(checkins([route]) / 2)

/**
 * Five places to check in at and two tasks, as in YADAN_PLACES, make 5 * 10 + 2 * 5 = 60.
 */
export const fullScoreOf = ({ places }: DemoRoute): number =>
  places.reduce((sum, { checkin, task }) => sum + (checkin ? CHECKIN_VALUE : 0) + (task ? TASK_VALUE : 0), 0)

/** The route as the app takes it along. */
export function tripRecord(route: DemoRoute, { origin, user }: { origin: string; user: Account }) {
  const activity = activityOf(route)
  // The index is taken before the turns are mixed in, so each place gets the same pictures here as
  // in routeDetail.
  const places = route.places.map((place, index) => ({
    ...placeTexts(place, index, origin),
    kind: 'point',
    move: null,
    road: '',
    radius_m: place.indoor ? 120 : 60,
    manual_allowed: place.indoor ?? false,
    photo_required: false,
    task: place.task && {
      name: place.task.name,
      instruction: place.task.instruction,
      task_type: place.task.type ?? 'generic',
      required: place.task.required ?? false,
      success_text: place.task.success ?? null,
    },
    checkin_value: place.checkin ? CHECKIN_VALUE : 0,
    task_value: place.task ? TASK_VALUE : 0,
  }))
  // Turns are made up from the shape of the line and are not among the route's places, so placeOf
  // refuses their keys. A positive turn goes right.
  const turns = turnsOf(route).map(({ point: [lat, lng], metres, turn }) => ({
    point_key: `${route.id}-turn-${Math.round(metres)}`,
    kind: 'turn',
    name: '',
    lat,
    lng,
    along_m: Math.round(metres),
    move: turn > 0 ? 'right' : 'left',
    road: '',
    checkin: 'none',
  }))
  // The sort is stable and places come first, so a place stays ahead of a turn at the same metre.
  // Spreading into a new array leaves the route itself in its own order.
  const points = [...places, ...turns].sort((a, b) => a.along_m - b.along_m)
  const isMember = activity.members.includes(user.id)
  const ended = hasEnded(activity)
  // Numbers and gaps are worked out after sorting: points at 0, 400 and 1000 m get gaps of 0, 400
  // and 600. The line is turned round to longitude first, unlike the catalogue. can_start is true
  // exactly when start_block_reason is null, and an ended activity is named as the reason before a
  // missing membership. With five check-in places, required_count is ceil(5 / 2) = 3.
  return {
    route_id: route.id,
    route_name: route.name,
    activity_id: activity.id,
    activity_name: activity.name,
    city: activity.city,
    activity_end_time: endOf(activity),
    roadbook_version_id: `${route.id}-v1`,
    arrow_style: 'brand',
    line: route.line.map(([lat, lng]) => [lng, lat]),
    distance_m: route.lengthM,
    estimated_duration_minutes: route.minutes,
    points: points.map((point, index) => ({
      ...point,
      seq: index + 1,
      gap_m: point.along_m - (points[index - 1]?.along_m ?? 0),
    })),
    completion: {
      text: `打够 ${requiredCountOf(route)} 个打卡点，必打卡点和必做任务都完成，就算走完这条路线。`,
      mode: 'count',
      scoring_mode: 'completion',
      required_count: requiredCountOf(route),
      in_order: false,
      full_score: fullScoreOf(route),
      deadline: null,
      time_limit_minutes: null,
      ranked: true,
    },
    party_size: isMember && route.mode === 'drive' ? 3 : null,
    can_start: isMember && !ended,
    start_block_reason: ended ? '活动已经结束' : isMember ? null : '报名通过后才能出发',
    snapshot_token: `snapshot-${route.id}`,
    min_upload_scope: activity.minUploadScope,
    plan_mode: route.mode,
    start_name: route.places[0]?.name ?? null,
  }
}
