import { isPicture } from '@/platform/pictures/pictureKind'
import { apiRequest } from '@/server/apiRequest'
import { fetchMobile } from '@/server/mobileApi'
import { type RoadbookDocument, readDocument } from './roadbookDocument'

/** Hundreds of boxes over a hotel's network. */
const ROADBOOK_TIMEOUT_MS = 120_000

const turns = new WeakMap<RoadbookDocument, number>()
let questions = 0

/** Tells in which order roadbooks were asked for, whatever order they come in; 0 for a roadbook from the disk. */
export const turnOf = (document: RoadbookDocument): number => turns.get(document) ?? 0

async function fetchRoadbook(token: string, path: string): Promise<RoadbookDocument> {
  questions += 1
  const turn = questions
  const document = await fetchMobile(`/events/${path}/roadbook/current`, {
    token,
    timeoutMs: ROADBOOK_TIMEOUT_MS,
    fallback: '路书下载失败。',
    read: readDocument,
  })
  turns.set(document, turn)
  return document
}

/** The event's roadbook without a stage. */
export const fetchCurrentRoadbook = (token: string, eventId: string): Promise<RoadbookDocument> =>
  fetchRoadbook(token, encodeURIComponent(eventId))

export const fetchCurrentStageRoadbook = (token: string, eventId: string, stageId: string): Promise<RoadbookDocument> =>
  fetchRoadbook(token, `${encodeURIComponent(eventId)}/stages/${encodeURIComponent(stageId)}`)

/** The text of a vector picture. */
export async function fetchDrawing(url: string): Promise<string> {
  const [, base = '', path = ''] = /^([a-z]+:\/\/[^/]+)(.*)$/i.exec(url) ?? []
  const { ok, status, text } = await apiRequest(path, { base, isAnswer: isPicture })
  if (!ok) throw new Error(`${status}: ${url}`)
  return text
}
