import { type FilePlace, fileSize, freeBytes, keepFile } from '@/platform/storage/byteFiles'
import { deleteFile, listFiles, writeText } from '@/platform/storage/files'
import { type JsonFile, jsonFile } from '@/platform/storage/jsonFile'
import { fieldsOf, textsOf } from '@/server/readers'
import { recordForms } from '@/server/storedRecords'
import { type JourneyPhoto, storedPhoto } from './journeyPhoto'

const FOLDER = 'journey-photos'

const fileName = (id: string) => id.replace(/[^A-Za-z0-9_-]/g, '_')

const forms = recordForms(1)

/** The photos in the order in which they were taken, and the server's ids of deleted ones that it still has. */
function readIndex(value: unknown, userId: string) {
  const { userId: owner, records, deletions } = fieldsOf(forms.read(value))
  if (owner !== userId || !Array.isArray(records)) return null
  const photos = records.filter((photo) => typeof fieldsOf(photo).id === 'string').map(storedPhoto)
  return { version: forms.latest, userId, records: photos, deletions: textsOf(deletions) }
}

export type PhotoIndex = NonNullable<ReturnType<typeof readIndex>>

const indexes = new Map<string, JsonFile<PhotoIndex>>()

function indexOf(userId: string): JsonFile<PhotoIndex> {
  const known = indexes.get(userId)
  if (known) return known
  const index = jsonFile(`${FOLDER}/index-${fileName(userId)}.json`, (value) => readIndex(value, userId), {
    hasCopies: true,
  })
  indexes.set(userId, index)
  return index
}

export async function loadPhotoIndex(userId: string): Promise<Pick<PhotoIndex, 'records' | 'deletions'>> {
  return (await indexOf(userId).load()) ?? { records: [], deletions: [] }
}

export const savePhotoIndex = (userId: string, records: JourneyPhoto[], deletions: string[]): Promise<void> =>
  indexOf(userId).save({ version: forms.latest, userId, records, deletions })

export const photoPlace = (trackId: string, photoId: string): FilePlace =>
  `${FOLDER}/${fileName(trackId)}/${fileName(photoId)}.jpg`

async function take(from: FilePlace, trackId: string, photoId: string): Promise<FilePlace> {
  const place = photoPlace(trackId, photoId)
  await keepFile(from, place)
  return place
}

export const keepRawPhoto = take

/** Puts the smaller picture in the place of the camera's, in one step. */
export const replacePhoto = take

/** The ids of the pictures that are whole in a track's folder. */
export async function photosInFolder(trackId: string): Promise<string[]> {
  const names = await listFiles(`${FOLDER}/${fileName(trackId)}`)
  const ids = names.filter((name) => name.endsWith('.jpg')).map((name) => name.slice(0, -'.jpg'.length))
  const sizes = await Promise.all(ids.map((id) => fileSize(photoPlace(trackId, id))))
  return ids.filter((_, index) => sizes[index])
}

/** A power cut leaves some files empty: those pictures are gone as well. */
export const photoExists = async (place: FilePlace): Promise<boolean> => Boolean(await fileSize(place))

export const deletePhotoFile = (place: FilePlace): Promise<void> => deleteFile(place).catch(() => {})

export const availableBytes = freeBytes

// Two marks that count for all users of the phone. Each is an empty file.

const hasMark = (name: string): Promise<boolean> =>
  listFiles(FOLDER).then(
    (names) => names.includes(name),
    () => false,
  )

const setMark = (name: string, on: boolean): Promise<void> =>
  (on ? writeText(`${FOLDER}/${name}`, '') : deleteFile(`${FOLDER}/${name}`)).catch(() => {})

const INTRO_SHOWN = '.intro-shown'
const AUTO_ALBUM = '.auto-album'

export const photoIntroShown = (): Promise<boolean> => hasMark(INTRO_SHOWN)
export const markPhotoIntroShown = (): Promise<void> => setMark(INTRO_SHOWN, true)
export const autoSaveToAlbumEnabled = (): Promise<boolean> => hasMark(AUTO_ALBUM)
export const setAutoSaveToAlbum = (on: boolean): Promise<void> => setMark(AUTO_ALBUM, on)
