/*
 * Reads, sends, lists and withdraws submissions on the server. Sending and withdrawing each pass
 * two functions on: one makes the change, the other asks the server how things stand and returns
 * the submission if the change is found there, otherwise null. That way a change can be recognised
 * although its own answer was lost.
 */
import { confirmed, confirmedMaking, type Making } from '@/server/confirmed'
import { fetchMobile } from '@/server/mobileApi'
import {
  buildSubmissionPayload,
  isActiveSubmission,
  parseSiteSubmission,
  parseSiteSubmissionState,
  parseSiteSubmissions,
  type SiteSubmission,
  type SiteSubmissionForm,
  type SiteSubmissionState,
} from './siteSubmission'

/** The server makes the website's copies of the photos before it answers. */
const SUBMIT_TIMEOUT_MS = 120_000

/**
 * Reading and submitting share this path. Encoding keeps a slash in an id from changing it.
 */
const pathOf = (storyId: string) => `/stories/${encodeURIComponent(storyId)}/site-submission`

export const fetchSiteSubmissionState = (token: string, storyId: string): Promise<SiteSubmissionState> =>
  fetchMobile(pathOf(storyId), { token, fallback: '投稿信息加载失败，请稍后再试。', read: parseSiteSubmissionState })

/**
 * `what` depends on the story alone, so attempts with different choices share it and differ in
 * `content`.
 */
export const submissionMaking = (storyId: string, form: SiteSubmissionForm, licenseVersion: string): Making => ({
  what: `site submission ${storyId}`,
  content: buildSubmissionPayload(form, licenseVersion),
})

export const submitStoryToSite = (token: string, storyId: string, making: Making): Promise<SiteSubmission> =>
  confirmedMaking(
    making,
    () =>
      fetchMobile(pathOf(storyId), {
        method: 'POST',
        token,
        body: making.content,
        timeoutMs: SUBMIT_TIMEOUT_MS,
        fallback: '投稿没有成功，请稍后再试。',
        read: parseSiteSubmission,
      }),
    async () => {
      // A rejected or withdrawn submission may stem from an earlier round, so it doesn't count as
      // this one having arrived.
      const { submission } = await fetchSiteSubmissionState(token, storyId)
      return isActiveSubmission(submission) ? submission : null
    },
  )

export const fetchMySiteSubmissions = (token: string): Promise<SiteSubmission[]> =>
  fetchMobile('/site-submissions', { token, fallback: '我的投稿加载失败，请稍后再试。', read: parseSiteSubmissions })

export const withdrawSiteSubmission = (token: string, submissionId: string): Promise<SiteSubmission> =>
  confirmed(
    () =>
      fetchMobile(`/site-submissions/${encodeURIComponent(submissionId)}/withdraw`, {
        method: 'POST',
        token,
        fallback: '撤回没有成功，请稍后再试。',
        read: parseSiteSubmission,
      }),
    async () => {
      // Only the submission's id is known here, not its story, so it is looked up in the user's
      // whole list.
      const submission = (await fetchMySiteSubmissions(token)).find(({ id }) => id === submissionId)
      return submission?.status === 'withdrawn' ? submission : null
    },
  )
