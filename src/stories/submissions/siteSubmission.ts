import { officialWordIn, squeeze } from '@/accounts/profile/profileText'
import { fieldsOf, isFields, listOf, oneOf, textOf, textOrNull } from '@/server/readers'

// A story that its writer sends to the official website.

const STATUSES = ['pending', 'published', 'rejected', 'withdrawn', 'unpublished'] as const

export interface SiteSubmissionForm {
  anonymous: boolean
  penName: string
  showEventName: boolean
  /** The card carries the event's name. */
  includeScoreCard: boolean
  consent: boolean
}

export const EMPTY_SUBMISSION_FORM: SiteSubmissionForm = {
  anonymous: false,
  penName: '',
  showEventName: true,
  includeScoreCard: true,
  consent: false,
}

export function parseSiteSubmission(value: unknown) {
  const raw = fieldsOf(value)
  const status = oneOf(raw.status, STATUSES, null)
  if (!raw.id || status === null) return null
  return {
    id: textOf(raw.id),
    storyId: textOf(raw.story_id),
    status,
    statusLabel: textOrNull(raw.status_label) ?? status,
    title: textOrNull(raw.title) ?? '',
    /** The name under which the website shows it. */
    author: textOrNull(raw.author) ?? '',
    /** Why the website doesn't show it, or not any more. */
    rejectReason: textOrNull(raw.reject_reason),
    featured: Boolean(raw.featured),
    publicUrl: textOrNull(raw.public_url),
    createdAt: textOrNull(raw.created_at),
    publishedAt: textOrNull(raw.published_at),
  }
}

export type SiteSubmission = NonNullable<ReturnType<typeof parseSiteSubmission>>

export function parseSiteSubmissionState(value: unknown) {
  const raw = fieldsOf(value)
  return {
    allowed: Boolean(raw.allowed),
    reason: textOrNull(raw.reason),
    licenseVersion: textOrNull(raw.license_version) ?? '',
    licenseLines: listOf(raw.license_lines).map((line) => textOf(line)),
    anonymousName: textOrNull(raw.anonymous_name) ?? 'Ranvik参与者',
    submission: parseSiteSubmission(raw.submission),
  }
}

/** Whether and on which terms a story may be submitted. */
export type SiteSubmissionState = ReturnType<typeof parseSiteSubmissionState>

export const parseSiteSubmissions = (value: unknown): SiteSubmission[] =>
  (isFields(value) ? listOf(value.submissions) : []).map(parseSiteSubmission).filter((one) => one !== null)

/** The latest of each story: the server names it first. */
export const latestOfEachStory = (submissions: SiteSubmission[]): SiteSubmission[] =>
  submissions.filter((one, at) => submissions.findIndex(({ storyId }) => storyId === one.storyId) === at)

export const isActiveSubmission = (submission: SiteSubmission | null): boolean =>
  submission?.status === 'pending' || submission?.status === 'published'

const PEN_NAME = /^[A-Za-z0-9_\u4e00-\u9fff· -]{2,16}$/

/** What is wrong with a pen name; null when nothing is. */
export function validatePenName(text: string): string | null {
  const name = squeeze(text)
  if (!PEN_NAME.test(name)) return '署名要 2～16 个字，只能用中英文、数字、下划线'
  return officialWordIn(name) ? '署名不能冒用官方名义，请换一个' : null
}

/** The first of the user's names that passes. `isFit` asks for more than a pen name has to be. */
export const defaultPenName = (
  profile: { nickname: string | null; displayNickname: string } | null,
  isFit: (name: string) => boolean = () => true,
): string =>
  [profile?.nickname, profile?.displayNickname]
    .map((name) => squeeze(name ?? ''))
    .find((name) => name !== '' && validatePenName(name) === null && isFit(name)) ?? ''

export const submissionFormError = (form: SiteSubmissionForm): string | null =>
  (form.anonymous ? null : validatePenName(form.penName)) ?? (form.consent ? null : '请先阅读并同意投稿说明')

export const buildSubmissionPayload = (form: SiteSubmissionForm, licenseVersion: string) => ({
  anonymous: form.anonymous,
  pen_name: form.anonymous ? null : squeeze(form.penName),
  show_event_name: form.showEventName,
  include_score_card: form.showEventName && form.includeScoreCard,
  consent: form.consent,
  license_version: licenseVersion,
})

export function submissionHint({ status, featured, rejectReason }: SiteSubmission): string {
  const reason = rejectReason ?? '未说明原因'
  switch (status) {
    case 'pending':
      return '已提交，等待Ranvik审核，一般 2 个工作日内有结果。审核期间可以撤回。'
    case 'published':
      return featured ? '已发布在官网，并被选为精选。' : '已发布在官网。'
    case 'rejected':
      return `没有通过审核：${reason}。修改后可以重新投稿。`
    case 'unpublished':
      return `已被平台下线：${reason}。`
    case 'withdrawn':
      return '已撤回，官网上已经看不到了。可以重新投稿。'
  }
}
