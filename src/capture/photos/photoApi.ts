import { appendFile } from '@/platform/storage/byteFiles'
import { AnswerError, apiRequest, errorText, isNetworkRequestError } from '@/server/apiRequest'
import { absoluteUrl } from '@/server/appConfig'
import { confirmed, sentAgain } from '@/server/confirmed'
import { isGone } from '@/server/meaning'
import { type Fields, fieldsOf, numberOrNull, plainText, recordsOf } from '@/server/readers'
import { type JourneyPhoto, PHOTO_CONSENT_VERSION } from './journeyPhoto'
import { classifyUploadResponse, type UploadOutcome } from './photoUpload'

const API = '/api/v1/mobile'

/** Half a megabyte through a weak network. */
const UPLOAD_TIMEOUT_MS = 120_000

async function uploadForm(photo: JourneyPhoto): Promise<FormData> {
  const form = new FormData()
  await appendFile(form, 'file', photo.localUri, { name: `${photo.id}.jpg`, type: 'image/jpeg' })
  form.append('client_photo_id', photo.id)
  form.append('captured_at', photo.capturedAt)
  form.append('starred', String(photo.starred))
  form.append('consent_version', photo.consentVersion ?? PHOTO_CONSENT_VERSION)
  if (photo.consentAt) form.append('consented_at', photo.consentAt)
  const figures = {
    lat: photo.lat,
    lng: photo.lng,
    accuracy_m: photo.accuracyM,
    speed_mps: photo.speedMps,
    heading_deg: photo.headingDeg,
    roadbook_seq_no: photo.roadbookSeqNo,
    odometer_m: photo.odometerM,
  }
  for (const [name, figure] of Object.entries(figures)) {
    if (numberOrNull(figure) !== null) form.append(name, decimal(figure as number))
  }
  return form
}

/** Never in the form "1e-7", which a wait at a red light makes of a speed. */
const decimal = (figure: number): string => (Math.abs(figure) < 1e-6 ? '0' : String(figure))

/** Never fails. */
export async function uploadJourneyPhoto(accessToken: string, photo: JourneyPhoto): Promise<UploadOutcome> {
  let body: FormData
  try {
    body = await uploadForm(photo)
  } catch {
    // Tried again, this photo would hold up all others for ever.
    return { kind: 'rejected', message: '手机里的照片文件读不出来' }
  }
  const path = `${API}/tracks/${encodeURIComponent(photo.trackId)}/photos`
  try {
    return await confirmed<UploadOutcome>(
      async () => {
        const answer = await apiRequest(path, {
          method: 'POST',
          token: accessToken,
          body,
          timeoutMs: UPLOAD_TIMEOUT_MS,
        })
        const outcome = classifyUploadResponse(answer.status, answer.json)
        // The photo may have arrived all the same: a gateway doesn't wait for ever.
        if (outcome.kind === 'retry') throw new Error(outcome.message)
        return outcome
      },
      async () => {
        const photos = await listCloudJourneyPhotos(accessToken, photo)
        const arrived = photos.find(({ clientPhotoId }) => clientPhotoId === photo.id)
        return arrived ? { kind: 'uploaded', serverId: arrived.id } : null
      },
    )
  } catch (error) {
    const isOffline = isNetworkRequestError(error)
    return { kind: 'retry', message: isOffline ? '网络不通，稍后自动重试' : errorText(error, '上传失败') }
  }
}

const pathOf = (serverId: string) => `${API}/journey-photos/${encodeURIComponent(serverId)}`

/** Whether the server has it no more. Never fails. */
export async function deleteJourneyPhotoOnServer(accessToken: string, serverId: string): Promise<boolean> {
  try {
    const request = { method: 'DELETE', token: accessToken, answerMayBeEmpty: true } as const
    const answer = await sentAgain(() => apiRequest(pathOf(serverId), request))
    return answer.ok || isGone(answer)
  } catch {
    return false
  }
}

/** The server's copy may stay behind: the star is only an order of the pictures. Never fails. */
export async function setJourneyPhotoStarredOnServer(
  accessToken: string,
  serverId: string,
  starred: boolean,
): Promise<void> {
  const request = { method: 'PATCH', token: accessToken, body: { starred }, answerMayBeEmpty: true } as const
  await apiRequest(pathOf(serverId), request).catch(() => {})
}

const readPhoto = (photo: Fields) => ({
  id: plainText(photo.id),
  clientPhotoId: plainText(photo.client_photo_id),
  stageId: typeof photo.stage_id === 'string' ? photo.stage_id : null,
  capturedAt: plainText(photo.captured_at),
  roadbookSeqNo: numberOrNull(photo.roadbook_seq_no),
  starred: photo.starred === true,
  thumbUrl: absoluteUrl(plainText(photo.thumb_url ?? photo.url)),
  /** The picture is only given with the user's token. */
  requiresAuth: photo.requires_auth === true,
})

/** A photo as the server lists it. */
export type CloudJourneyPhoto = ReturnType<typeof readPhoto>

const LIST_FAILED = '照片列表加载失败，请稍后再试。'

/** Earliest first. Rejects with words that are fit to show. */
export async function listCloudJourneyPhotos(
  accessToken: string,
  { eventId, stageId }: { eventId: string; stageId?: string | null },
): Promise<CloudJourneyPhoto[]> {
  const query = new URLSearchParams({ event_id: eventId, ...(stageId && { stage_id: stageId }) })
  const answer = await apiRequest(`${API}/journey-photos?${query}`, { token: accessToken })
  if (!answer.ok) throw new AnswerError(LIST_FAILED, answer.status)
  return recordsOf(fieldsOf(answer.json).photos)
    .map(readPhoto)
    .sort((a, b) => (a.capturedAt < b.capturedAt ? -1 : a.capturedAt > b.capturedAt ? 1 : 0))
}
