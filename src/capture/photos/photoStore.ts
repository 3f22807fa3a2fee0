import { requestAlbumWriteWithRationale } from '@/consent/permissions/permissions'
import { now } from '@/platform/clock'
import type { FilePlace } from '@/platform/storage/byteFiles'
import { withActions } from '@/platform/storeActions'
import { withFoundPhotos } from './foundPhotos'
import {
  buildPhotoRecord,
  type CaptureContext,
  grantConsent,
  type JourneyPhoto,
  markCloudDeleted,
  NO_ALBUM_PERMISSION,
  type PictureSize,
} from './journeyPhoto'
import { deleteJourneyPhotoOnServer, setJourneyPhotoStarredOnServer } from './photoApi'
import * as files from './photoFiles'
import { flushUploads, forgetFlush } from './photoFlush'
import { copyToAlbum, processPhotos, takeOver } from './photoProcessing'
import { changePhoto, changePhotos, findPhoto, photoState } from './photoState'

const createPhotoId = (time: number): string => `p${time.toString(36)}${Math.random().toString(36).slice(2, 12)}`

let hydration: Promise<void> = Promise.resolve()

async function load(userId: string): Promise<void> {
  const [index, autoSaveToAlbum] = await Promise.all([files.loadPhotoIndex(userId), files.autoSaveToAlbumEnabled()])
  const records = await withFoundPhotos(index.records, userId).catch(() => index.records)
  if (photoState.getState().userId !== userId) return
  photoState.setState({ ...index, records, autoSaveToAlbum, hydrated: true })
  void processPhotos()
}

/** Loads the photos of this user; of nobody, with null. */
function hydrate(userId: string | null): Promise<void> {
  if (photoState.getState().userId === userId && userId !== null) return hydration
  photoState.setState({ userId, records: [], deletions: [], hydrated: userId === null })
  forgetFlush()
  hydration = userId === null ? Promise.resolve() : load(userId)
  return hydration
}

/**
 * Keeps a picture that the camera has just taken. First it is written down, with the camera's own file: whatever
 * happens next, it is found again. Null without a user.
 */
async function capture(camera: FilePlace, size: PictureSize | null, context: CaptureContext) {
  await hydration
  const { userId, records, deletions } = photoState.getState()
  if (userId === null) return null
  const photo = buildPhotoRecord(createPhotoId(context.nowMs), camera, context, size)
  // Shown when it is safe: the crew may switch the phone off as soon as it counts the photo.
  await files.savePhotoIndex(userId, [...records, photo], deletions).catch(() => {})
  if (photoState.getState().userId !== userId) return null
  await changePhotos({ records: [...photoState.getState().records, photo] })
  await takeOver(photo)
  void processPhotos()
  return findPhoto(photo.id) ?? photo
}

async function setStarred(id: string, starred: boolean, accessToken: string | null): Promise<void> {
  const serverId = findPhoto(id)?.serverId
  if (serverId && accessToken) void setJourneyPhotoStarredOnServer(accessToken, serverId, starred)
  await changePhoto(id, (photo) => ({ ...photo, starred }))
}

/** Deletes the photo on the phone, and in the cloud as soon as the server can be asked. A copy in the album stays. */
async function remove(id: string, accessToken: string | null): Promise<void> {
  const photo = findPhoto(id)
  if (!photo) return
  const { records, deletions } = photoState.getState()
  photoState.setState({
    records: records.filter((one) => one.id !== id),
    ...(photo.serverId && { deletions: [...deletions, photo.serverId] }),
  })
  // The files first: a picture without a record would be taken in again.
  await Promise.all([photo.localUri, files.photoPlace(photo.trackId, id)].map(files.deletePhotoFile))
  await changePhotos({})
  if (photo.serverId && accessToken) void flushUploads({ accessToken })
}

async function consentAndUpload(ids: readonly string[], accessToken: string): Promise<void> {
  const { records } = photoState.getState()
  await changePhotos({ records: grantConsent(records, new Set(ids), new Date(now()).toISOString()) })
  await flushUploads({ accessToken, manual: true })
}

/** Whether the cloud has it no more. */
async function deleteFromCloud(id: string, accessToken: string): Promise<boolean> {
  const serverId = findPhoto(id)?.serverId
  if (!serverId || !(await deleteJourneyPhotoOnServer(accessToken, serverId))) return false
  await changePhoto(id, markCloudDeleted)
  return true
}

/** Gives the words to show. */
async function saveToAlbum(id: string): Promise<string> {
  if (!findPhoto(id)) return '照片已不在手机上'
  try {
    if (!(await requestAlbumWriteWithRationale())) return NO_ALBUM_PERMISSION
    const photo = findPhoto(id)
    if (!photo) return '照片已不在手机上'
    await copyToAlbum(photo)
    return '已存到相册'
  } catch {
    return '存相册没成功，请稍后再试'
  }
}

/** Gives the reason why it couldn't be switched on. */
async function setAutoSaveToAlbum(on: boolean): Promise<string | null> {
  if (on && !(await requestAlbumWriteWithRationale().catch(() => false))) return NO_ALBUM_PERMISSION
  photoState.setState({ autoSaveToAlbum: on })
  await files.setAutoSaveToAlbum(on)
  return null
}

const actions = {
  hydrate,
  capture,
  setStarred,
  remove,
  consentAndUpload,
  deleteFromCloud,
  saveToAlbum,
  setAutoSaveToAlbum,
  flushUploads,
}

/** The photos that the signed-in user took along stages. */
export const usePhotoStore = withActions(photoState, actions)

/** @public */
export type { JourneyPhoto }
