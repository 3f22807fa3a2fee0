import { addressOf, type FilePlace } from '../storage/filePlace'
import type { Photo } from './photoPicker'

export interface JpegWishes {
  /** One side; the other follows. The picture keeps its size without any. */
  width?: number
  height?: number
  /** 0 to 1 */
  quality: number
}

/** Makes a JPEG of a picture, in a new file that waits for `keepFile`. What the camera noted in it stays behind. */
export async function encodeJpeg(from: FilePlace, { width, height, quality }: JpegWishes): Promise<Photo> {
  const { ImageManipulator, SaveFormat } = await import('expo-image-manipulator')
  const work = ImageManipulator.manipulate(addressOf(from))
  if (width || height) work.resize({ width: width ?? null, height: height ?? null })
  try {
    const picture = await work.renderAsync()
    try {
      const { uri, ...sides } = await picture.saveAsync({ format: SaveFormat.JPEG, compress: quality })
      return { place: uri, width: sides.width, height: sides.height }
    } finally {
      // A picture of the camera takes 50 MB until it is let go.
      picture.release()
    }
  } finally {
    work.release()
  }
}
