import type { FilePlace } from '@/platform/storage/byteFiles'
import { withDefaults } from '@/server/storedRecords'
import type { RunTrack } from '../track/ingestionRuntime'

// A photo taken along a stage, and what may be done with it.

/** As the camera leaves it. */
const NEW_PHOTO = {
  id: '',
  trackId: '',
  eventId: '',
  stageId: '',
  roadbookVersionId: '',
  /** On the server's clock, ISO 8601. */
  capturedAt: '',
  lat: null as number | null,
  lng: null as number | null,
  accuracyM: null as number | null,
  speedMps: null as number | null,
  headingDeg: null as number | null,
  /** The active box, from 1. */
  roadbookSeqNo: null as number | null,
  odometerM: null as number | null,
  localUri: '' as FilePlace,
  rawWidth: null as number | null,
  rawHeight: null as number | null,
  /** "captured" until it was made smaller. */
  status: 'captured' as 'captured' | 'ready' | 'uploaded' | 'rejected',
  starred: false,
  attempts: 0,
  /** ms since the epoch */
  nextAttemptAt: 0,
  serverId: null as string | null,
  error: null as string | null,
  /** When and to which wording the user agreed that it is uploaded. */
  consentAt: null as string | null,
  consentVersion: null as string | null,
  /** The user took it back from the cloud: it is never offered again. */
  cloudDeleted: false,
  savedToAlbum: false,
}

export type JourneyPhoto = typeof NEW_PHOTO

/** Where the car was, and on which run. */
export interface CaptureContext extends RunTrack {
  nowMs: number
  /** What the phone's clock lacks to the server's. */
  clockOffsetMs: number
  lastPoint: (Pick<JourneyPhoto, 'accuracyM' | 'speedMps' | 'headingDeg'> & { lat: number; lng: number }) | null
  /** The active box, from 0. */
  currentIndex: number | null
  odometerM: number | null
}

export interface PictureSize {
  width: number
  height: number
}

/** @public */
export const MAX_PHOTOS_PER_TRACK = 100
/** 1 GiB: the track needs room as well. @public */
export const MIN_FREE_BYTES_TO_CAPTURE = 1024 ** 3
export const PHOTO_CONSENT_VERSION = '2026-10-04'

export const NO_ALBUM_PERMISSION = '没有相册权限，请在系统设置里允许Ranvik保存图片'

export const PHOTO_CONSENT_LINES = [
  '上传的照片只用于生成你本人的旅程故事，不用于其他用途。',
  '照片只有你自己看得到：不公开，组织方和平台也看不到图片。',
  '写完故事后可以随时删除云端的照片，手机里的照片不受影响。',
]

/** As an earlier version of the app may have stored it. */
export const storedPhoto = (photo: unknown): JourneyPhoto => withDefaults(photo, NEW_PHOTO)

export function buildPhotoRecord(
  id: string,
  localUri: FilePlace,
  context: CaptureContext,
  size: PictureSize | null,
): JourneyPhoto {
  const { trackId, eventId, stageId, roadbookVersionId, lastPoint, currentIndex, odometerM } = context
  return {
    ...NEW_PHOTO,
    id,
    trackId,
    eventId,
    stageId,
    roadbookVersionId,
    capturedAt: new Date(context.nowMs + context.clockOffsetMs).toISOString(),
    ...lastPoint,
    roadbookSeqNo: currentIndex === null ? null : currentIndex + 1,
    odometerM: odometerM === null ? null : Math.round(odometerM),
    localUri,
    rawWidth: size?.width ?? null,
    rawHeight: size?.height ?? null,
  }
}

export type CaptureBlock = { blocked: false } | { blocked: true; reason: 'limit' | 'storage'; message: string }

/** Unknown free space never blocks. */
export function captureBlock(photosInTrack: number, freeBytes: number | null): CaptureBlock {
  if (photosInTrack >= MAX_PHOTOS_PER_TRACK) {
    return { blocked: true, reason: 'limit', message: `本段已拍 ${MAX_PHOTOS_PER_TRACK} 张，到上限了` }
  }
  if (freeBytes !== null && freeBytes < MIN_FREE_BYTES_TO_CAPTURE) {
    return { blocked: true, reason: 'storage', message: '存储空间不足，先保证轨迹数据' }
  }
  return { blocked: false }
}

const isOnPhone = ({ status }: JourneyPhoto) => status === 'captured' || status === 'ready'

export const canChooseToUpload = (photo: JourneyPhoto): boolean =>
  isOnPhone(photo) && photo.consentAt === null && !photo.cloudDeleted

export function describeTrackPhotos(records: readonly JourneyPhoto[], trackId: string) {
  const photos = records.filter((photo) => photo.trackId === trackId)
  const unsent = photos.filter(isOnPhone)
  const waiting = unsent.filter((photo) => photo.consentAt !== null && !photo.cloudDeleted).length
  return {
    total: photos.length,
    uploaded: photos.filter(({ status }) => status === 'uploaded').length,
    rejected: photos.filter(({ status }) => status === 'rejected').length,
    waiting,
    localOnly: unsent.length - waiting,
  }
}

export const grantConsent = (
  records: readonly JourneyPhoto[],
  chosen: ReadonlySet<string>,
  consentAt: string,
): JourneyPhoto[] =>
  records.map((photo) =>
    chosen.has(photo.id) && canChooseToUpload(photo)
      ? { ...photo, consentAt, consentVersion: PHOTO_CONSENT_VERSION, attempts: 0, nextAttemptAt: 0, error: null }
      : photo,
  )

/** The cloud has it no more; it stays on the phone. */
export const markCloudDeleted = (photo: JourneyPhoto): JourneyPhoto => ({
  ...photo,
  status: 'ready',
  serverId: null,
  consentAt: null,
  consentVersion: null,
  cloudDeleted: true,
  error: null,
})
