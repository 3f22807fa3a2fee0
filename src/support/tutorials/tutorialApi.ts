/*
 * Asks the server for the tutorial list or for one tutorial. Both go through fetchMaterial, which
 * hands the JSON of a good answer to the given reader and throws an AnswerError with a text for
 * the user when there is nothing to return.
 */
import { AnswerError, apiRequest } from '@/server/apiRequest'
import { isNotFound } from '@/server/meaning'
import { isFields } from '@/server/readers'
import { parseTutorialDetail, parseTutorialList, type TutorialDetail, type TutorialList } from './tutorial'

const MATERIALS = '/api/v1/mobile/materials'
const FAILED = '教程加载失败，请稍后再试。'

async function fetchMaterial<T>(
  path: string,
  token: string | null,
  { missing, read }: { missing: string; read: (json: unknown) => T | null },
): Promise<T> {
  const answer = await apiRequest(MATERIALS + path, { token, isForGuests: true })
  // Comes before the general failure because something missing has a text of its own.
  if (isNotFound(answer)) throw new AnswerError(missing, answer.status)
  const record = answer.ok ? read(answer.json) : null
  if (record === null) throw new AnswerError(FAILED, answer.status)
  return record
}

/** With a placement only what is offered there. */
export const fetchTutorials = (token: string | null, placement?: string): Promise<TutorialList> =>
  fetchMaterial(placement ? `?placement=${encodeURIComponent(placement)}` : '', token, {
    missing: '没有教程。',
    // parseTutorialList has no null result, so a body of the wrong shape must be refused here.
    read: (json) => (isFields(json) ? parseTutorialList(json) : null),
  })

export const fetchTutorial = (id: string, token: string | null): Promise<TutorialDetail> =>
  fetchMaterial(`/${encodeURIComponent(id)}`, token, { missing: '这条教程已下架。', read: parseTutorialDetail })
