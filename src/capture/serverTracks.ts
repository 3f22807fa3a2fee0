/*
 * Gets the list of tracks for an access token and turns the untyped answer into records with fixed
 * fields. The answer's status is checked before its body is parsed, and a request that fails or is
 * refused ends in an error with a sentence for the screen.
 */
import { AnswerError, apiRequest } from '@/server/apiRequest'
import { fieldsOf, numberOrNull, recordsOf, textOrNull } from '@/server/readers'

const OFFLINE = '网络不通：先显示手机里的，联网后再看服务器收到多少。'
const FAILED = '服务器那边的同步情况没取到，稍后再试。'

/** @public */
export const parseServerTracks = (body: unknown) =>
  recordsOf(fieldsOf(body).items).flatMap((track) => {
    const trackKey = textOrNull(track.track_key)
    // The empty array makes `flatMap` drop an entry without a text key. Other missing fields get
    // null or a default instead.
    if (trackKey === null) return []
    return {
      trackKey,
      title: textOrNull(track.title) ?? '旅程',
      eventId: textOrNull(track.event_id),
      eventName: textOrNull(track.event_name),
      stageId: textOrNull(track.stage_id),
      stageName: textOrNull(track.stage_name),
      startedAt: textOrNull(track.started_at),
      /** "completed" once it is closed. */
      status: textOrNull(track.status) ?? 'completed',
      pointCount: numberOrNull(track.point_count) ?? 0,
    }
  })

/** A track as the server lists it. */
export type ServerTrack = ReturnType<typeof parseServerTracks>[number]

/** Rejects with words that are fit to show. */
export async function fetchServerTracks(accessToken: string): Promise<ServerTrack[]> {
  const answer = await apiRequest('/api/v1/mobile/my-tracks?include_active=true', { token: accessToken }).catch(
    (cause) => {
      // The sentence replaces the message only; the failure itself stays reachable as `cause`.
      throw new Error(OFFLINE, { cause })
    },
  )
  if (!answer.ok) throw new AnswerError(FAILED, answer.status)
  return parseServerTracks(answer.json)
}
