/*
 * Keeps the signed-in user's route photos: the pictures as files, their records in one index file
 * per user. A capture moves the picture into its folder, waits for the index to be read, then adds
 * the record and saves the list. Copying to the album goes through the same list, where a flag on
 * the record prevents a second copy. The user can change during any wait, so results are checked
 * against the current user before they are put in the store.
 */
import { NO_ALBUM_PERMISSION, type PictureSize } from '@/capture/photos/journeyPhoto'
import { autoSaveToAlbumEnabled } from '@/capture/photos/photoFiles'
import { requestAlbumWriteWithRationale } from '@/consent/permissions/permissions'
import { now } from '@/platform/clock'
import { saveToAlbum } from '@/platform/pictures/album'
import { smallerJpeg } from '@/platform/pictures/smallerJpeg'
import { type FilePlace, keepFile } from '@/platform/storage/byteFiles'
import { deleteFile } from '@/platform/storage/files'
import { untilSaved } from '@/platform/storage/unsaved'
import { create } from '@/platform/store'
import { fieldsOf } from '@/server/readers'
import { signedInUserId } from '@/session/signedInUser'
import { newClientId } from '../journey/localJourney'
import { fileNameOf, ownFile } from '../ownFile'
import {
  buildExplorePhoto,
  type ExplorePhoto,
  type PhotoFix,
  type PhotoRoute,
  storedExplorePhoto,
} from './explorePhoto'

export type { ExplorePhoto }

/**
 * The camera's file at rawUri is handed over: once a smaller copy is in place, it is deleted.
 */
interface Shot {
  rawUri: FilePlace
  size: PictureSize
  route: PhotoRoute
  fix: PhotoFix | null
}

interface ExplorePhotoStore {
  userId: string | null
  /** In the order in which they were taken. */
  records: ExplorePhoto[]
  hydrate: (userId: string | null) => Promise<void>
  /** Null when the photo is nobody's: the user left while it was made ready. */
  capture: (shot: Shot) => Promise<ExplorePhoto | null>
  /** Puts these into the phone's album, each once. Gives the words to show. */
  saveToAlbum: (ids: readonly string[]) => Promise<string>
}

const FOLDER = 'explore-photos'
const JPEG_QUALITY = 0.82

/**
 * An index without a list of records reads as null. Single entries without a text id are dropped,
 * and the rest get defaults for fields they lack.
 */
const indexOf = (userId: string) =>
  ownFile(
    userId,
    `${FOLDER}/index-${fileNameOf(userId)}`,
    ({ records }) =>
      Array.isArray(records)
        ? records.filter((photo) => typeof fieldsOf(photo).id === 'string').map(storedExplorePhoto)
        : null,
    { hasCopies: true },
  )

/** Puts the camera's picture in its place, smaller if that can be done. */
async function keep({ rawUri, size }: Shot, place: FilePlace): Promise<void> {
  // The original is deleted only after the smaller copy is in place. If shrinking or keeping that
  // copy fails, the original is kept instead; a failure of that too goes on to the caller.
  try {
    const smaller = await smallerJpeg({ place: rawUri, ...size }, JPEG_QUALITY)
    await keepFile(smaller.place, place)
    await deleteFile(rawUri).catch(() => {})
  } catch {
    await keepFile(rawUri, place)
  }
}

/** The photos that the signed-in user took along explore routes. None is ever deleted. */
export const useExplorePhotoStore = create<ExplorePhotoStore>()((set, get) => {
  let reading: Promise<void> = Promise.resolve()
  const saving = untilSaved()

  async function read(userId: string) {
    const records = await indexOf(userId).load()
    // Another user may have signed in while the file was read; their list must not be replaced by
    // this one.
    if (get().userId === userId) set({ records: records ?? [] })
  }

  // Takes the complete new list, not a difference. It is shown at once and written afterwards,
  // under the user who was current at the call.
  function change(records: ExplorePhoto[]): Promise<void> {
    const { userId } = get()
    if (userId === null) return Promise.resolve()
    set({ records })
    return saving.save(() => indexOf(userId).save(() => ({ records })))
  }

  /** Whether the album has it. */
  async function copyToAlbum(id: string): Promise<boolean> {
    const photo = get().records.find((one) => one.id === id)
    // Already copied counts as success without a second copy; an unknown id counts as failure.
    if (!photo || photo.savedToAlbum) return photo !== undefined
    try {
      await saveToAlbum(photo.localUri)
    } catch {
      return false
    }
    // The list is read again because photos may have been added while the album was busy. The flag
    // is set only after the copy worked, so a failed one can be tried again.
    await change(get().records.map((one) => (one.id === id ? { ...one, savedToAlbum: true } : one)))
    return true
  }

  return {
    userId: null,
    records: [],

    hydrate(userId) {
      // A second call for the same user shares the read that is under way or done.
      if (get().userId === userId) return reading
      // Before anything is read: nobody sees the photos of the user before, nor adds to them.
      set({ userId, records: [] })
      reading = userId === null ? Promise.resolve() : read(userId)
      return reading
    },

    async capture(shot) {
      const { userId } = get()
      // Both the store and the session must still name the user who pressed the button. It is
      // asked again after the waits below.
      const isOwn = () => userId !== null && get().userId === userId && signedInUserId() === userId
      if (userId === null || !isOwn()) return null
      // Taken before the slow work on the picture, so that id and record carry the moment of the
      // shot.
      const takenAt = now()
      const id = newClientId('e', takenAt)
      const localUri = `${FOLDER}/${fileNameOf(shot.route.id)}/${id}.jpg`
      await keep(shot, localUri)
      // The read replaces the whole list when it ends. A photo added before that would vanish from
      // it, and saving early would write an index without the older photos.
      await reading
      if (!isOwn()) return null
      const { size, route, fix } = shot
      const photo = buildExplorePhoto({ id, localUri, size, route, fix, now: takenAt })
      await change([...get().records, photo])
      // Not waited for, so the album can't delay the capture. It starts after the record is in the
      // list, where copyToAlbum looks for it.
      void autoSaveToAlbumEnabled().then((isOn) => isOn && copyToAlbum(id))
      return photo
    },

    async saveToAlbum(ids) {
      if (!(await requestAlbumWriteWithRationale().catch(() => false))) return NO_ALBUM_PERMISSION
      let failed = 0
      // One after the other, and a failure doesn't stop the rest. Of three photos with one already
      // copied and two failing, two are reported.
      for (const id of ids) if (!(await copyToAlbum(id))) failed += 1
      return failed > 0 ? `${failed} 张没有存成，请稍后再试` : '已存到相册，写旅程故事时可以选用'
    },
  }
})
