import { untilSaved } from '@/platform/storage/unsaved'
import { create, until } from '@/platform/store'
import type { JourneyPhoto } from './journeyPhoto'
import { savePhotoIndex } from './photoFiles'

const NO_PHOTOS = {
  /** Whose photos these are; null while nobody's are loaded. */
  userId: null as string | null,
  /** In the order in which they were taken. */
  records: [] as JourneyPhoto[],
  /** The server's ids of deleted photos that it still has. */
  deletions: [] as string[],
  hydrated: false,
  /** Uploads that nobody has asked for wait for a network that costs nothing. */
  wifiOnly: true,
  uploading: false,
  autoSaveToAlbum: false,
}

export type PhotoState = typeof NO_PHOTOS

/** The observable state. Its actions join it in `photoStore.ts`. */
export const photoState = create<PhotoState>()(() => NO_PHOTOS)

export const findPhoto = (id: string): JourneyPhoto | undefined =>
  photoState.getState().records.find((photo) => photo.id === id)

/** Shows the change at once; resolves when it is on disk, or couldn't be written: then it is tried again. */
export async function changePhotos(change: Partial<Pick<PhotoState, 'records' | 'deletions'>>): Promise<void> {
  photoState.setState(change)
  await save()
}

const saving = untilSaved()

async function save(): Promise<void> {
  const { userId, records, deletions, hydrated } = photoState.getState()
  if (userId === null || !hydrated) return
  await saving.save(() => savePhotoIndex(userId, records, deletions))
}

/** Changes the photo as it stands now. One that was removed meanwhile, or is another user's, stays as it is. */
export async function changePhoto(id: string, change: (photo: JourneyPhoto) => JourneyPhoto): Promise<void> {
  if (!findPhoto(id)) return
  const { records } = photoState.getState()
  await changePhotos({ records: records.map((photo) => (photo.id === id ? change(photo) : photo)) })
}

/** Gives the photos that the server lacks to another track. After a start they may still have to be read. */
export async function movePhotos(from: string, to: string): Promise<void> {
  await until(photoState, ({ hydrated }) => hydrated)
  const { records } = photoState.getState()
  const isMoved = ({ trackId, status }: JourneyPhoto) => trackId === from && status !== 'uploaded'
  if (!records.some(isMoved)) return
  await changePhotos({ records: records.map((photo) => (isMoved(photo) ? { ...photo, trackId: to } : photo)) })
}

/** Has the server delete it, now or later. */
export const addDeletion = (serverId: string): Promise<void> =>
  changePhotos({ deletions: [...photoState.getState().deletions, serverId] })
