import type { Photo } from '@/platform/pictures/photoPicker'
import { smallerJpeg } from '@/platform/pictures/smallerJpeg'
import { deleteFile } from '@/platform/storage/files'
import { confirmed } from '@/server/confirmed'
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

/** Sends the photos of one story. */
export function photoUploads(accessToken: string, storyId: string) {
  /** Those that the server was seen to have. */
  const known = new Set<string>()

  /** What a lost answer would have told; with several new ones nobody can tell which is which. */
  function newOne(photos: StoryPhoto[]): StoryPhoto | null {
    const [first = null, ...others] = photos.filter(({ id }) => !known.has(id))
    for (const { id } of photos) known.add(id)
    return others.length === 0 ? first : null
  }

  async function send(photo: Photo, signal: AbortSignal): Promise<StoryPhoto> {
    const { place } = await smallerJpeg(photo, JPEG_QUALITY)
    try {
      return await confirmed(
        () => uploadStoryPhoto(accessToken, storyId, place, signal),
        async () => (signal.aborted ? null : newOne((await fetchStory(accessToken, storyId)).photos)),
      )
    } finally {
      void deleteFile(place).catch(() => {})
    }
  }

  return {
    /** One after another; `arrived` gets each as soon as the server has it. Gives how many did not arrive. */
    async upload(photos: Photo[], signal: AbortSignal, arrived: (photo: StoryPhoto) => void): Promise<number> {
      let missing = photos.length
      for (const photo of photos) {
        if (signal.aborted) break
        try {
          const sent = await untilStopped(signal, send(photo, signal))
          known.add(sent.id)
          missing -= 1
          arrived(sent)
        } catch {
          // Counted.
        }
      }
      return missing
    },
    /** They are no answer to what is sent next. */
    know(photos: readonly StoryPhoto[]): void {
      for (const { id } of photos) known.add(id)
    },
  }
}
