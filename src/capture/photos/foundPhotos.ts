import { captureState } from '../track/captureState'
import { ingestionRuntime, type RunTrack } from '../track/ingestionRuntime'
import { readStoredData } from '../track/storage/restore'
import { trackBinding } from '../track/trackBinding'
import { type JourneyPhoto, storedPhoto } from './journeyPhoto'
import { photoExists, photoPlace, photosInFolder } from './photoFiles'

// After a power cut the index may be a minute and a half older than the pictures.

/** The user's latest runs, of which a picture may have been taken just before the end. */
async function latestRuns(records: readonly JourneyPhoto[], userId: string): Promise<RunTrack[]> {
  await readStoredData()
  const live = { trackId: captureState.getState().trackId, ...trackBinding() }
  const tracks = [...ingestionRuntime.pendingJourneys.journeys, live].filter((track) => track.userId === userId)
  const runs = tracks.flatMap(({ trackId, eventId, stageId, roadbookVersionId }) =>
    eventId && stageId && roadbookVersionId ? [{ trackId, eventId, stageId, roadbookVersionId }] : [],
  )
  const last = records.at(-1)
  return last && runs.every(({ trackId }) => trackId !== last.trackId) ? [...runs, last] : runs
}

/** Ids begin with the time of their picture. */
const takenAt = (id: string) => Number.parseInt(id.slice(1, 9), 36)

function foundPhoto(id: string, run: RunTrack, localUri: string): JourneyPhoto {
  const { trackId, eventId, stageId, roadbookVersionId } = run
  const capturedAt = new Date(takenAt(id)).toISOString()
  return storedPhoto({ id, trackId, eventId, stageId, roadbookVersionId, capturedAt, localUri, status: 'ready' })
}

/** A deletion that was cut off may have left a record without its picture. The record of an uploaded photo stays. */
const hasPicture = async ({ status, localUri }: JourneyPhoto, isInFolder: boolean) =>
  isInFolder || status === 'uploaded' || (await photoExists(localUri).catch(() => true))

/** Takes in whole pictures that the index doesn't know; they wait for consent like new ones. */
export async function withFoundPhotos(records: readonly JourneyPhoto[], userId: string): Promise<JourneyPhoto[]> {
  let all = [...records]
  for (const run of await latestRuns(records, userId)) {
    const ids = await photosInFolder(run.trackId)
    const known = all.filter(({ trackId }) => trackId === run.trackId)
    const isThere = await Promise.all(known.map((photo) => hasPicture(photo, ids.includes(photo.id))))
    const gone = known.filter((_, index) => !isThere[index])
    // A picture stays in the folder of the track that it was taken on, also when that one has got another id.
    const found = ids.filter((id) => takenAt(id) > 0 && all.every((photo) => photo.id !== id))
    all = [
      ...all.filter((photo) => !gone.includes(photo)),
      ...found.map((id) => foundPhoto(id, run, photoPlace(run.trackId, id))),
    ]
  }
  return all.sort((one, other) => Date.parse(one.capturedAt) - Date.parse(other.capturedAt))
}
