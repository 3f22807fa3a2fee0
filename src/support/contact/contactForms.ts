/*
 * Holds the choices, limits, starting values and checks of both contact forms, and turns an
 * enquiry into the body that is sent. A form starts from an empty one with the user's details
 * filled in, and is checked by leadError or feedbackError, which return the first message to show
 * or null. Nothing here keeps state or talks to the server.
 */
import { now } from '@/platform/clock'
import type { FilePlace } from '@/platform/storage/byteFiles'
import { twoDigits } from '@/ui/texts/localTime'

// The two forms that reach the operator: an enquiry about working together, and feedback on the app.

export type ContactTab = 'lead' | 'feedback'

/**
 * The keys go to the server and the labels are only shown, so a label can be reworded freely but a
 * key can't.
 */
export const LEAD_INTENTS = [
  { key: 'host_event', label: '办一场活动' },
  { key: 'learn_platform', label: '了解平台功能' },
  { key: 'partnership', label: '渠道或商务合作' },
  { key: 'other', label: '其他' },
] as const
export const ACTIVITY_TYPES = [
  { key: 'explore', label: '探索出行' },
  { key: 'training', label: '训练营' },
  { key: 'race', label: '比赛' },
  { key: 'city_walk', label: '城市漫步' },
  { key: 'other', label: '其他' },
] as const
export const EXPECTED_SIZES = [
  { key: 'lt20', label: '20 人以下' },
  { key: '20_50', label: '20～50' },
  { key: '50_100', label: '50～100' },
  { key: 'gt100', label: '100 以上' },
] as const
export const FEEDBACK_CATEGORIES = [
  { key: 'feature', label: '新功能', hint: '想要什么功能，用在什么场景' },
  { key: 'bug', label: '产品缺陷', hint: '在哪个页面、做了什么、出了什么问题' },
  { key: 'other', label: '其他', hint: '想对我们说的话' },
] as const

/**
 * Works only on tables declared "as const"; without that the key would widen to string and any
 * text would pass.
 */
type KeyOf<T extends readonly { key: string }[]> = T[number]['key']
export type LeadIntent = KeyOf<typeof LEAD_INTENTS>
/** @public */
export type FeedbackCategory = KeyOf<typeof FEEDBACK_CATEGORIES>

// Lengths count UTF-16 units, as the server does.
const FEEDBACK_MIN = 10
export const FEEDBACK_MAX = 1000
export const LEAD_MESSAGE_MAX = 500
export const MAX_SCREENSHOTS = 3

/**
 * Null stands for a choice that hasn't been made; leadError insists on the intent alone.
 */
export interface LeadForm {
  contactName: string
  phone: string
  intent: LeadIntent | null
  activityType: KeyOf<typeof ACTIVITY_TYPES> | null
  expectedSize: KeyOf<typeof EXPECTED_SIZES> | null
  /** "2027-03" */
  expectedMonth: string | null
  organization: string
  message: string
  consent: boolean
}

/**
 * The screenshots are places of files, not their contents. submitFeedback reads them when it
 * sends, so the files have to exist until then.
 */
export interface FeedbackForm {
  category: FeedbackCategory | null
  content: string
  screenshots: FilePlace[]
  contact: string
  includeDevice: boolean
}

export interface Prefill {
  name: string
  phone: string
}

export const emptyLeadForm = ({ name, phone }: Prefill, intent: LeadIntent | null): LeadForm => ({
  contactName: name,
  phone,
  intent,
  activityType: null,
  expectedSize: null,
  expectedMonth: null,
  organization: '',
  message: '',
  consent: false,
})

/**
 * Device details are included unless the user turns them off.
 */
export const emptyFeedbackForm = ({ phone }: Pick<Prefill, 'phone'>): FeedbackForm => ({
  category: null,
  content: '',
  screenshots: [],
  contact: phone,
  includeDevice: true,
})

/** The number that somebody signs in with, without its country code. */
export function prefillPhone(
  identityType: string | null | undefined,
  identityValue: string | null | undefined,
): string {
  if (identityType !== 'phone' || !identityValue) return ''
  const digits = identityValue.replace(/\D/g, '')
  // "+86 138 0000 0001" has 13 digits and keeps the last 11, "13800000001". A number of 11 digits
  // or fewer stays whole, even if it starts with 86.
  return digits.length > 11 && digits.startsWith('86') ? digits.slice(-11) : digits
}

const plainNumber = (text: string) => text.replace(/[\s-]/g, '')

export const isMobilePhone = (text: string): boolean => /^1[3-9]\d{9}$/.test(plainNumber(text))

/**
 * The order of the checks decides which message comes first when several things are missing.
 */
export function leadError({ contactName, phone, intent, message, consent }: LeadForm): string | null {
  if (!contactName.trim()) return '请填写称呼'
  if (!isMobilePhone(phone)) return '请填写正确的手机号'
  if (!intent) return '请选择「我想」'
  if (message.length > LEAD_MESSAGE_MAX) return `补充说明最多 ${LEAD_MESSAGE_MAX} 字`
  return consent ? null : '请先阅读并同意隐私政策'
}

export function feedbackError({ category, content, screenshots }: FeedbackForm): string | null {
  // Surrounding spaces don't count, matching submitFeedback, which trims the content before it
  // sends it.
  const { length } = content.trim()
  if (!category) return '请选择类型'
  if (length < FEEDBACK_MIN) return `描述至少写 ${FEEDBACK_MIN} 个字`
  if (length > FEEDBACK_MAX) return `描述最多 ${FEEDBACK_MAX} 个字`
  return screenshots.length > MAX_SCREENSHOTS ? `截图最多 ${MAX_SCREENSHOTS} 张` : null
}

/**
 * Expects a form that leadError has passed: consent goes out as true without being looked at
 * again.
 */
export function buildLeadBody(form: LeadForm, source: string, formToken: string | null) {
  // Answers about an event stay in the form when the user picks another intent; this keeps them
  // out of the body.
  const isEvent = form.intent === 'host_event'
  return {
    contact_name: form.contactName.trim(),
    phone: plainNumber(form.phone),
    organization: form.organization.trim() || null,
    intent: form.intent,
    activity_type: isEvent ? form.activityType : null,
    expected_size: isEvent ? form.expectedSize : null,
    expected_month: isEvent ? form.expectedMonth : null,
    message: form.message.trim() || null,
    consent: true,
    source,
    source_path: '/app',
    // A field that people don't see: only machines fill it in.
    website: '',
    form_token: formToken,
  }
}

export function upcomingMonths(from: number = now(), count = 12): { key: string; label: string }[] {
  const start = new Date(from)
  return Array.from({ length: count }, (_, index) => {
    // Date carries a month past December into the next year: from December 2026, index 1 gives
    // January 2027. The day is set to 1 because a 31st would spill over a shorter month and skip
    // it.
    const month = new Date(start.getFullYear(), start.getMonth() + index, 1)
    const number = month.getMonth() + 1
    return {
      key: `${month.getFullYear()}-${twoDigits(number)}`,
      label: `${month.getFullYear()} 年 ${number} 月`,
    }
  })
}
