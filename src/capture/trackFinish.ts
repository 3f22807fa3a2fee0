import { errorText } from '@/server/apiRequest'
import { isConflict } from '@/server/meaning'
import { saysArchived } from './parked/pendingJourney'
import { fetchServerTracks } from './serverTracks'
import { type FinishedMobileTrack, finishMobileTrack, isPermanentRejection, statusOf } from './trackApi'

type Finish = Parameters<typeof finishMobileTrack>[0]

/** Ends a track on the server, be it live or parked. Resolves once it is over there, whoever has ended it. */
export async function finishTrack(finish: Finish): Promise<Partial<FinishedMobileTrack>> {
  try {
    return await finishMobileTrack(finish)
  } catch (refusal) {
    if (await isOver(finish, refusal)) return {}
    throw refusal
  }
}

/** The server may refuse because it has ended the track itself, or because the stage can't be ended yet. */
async function isOver({ accessToken, trackId }: Finish, refusal: unknown): Promise<boolean> {
  // An event that is closed has no open tracks either.
  if (saysArchived(errorText(refusal, ''))) return true
  if (!isConflict(refusal)) return false
  const tracks = await fetchServerTracks(accessToken).catch(() => [])
  return tracks.some(({ trackKey, status }) => trackKey === trackId && status === 'completed')
}

/** Whether the server refuses a finish for good. After any other failure it is sent again by itself. */
export const isFinishRefused = (failure: unknown): boolean =>
  isPermanentRejection(statusOf(failure)) && !isConflict(failure)
