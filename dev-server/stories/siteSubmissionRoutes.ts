/*
 * Lets a signed-in user send a story to the website, follow what was sent and withdraw it, and
 * serves the public page. The handlers check consent, naming and ownership, while the submissions
 * store in the shared state decides which status may follow which. A submission keeps its title
 * and author as they were when sent, but the public page is built from the story as it is at the
 * time of the request.
 */
import { Answer, Refusal } from '../wire/answers'
import { open, signedIn } from '../wire/routes'
import { flag, nullable, record, text } from '../wire/rules'
import { toHtml } from './exports'
import { shownSubmission } from './siteSubmissions'

const SUBMISSION = '/api/v1/mobile/stories/{story}/site-submission'
const LICENSE = '2026-11'
const ANONYMOUS = 'Ranvik参与者'

const LICENSE_LINES = [
  '文章和照片由你本人创作，或者你有权使用。',
  '照片里的其他人同意公开展示。',
  '官网可以免费展示这篇故事，并在 Ranvik 的宣传中引用。',
  '你可以随时撤回，官网会立即下线。',
]

export const siteSubmissionRoutes = [
  signedIn(`GET ${SUBMISSION}`, {}, ({ state, user, params, origin }) => {
    // Refuses an unknown story or one of another user before anything about its submissions is
    // looked up.
    const story = state.stories.get(user.id, params.story)
    const latest = state.siteSubmissions.latestOf(story.id)
    const allowed = state.stories.statusOf(story) === 'ready'
    return {
      allowed,
      reason: allowed ? null : '故事写好后才能投稿。',
      license_version: LICENSE,
      license_lines: LICENSE_LINES,
      anonymous_name: ANONYMOUS,
      submission: latest && shownSubmission(latest, origin),
    }
  }),

  signedIn(
    `POST ${SUBMISSION}`,
    {
      body: record({
        anonymous: flag,
        pen_name: nullable(text),
        show_event_name: flag,
        include_score_card: flag,
        consent: flag,
        license_version: text,
      }),
    },
    ({ state, user, params, body, origin }) => {
      const story = state.stories.get(user.id, params.story)
      // The version must be the one that the GET above hands out, so consent to an older text
      // doesn't count.
      if (!body.consent || body.license_version !== LICENSE) throw new Refusal(422, '请先阅读并同意投稿说明。')
      // Passes when exactly one way is chosen: anonymous with a null pen_name, or not anonymous
      // with a name.
      if (body.anonymous !== (body.pen_name === null)) throw new Refusal(422, 'pen_name: a name or anonymous, not both')
      // The score card would give away the event's name, so it can't be combined with hiding it.
      if (body.include_score_card && !body.show_event_name)
        throw new Refusal(422, 'include_score_card: names the event')
      const title = String(story.blocks.find(({ type }) => type === 'cover')?.title)
      const author = body.pen_name ?? ANONYMOUS
      const submission = state.siteSubmissions.add({ userId: user.id, storyId: story.id, title, author })
      return new Answer(201, shownSubmission(submission, origin))
    },
  ),

  signedIn('GET /api/v1/mobile/site-submissions', {}, ({ state, user, origin }) => ({
    submissions: state.siteSubmissions.list(user.id).map((one) => shownSubmission(one, origin)),
  })),

  signedIn('POST /api/v1/mobile/site-submissions/{id}/withdraw', {}, ({ state, user, params, origin }) => {
    const submission = state.siteSubmissions.get(params.id ?? '')
    // Another user's submission gets the same answer as an unknown id.
    if (submission.userId !== user.id) throw new Refusal(404, '投稿不存在。')
    state.siteSubmissions.withdraw(submission)
    return shownSubmission(submission, origin)
  }),

  /** The website's page of a published story. */
  open('GET /media/stories/{id}', {}, ({ state, params }) => {
    const submission = state.siteSubmissions.get(params.id ?? '')
    // Looked up without an owner, because this route is open and has no user. After a deletion
    // there is no story, and the page answers 404 like one that isn't published.
    const story = state.stories.find(submission.storyId)
    if (submission.status !== 'published' || !story) throw new Refusal(404, '这篇故事已经下线。')
    return new Answer(200, toHtml(story, submission.author), { 'content-type': 'text/html; charset=utf-8' })
  }),
]
