/*
 * Draws a stored picture on a canvas at the wished size and encodes that canvas as a JPEG. The
 * second step stands alone, so that any canvas can be made into a photo.
 */
import { readBlob } from '../storage/byteFiles.web'
import type { FilePlace } from '../storage/filePlace'
import type { JpegWishes } from './jpeg'
import type { Photo } from './photoPicker'

export async function encodeJpeg(from: FilePlace, { width, height, quality }: JpegWishes): Promise<Photo> {
  const picture = await createImageBitmap(await readBlob(from))
  // The width wins when both are given: 4000 by 3000 with a width of 2048 is scaled by 0.512, to
  // 2048 by 1536.
  const scale = width ? width / picture.width : height ? height / picture.height : 1
  const canvas = document.createElement('canvas')
  canvas.width = Math.round(picture.width * scale)
  canvas.height = Math.round(picture.height * scale)
  canvas.getContext('2d')?.drawImage(picture, 0, 0, canvas.width, canvas.height)
  picture.close()
  return photoOf(canvas, quality)
}

export async function photoOf(canvas: HTMLCanvasElement, quality: number): Promise<Photo> {
  // A canvas that can't be encoded, such as one with a side of 0, gives null instead of an error.
  const content = await new Promise<Blob | null>((resolve) => canvas.toBlob(resolve, 'image/jpeg', quality))
  if (!content) throw new Error('The browser made no picture.')
  return { place: URL.createObjectURL(content), width: canvas.width, height: canvas.height }
}
