import { atMost } from '@/platform/patience'
import { type Photo, pickPhotos } from '@/platform/pictures/photoPicker'
import { smallerJpeg } from '@/platform/pictures/smallerJpeg'
import type { FilePlace } from '@/platform/storage/byteFiles'
import { oneAfterAnother } from '@/platform/turns'
import { MAX_SCREENSHOTS } from '../contactForms'
import { feedbackForm } from '../contactStore'

// A chosen picture is shown at once. What is sent is a smaller one, which a phone needs seconds for.

const JPEG_QUALITY = 0.85
/** Some browsers never say that their dialog was closed. */
const LONGEST_PICK_MS = 20_000

const held = () => feedbackForm.getState().typed.screenshots ?? []

/** Large pictures fill the memory of a phone if several are open. */
const inTurn = oneAfterAnother()
/** The smaller pictures, by the places of the chosen ones; null where one can't be read. */
const smaller = new Map<FilePlace, Promise<FilePlace | null>>()
let picking: Promise<void> = Promise.resolve()

/** Lets the user choose. Never rejects. */
export function addScreenshots(): Promise<void> {
  picking = pick().catch(() => {})
  return picking
}

async function pick(): Promise<void> {
  const room = MAX_SCREENSHOTS - held().length
  const photos = room > 0 ? await pickPhotos(room) : []
  for (const photo of photos) smaller.set(photo.place, prepare(photo))
  const screenshots = [...held(), ...photos.map(({ place }) => place)].slice(0, MAX_SCREENSHOTS)
  // Not by `type`, which does nothing while a form is sent: the feedback waits for these pictures.
  feedbackForm.setState(({ typed }) => ({ typed: { ...typed, screenshots } }))
}

async function prepare(photo: Photo): Promise<FilePlace | null> {
  const picture = await inTurn(() => smallerJpeg(photo, JPEG_QUALITY)).catch(() => null)
  if (picture) return picture.place
  feedbackForm.type({ screenshots: held().filter((place) => place !== photo.place) })
  return null
}

/** The screenshots of the form, once all of them can be sent. */
export async function preparedScreenshots(): Promise<FilePlace[]> {
  await atMost(LONGEST_PICK_MS, picking)
  const pictures = await Promise.all(held().map((place) => smaller.get(place) ?? null))
  return pictures.map((picture, index) => {
    if (picture === null) throw new Error(`第 ${index + 1} 张截图读不出来了，请删掉后重新添加。`)
    return picture
  })
}
