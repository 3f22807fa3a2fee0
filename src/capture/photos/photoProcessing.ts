import { saveToAlbum } from '@/platform/pictures/album'
import { smallerJpeg } from '@/platform/pictures/smallerJpeg'
import type { JourneyPhoto } from './journeyPhoto'
import { deletePhotoFile, keepRawPhoto, photoExists, photoPlace, replacePhoto } from './photoFiles'
import { changePhoto, findPhoto, photoState } from './photoState'

// From the camera's picture to the one that is kept: taken over at once, made smaller when there is time.

const JPEG_QUALITY = 0.82

const arriving = new Map<string, Promise<void>>()

/**
 * Takes the camera's file over. Its record is on disk already, so a kill leaves it in one of two places, and this
 * finds it in either.
 */
export function takeOver({ id, trackId, localUri }: JourneyPhoto): Promise<void> {
  const place = photoPlace(trackId, id)
  if (localUri === place) return Promise.resolve()
  const known = arriving.get(id)
  if (known) return known
  const arrival = (async () => {
    try {
      if (!(await photoExists(place))) await keepRawPhoto(localUri, trackId, id)
      await changePhoto(id, (photo) => ({ ...photo, localUri: place }))
    } catch {
      // The picture stays where the camera put it.
    } finally {
      arriving.delete(id)
    }
  })()
  arriving.set(id, arrival)
  return arrival
}

async function shrink({ id, trackId, localUri, rawWidth, rawHeight }: JourneyPhoto): Promise<void> {
  const { userId } = photoState.getState()
  const smaller = await smallerJpeg({ place: localUri, width: rawWidth, height: rawHeight }, JPEG_QUALITY)
  // Removed meanwhile: its file must not come back.
  if (photoState.getState().userId === userId && !findPhoto(id)) return deletePhotoFile(smaller.place)
  const place = await replacePhoto(smaller.place, trackId, id)
  await changePhoto(id, (photo) => ({ ...photo, localUri: place }))
}

/** Rejects when the album doesn't take it. */
export async function copyToAlbum({ id, localUri }: JourneyPhoto): Promise<void> {
  await saveToAlbum(localUri)
  await changePhoto(id, (photo) => ({ ...photo, savedToAlbum: true }))
}

let processing = false

/** Makes ready what was taken, one after the other; also what an earlier run of the app left. */
export async function processPhotos(): Promise<void> {
  if (processing) return
  processing = true
  try {
    for (;;) {
      const taken = photoState.getState().records.find(({ status }) => status === 'captured')
      if (!taken) return
      await takeOver(taken)
      const photo = findPhoto(taken.id)
      if (!photo) continue
      // A picture that can't be made smaller is good as it is.
      await shrink(photo).catch(() => {})
      await changePhoto(photo.id, (one) => ({ ...one, status: 'ready' }))
      const ready = findPhoto(photo.id)
      if (ready && photoState.getState().autoSaveToAlbum) await copyToAlbum(ready).catch(() => {})
    }
  } finally {
    processing = false
  }
}
