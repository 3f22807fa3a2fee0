import { pickPhotos } from '@/platform/pictures/photoPicker'
import { smallerJpeg } from '@/platform/pictures/smallerJpeg'
import type { FilePlace } from '@/platform/storage/byteFiles'

const JPEG_QUALITY = 0.85

/** Lets the user choose, and makes the pictures small enough to be sent. One that can't be read is left out. */
export async function pickScreenshots(most: number): Promise<FilePlace[]> {
  if (most <= 0) return []
  const places: FilePlace[] = []
  for (const photo of await pickPhotos(most)) {
    const picture = await smallerJpeg(photo, JPEG_QUALITY).catch(() => null)
    if (picture) places.push(picture.place)
  }
  return places
}
