import type { Photo } from '@/platform/pictures/photoPicker'
import { smallerJpeg } from '@/platform/pictures/smallerJpeg'
import { deleteFile } from '@/platform/storage/files'
import { mayHaveArrived } from '@/server/apiRequest'
import { fetchStory, uploadStoryPhoto } from './storyApi'
import type { StoryPhoto } from './storyRecords'

const JPEG_QUALITY = 0.82

/** Whatever the work is waiting for, a stalled network for one: it is over when the user ends it. */
const untilStopped = <T>(signal: AbortSignal, work: Promise<T>): Promise<T> =>
  new Promise((resolve, reject) => {
    const stop = () => reject(new Error('Stopped'))
    if (signal.aborted) stop()
    signal.addEventListener('abort', stop)
    work.then(resolve, reject).finally(() => signal.removeEventListener('abort', stop))
  })

interface Destination {
  accessToken: string
  storyId: string
  signal: AbortSignal
  /** Called with each photo as soon as the server has it. */
  arrived: (photo: StoryPhoto) => void
}

/** Sends photos to a story, one after another. Gives how many did not arrive. */
export async function uploadPhotos(photos: Photo[], destination: Destination): Promise<number> {
  const { accessToken, storyId, signal, arrived } = destination
  const look = async () => (await fetchStory(accessToken, storyId)).photos
  /** Photos that the story has already, so that a new one can be told; null when they couldn't be loaded. */
  let known = await untilStopped(signal, look()).catch(() => null)

  /** The photo whose answer was lost; null with several new ones, since nobody can tell which is which. */
  async function newOne(): Promise<StoryPhoto | null> {
    const before = known
    if (!before) return null
    known = await look()
    const [first = null, ...others] = known.filter(({ id }) => before.every((photo) => photo.id !== id))
    return others.length === 0 ? first : null
  }

  async function send(photo: Photo): Promise<StoryPhoto> {
    const { place } = await smallerJpeg(photo, JPEG_QUALITY)
    try {
      return await uploadStoryPhoto(accessToken, storyId, place, signal).catch(async (failure) => {
        const found = mayHaveArrived(failure) && !signal.aborted ? await newOne() : null
        if (!found) throw failure
        return found
      })
    } finally {
      void deleteFile(place).catch(() => {})
    }
  }

  let missing = photos.length
  for (const photo of photos) {
    if (signal.aborted) break
    try {
      const sent = await untilStopped(signal, send(photo))
      known?.push(sent)
      missing -= 1
      arrived(sent)
    } catch {
      // Counted.
    }
  }
  return missing
}
