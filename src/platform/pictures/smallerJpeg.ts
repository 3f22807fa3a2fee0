import type { FilePlace } from '../storage/filePlace'
import { encodeJpeg } from './jpeg'
import type { Photo } from './photoPicker'

const LONG_EDGE_PX = 2048

interface Picture {
  place: FilePlace
  width: number | null
  height: number | null
}

/** A picture as it is sent: no larger than it will be shown, and without what the camera noted in it. */
export const smallerJpeg = ({ place, width, height }: Picture, quality: number): Promise<Photo> =>
  encodeJpeg(place, { ...resizeForLongEdge(width, height, LONG_EDGE_PX), quality })

/** The side to shrink to `limit`, the other one follows; null for a picture that is small enough. */
export function resizeForLongEdge(
  width: number | null | undefined,
  height: number | null | undefined,
  limit: number,
): { width: number } | { height: number } | null {
  if (!width || !height) return { width: limit }
  if (Math.max(width, height) <= limit) return null
  return width >= height ? { width: limit } : { height: limit }
}
