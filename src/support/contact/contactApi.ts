import { appendFile } from '@/platform/storage/byteFiles'
import { type ApiRequest, apiRequest, mayHaveArrived } from '@/server/apiRequest'
import { confirmed, sentAgain } from '@/server/confirmed'
import { isConflict } from '@/server/meaning'
import { fetchMobile } from '@/server/mobileApi'
import { fieldsOf, isFields } from '@/server/readers'
import { buildLeadBody, type FeedbackForm, type LeadForm } from './contactForms'
import type { DeviceInfo } from './deviceInfo'
import { type MyFeedback, parseMyFeedback } from './feedbackList'

const FAILED = '提交没有成功，请稍后再试。'

/** Three screenshots through a weak network. */
const FEEDBACK_TIMEOUT_MS = 90_000

const submit = (path: string, request: ApiRequest) =>
  apiRequest(path, { method: 'POST', answerMayBeEmpty: true, ...request })

/** A token by which the server knows a submission that comes twice. Without one the enquiry goes out all the same. */
const fetchFormToken = (): Promise<string | null> =>
  apiRequest('/api/v1/public/leads/form-token').then(
    ({ ok, json }) => {
      const { token } = fieldsOf(json)
      return ok && typeof token === 'string' ? token : null
    },
    () => null,
  )

const MAYBE_SENT = '网络不通，可能已经提交了。3 个工作日内没接到电话，再提交一次。'

export async function submitLead(token: string | null, form: LeadForm, source: string): Promise<void> {
  const formToken = await fetchFormToken()
  const body = buildLeadBody(form, source, formToken)
  let tries = 0
  const send = () => {
    tries += 1
    return submit(token ? '/api/v1/mobile/leads' : '/api/v1/public/leads', { token, body })
  }
  // Without the token the enquiry would be there twice.
  const { ok, status, detail } = await (formToken ? sentAgain(send) : send()).catch((failure) => {
    throw mayHaveArrived(failure) ? new Error(MAYBE_SENT, { cause: failure }) : failure
  })
  // The token works once: the first try has used it up.
  const hasArrived = ok || (tries > 1 && isConflict({ status }))
  if (!hasArrived) throw new Error(detail ?? FAILED)
}

export interface FeedbackContext {
  source: string
  device: DeviceInfo
  /** What is being recorded, for a fault. */
  eventId: string | null
  trackId: string | null
}

/** Feedback that was sent without hearing whether it arrived: looked for before it is sent again. */
let unheard: { own: string; known: string[] | null } | null = null

export async function submitFeedback(token: string, form: FeedbackForm, context: FeedbackContext): Promise<void> {
  const { source, device, eventId, trackId } = context
  const isBug = form.category === 'bug'
  const fields = {
    category: form.category ?? 'other',
    content: form.content.trim(),
    contact: form.contact.trim(),
    source,
    app_version: form.includeDevice && device.appVersion,
    platform: form.includeDevice && device.platform,
    os_version: form.includeDevice && device.osVersion,
    device_model: form.includeDevice && device.deviceModel,
    event_id: isBug && eventId,
    track_id: isBug && trackId,
  }
  const body = new FormData()
  for (const [name, value] of Object.entries(fields)) if (value) body.append(name, value)
  for (const [index, place] of form.screenshots.entries()) {
    try {
      await appendFile(body, 'screenshots', place, { name: `screenshot-${index + 1}.jpg`, type: 'image/jpeg' })
    } catch {
      throw new Error(`第 ${index + 1} 张截图读不出来了，请删掉后重新添加。`)
    }
  }
  const own = JSON.stringify([fields.category, fields.content])
  const again = unheard?.own === own ? unheard : null
  // What was sent last week may have had the same words.
  const known = again?.known ?? (await fetchMyFeedback(token).then(idsOf, () => null))
  const hasArrived = async () => {
    if (!known) return null
    const { items } = await fetchMyFeedback(token)
    const isIt = ({ id, category, content }: (typeof items)[number]) =>
      !known.includes(id) && category === fields.category && content === fields.content
    return items.some(isIt) || null
  }
  if (again && (await hasArrived())) return
  unheard = { own, known }
  await confirmed(async () => {
    const { ok, detail } = await submit('/api/v1/mobile/feedback', { token, body, timeoutMs: FEEDBACK_TIMEOUT_MS })
    if (!ok) throw new Error(detail ?? FAILED)
    return true
  }, hasArrived)
  unheard = null
}

const idsOf = ({ items }: MyFeedback) => items.map(({ id }) => id)

export const fetchMyFeedback = (token: string): Promise<MyFeedback> =>
  fetchMobile('/feedback', {
    token,
    fallback: '我的反馈没有加载出来，请稍后再试。',
    read: (json) => (isFields(json) ? parseMyFeedback(json) : null),
  })

/** All replies count as seen. Never rejects: the next load tells. */
export async function markFeedbackSeen(token: string): Promise<void> {
  await apiRequest('/api/v1/mobile/feedback/seen', { method: 'POST', token, answerMayBeEmpty: true }).catch(() => {})
}
