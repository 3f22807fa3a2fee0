/*
 * Lets the user choose image files and decodes each one just to measure it. One that can't be
 * decoded is kept, with sides of 0.
 */
import { chooseFiles } from '../otherApps/chooseFiles.web'
import type { Photo } from './photoPicker'

async function toPhoto(file: File): Promise<Photo> {
  const picture = await createImageBitmap(file).catch(() => null)
  const { width = 0, height = 0 } = picture ?? {}
  picture?.close()
  return { place: URL.createObjectURL(file), width, height }
}

export async function pickPhotos(most: number): Promise<Photo[]> {
  const files = await chooseFiles({ accept: 'image/*', multiple: most > 1 })
  return Promise.all(files.slice(0, most).map(toPhoto))
}
