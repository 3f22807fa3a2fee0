import { resizeForLongEdge } from '@/capture/photos/journeyPhoto'
import { encodeJpeg } from '@/platform/pictures/jpeg'
import { pickPhotos } from '@/platform/pictures/photoPicker'
import type { FilePlace } from '@/platform/storage/byteFiles'

const LONG_EDGE_PX = 2048
const JPEG_QUALITY = 0.85

/** Lets the user choose, and makes the pictures small enough to be sent. One that can't be read is left out. */
export async function pickScreenshots(most: number): Promise<FilePlace[]> {
  if (most <= 0) return []
  const places: FilePlace[] = []
  for (const { place, width, height } of (await pickPhotos(most)).slice(0, most)) {
    const resize = width && height ? resizeForLongEdge(width, height, LONG_EDGE_PX) : null
    const picture = await encodeJpeg(place, { ...resize, quality: JPEG_QUALITY }).catch(() => null)
    if (picture) places.push(picture.place)
  }
  return places
}
