import { encodeJpeg } from '@/platform/pictures/jpeg'
import type { Photo } from '@/platform/pictures/photoPicker'

const LONG_EDGE_PX = 2048

/** A picture as it is sent: no larger than it will be shown, and without what the camera noted in it. */
export function smallerJpeg({ place, width, height }: Photo, quality: number): Promise<Photo> {
  const isLarge = Math.max(width, height) > LONG_EDGE_PX
  const size = isLarge && (width >= height ? { width: LONG_EDGE_PX } : { height: LONG_EDGE_PX })
  return encodeJpeg(place, { ...size, quality })
}
