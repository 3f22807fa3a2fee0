/*
 * Serves the app's requests around stories: what can be written, making one, reading, editing,
 * restoring, photos and exports. Making a story takes the facts of the chosen scope, removes what
 * the user doesn't want told, has the text written and stores it with its photos. The handlers
 * look a story up by its owner first, and those that change or export its text also require that
 * it is ready. Stories leave through one function, which holds back the content until the writing
 * time is over.
 */
import { Answer, picture, Refusal } from '../wire/answers'
import { file, MB } from '../wire/forms'
import { type SignedInCall, signedIn } from '../wire/routes'
import { anyText, flag, list, nullable, oneOf, type Rule, record, refuse, text, whole } from '../wire/rules'
import { exportStory, FORMATS } from './exports'
import { DAILY_LIMIT, photoOf, type StoredStory } from './stories'
import { type Scope, scopeOfJourney, scopesOfEvent } from './storyFacts'
import { LENGTHS, STYLES, type WireBlock, writeStory } from './storyWriter'

const STORY = '/api/v1/mobile/stories/{story}'
const MAX_REQUIREMENTS = 200

const iso = (time: number) => new Date(time).toISOString()

/**
 * With whole set to false, the list gets a short form without blocks, photos and version.
 */
function shown(call: Pick<SignedInCall<unknown>, 'state'>, story: StoredStory, whole = true) {
  const status = call.state.stories.statusOf(story)
  // Title, blocks and social copy are stored from the start, so they must be hidden here while the
  // story is queued or generating, and also when it failed.
  const isReady = status === 'ready'
  return {
    id: story.id,
    event_id: story.eventId,
    explore_journey_id: story.journeyId,
    event_name: story.eventName,
    stage_id: story.stageId,
    scope_label: story.scopeLabel,
    style: story.style,
    length: story.length,
    status,
    error: status === 'failed' ? story.failure : null,
    title: isReady ? (story.blocks.find(({ type }) => type === 'cover')?.title ?? story.title) : null,
    cover_photo_url: null,
    edited: story.edited,
    created_at: iso(story.createdAt),
    updated_at: iso(story.updatedAt),
    ...(whole && {
      version: story.version,
      blocks: isReady ? story.blocks : [],
      social_copy: isReady ? story.socialCopy : null,
      photos: story.photos.map((photo) => shownPhoto(story, photo)),
      stale: false,
      has_backup: story.backup !== null,
    }),
  }
}

const shownPhoto = ({ id: story }: StoredStory, { id, width, height }: StoredStory['photos'][number]) => ({
  id,
  url: `/api/v1/mobile/stories/${story}/photos/${id}`,
  requires_auth: true,
  width,
  height,
})

/**
 * Scopes that can't be written come along with their reason; having no facts, their texts are
 * null.
 */
const optionsFor = ({ state, user }: SignedInCall<unknown>, scopes: Scope[]) => ({
  available: true,
  remaining_today: state.stories.remainingToday(user.id),
  daily_limit: DAILY_LIMIT,
  styles: STYLES,
  lengths: LENGTHS,
  scopes: scopes.map(({ stageId, label, available, reason, facts, nodeCount }) => ({
    stage_id: stageId,
    label,
    available,
    reason,
    result_text: facts?.result ?? null,
    rank_text: facts?.rank ?? null,
    penalty_text: facts?.penalty ?? null,
    node_count: nodeCount,
  })),
  max_requirements_chars: MAX_REQUIREMENTS,
})

/**
 * Refuses with 404 when the story isn't there or belongs to somebody else.
 */
const own = ({ state, user, params }: SignedInCall<unknown>): StoredStory => state.stories.get(user.id, params.story)

/**
 * For actions that need the finished text: a story that is queued, generating or failed gives 409.
 * Reading and deleting use own instead, so a failed story can still be removed.
 */
function written(call: SignedInCall<unknown>): StoredStory {
  const story = own(call)
  if (call.state.stories.statusOf(story) !== 'ready') throw new Refusal(409, '故事还没有写好。')
  return story
}

/** The blocks as a save may send them: none of what is the server's own. */
const BLOCKS: Record<string, Rule<object>> = {
  cover: record({ id: text, type: text, title: text, lead: anyText }),
  stats: record({ id: text, type: text, hidden: flag }),
  route: record({ id: text, type: text, hidden: flag }),
  photo: record({ id: text, type: text, photo_id: text, caption: anyText }),
  heading: record({ id: text, type: text, text }),
  paragraph: record({ id: text, type: text, text }),
  quote: record({ id: text, type: text, text }),
}

/**
 * The type chooses the rule for the rest. A null value or an unknown type has no rule and is
 * refused with the list of accepted types. This includes brand_end, which edit puts back itself.
 */
const block: Rule<WireBlock> = (value, name) => {
  const rule = BLOCKS[(value as { type?: string } | null)?.type ?? '']
  return rule ? (rule(value, name) as WireBlock) : refuse(name, `one of ${Object.keys(BLOCKS).join(', ')}`, value)
}

/**
 * Event and journey may both be null as far as this rule goes; the handler checks that exactly one
 * is given.
 */
const wishes = record({
  event_id: nullable(text),
  explore_journey_id: nullable(text),
  stage_id: nullable(text),
  style: oneOf(...STYLES),
  length: oneOf(...LENGTHS.map(({ value }) => value)),
  options: record({ include_result: flag, include_rank: flag, include_nodes: flag, include_penalty: flag }),
  requirements: nullable(text),
  client_request_id: text,
  journey_photo_ids: list(text, 0, 20),
})

export const storyRoutes = [
  signedIn('GET /api/v1/mobile/events/{event}/story-options', {}, (call) =>
    optionsFor(call, scopesOfEvent(call.state, call.user, call.params.event ?? '')),
  ),

  signedIn('GET /api/v1/mobile/explore-journeys/{journey}/story-options', {}, (call) =>
    optionsFor(call, [scopeOfJourney(call.state, call.user, call.params.journey ?? '')]),
  ),

  signedIn('GET /api/v1/mobile/stories', { query: ['event_id'] }, (call) => {
    // Without an event_id, or with an empty one, the user's stories all come back.
    const eventId = call.query.get('event_id')
    const stories = call.state.stories.list(call.user.id)
    return stories.filter((story) => !eventId || story.eventId === eventId).map((story) => shown(call, story, false))
  }),

  signedIn('POST /api/v1/mobile/stories', { body: wishes }, (call) => {
    const { state, user, body } = call
    // Comes before the daily limit, so repeating a request after a lost answer returns the same
    // story and isn't refused, even when that story was the fifth.
    const known = state.stories.asked(user.id, body.client_request_id)
    if (known) return shown(call, known)
    if (state.stories.remainingToday(user.id) === 0) throw new Refusal(429, '今天的次数用完了，明天再来。')
    const { event_id: eventId, explore_journey_id: journeyId, stage_id: stageId, options } = body
    // Equal answers mean both are null or both are given; either is refused.
    if ((eventId === null) === (journeyId === null)) throw new Refusal(422, 'body: an event or a journey, not both')
    const scopes = eventId ? scopesOfEvent(state, user, eventId) : [scopeOfJourney(state, user, journeyId ?? '')]
    // A null stage_id picks the whole event or the journey. A stage_id together with a journey
    // matches nothing and ends in the 409 below.
    const scope = scopes.find((one) => one.stageId === stageId)
    if (!scope?.facts) throw new Refusal(409, scope?.reason ?? '没有这一段。')
    if ((body.requirements?.length ?? 0) > MAX_REQUIREMENTS) throw new Refusal(422, 'requirements: too long')
    // The photos get ids of their own within the story, own-photo-1 and so on, in the order asked
    // for. An unknown photo and another user's photo are refused alike.
    const photos = body.journey_photo_ids.map((id, index) => {
      const photo = state.photos.get(id)
      if (photo?.userId !== user.id) throw new Refusal(422, `journey_photo_ids: no photo ${id}`)
      return photoOf(`own-photo-${index + 1}`, photo.file)
    })
    // A fact that is switched off becomes null before the writer sees it, so the writer isn't
    // given it at all. Event, date, driver and distance have no switch.
    const { result, rank, nodes, penalty } = scope.facts
    const told = {
      ...scope.facts,
      result: options.include_result ? result : null,
      rank: options.include_rank ? rank : null,
      nodes: options.include_nodes ? nodes : null,
      penalty: options.include_penalty ? penalty : null,
    }
    const { style, length, requirements } = body
    // The writer gets the new photo ids, the same ones that are stored with the story, so its
    // photo blocks can be matched to their files.
    const { title, blocks } = writeStory(told, { style, length, requirements, photoIds: photos.map(({ id }) => id) })
    const story = state.stories.add({
      userId: user.id,
      eventId,
      journeyId,
      stageId,
      eventName: told.event,
      scopeLabel: scope.label,
      style,
      length,
      clientRequestId: body.client_request_id,
      title,
      socialCopy: `${told.stage}，走完了。${told.km} 公里，风很大，心很满。`,
      blocks,
      photos,
    })
    // With the usual writing time the new story is still queued, so this answer has no title or
    // blocks yet and the app has to ask again.
    return new Answer(201, shown(call, story))
  }),

  signedIn(`GET ${STORY}`, {}, (call) => shown(call, own(call))),

  signedIn(`PATCH ${STORY}`, { body: record({ version: whole(1), blocks: list(block, 1) }) }, (call) => {
    const story = written(call)
    // Edit checks the version and the photo ids before it changes anything, so a refused save
    // leaves the story as it was.
    call.state.stories.edit(story, call.body.version, call.body.blocks)
    return shown(call, story)
  }),

  signedIn(`DELETE ${STORY}`, {}, (call) => {
    const story = own(call)
    // Ends a pending or published submission, which would otherwise outlive its story.
    call.state.siteSubmissions.withdrawOf(story.id)
    call.state.stories.delete(story)
    return new Answer(204, Buffer.alloc(0))
  }),

  signedIn(`POST ${STORY}/restore`, { body: record({ target: oneOf('ai', 'backup') }) }, (call) => {
    const story = written(call)
    call.state.stories.restore(story, call.body.target)
    return shown(call, story)
  }),

  signedIn(`POST ${STORY}/photos`, { form: record({ file: file(['image/jpeg'], 8 * MB) }) }, (call) => {
    const story = written(call)
    // The answer is the photo alone. Its id is what a later PATCH needs to place it in the blocks.
    return new Answer(201, shownPhoto(story, call.state.stories.addPhoto(story, call.body.file)))
  }),

  signedIn(`GET ${STORY}/photos/{photo}`, {}, (call) => {
    // Works before the story is ready too, since the photos are there from the start.
    const photo = own(call).photos.find(({ id }) => id === call.params.photo)
    if (!photo) throw new Refusal(404, '没有这张图片。')
    return picture(photo.file.bytes, photo.file.type)
  }),

  signedIn(`DELETE ${STORY}/photos/{photo}`, {}, (call) => {
    const story = own(call)
    // Blocks that name the photo aren't touched. The next save has to leave them out, because edit
    // refuses a photo_id that the story doesn't have.
    story.photos = story.photos.filter(({ id }) => id !== call.params.photo)
    return shown(call, story)
  }),

  signedIn(
    `POST ${STORY}/exports`,
    { body: record({ format: oneOf('pdf', 'html', 'markdown'), show_name: flag }) },
    (call) => {
      const story = written(call)
      const { format, show_name } = call.body
      // No file is made yet: the address carries the format and the choice of name, and the GET
      // below builds the file from the blocks as they are then.
      return {
        url: `/api/v1/mobile/stories/${story.id}/exports/${format}?name=${show_name ? 1 : 0}`,
        requires_auth: true,
        // Titles are the user's own, and no phone takes every sign in a file's name.
        file_name: `${String(story.blocks[0]?.title)}.${FORMATS[format].ending}`,
      }
    },
  ),

  signedIn(`GET ${STORY}/exports/{format}`, { query: ['name'] }, (call) => {
    // The format comes from the path here, so it is checked again; the rule also narrows the type
    // for looking up FORMATS.
    const format = oneOf('pdf', 'html', 'markdown')(call.params.format, 'format')
    const { nickname } = call.state.profiles.of(call.user.id)
    // Anything but 1 leaves the name out. A user without a nickname appears under the account's
    // display name.
    const author = call.query.get('name') === '1' ? (nickname ?? call.user.displayName) : null
    // The same address gives another file after an edit, so a stored copy would be out of date.
    const headers = { 'content-type': FORMATS[format].type, 'cache-control': 'no-store' }
    return new Answer(200, exportStory(written(call), format, author), headers)
  }),
]
