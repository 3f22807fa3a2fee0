import type { SentFile } from '../wire/forms'

export interface StoredPhoto {
  id: string
  userId: string
  trackId: string
  eventId: string
  stageId: string | null
  clientPhotoId: string
  capturedAt: string
  starred: boolean
  consentVersion: string
  consentedAt: string
  lat: number | null
  lng: number | null
  roadbookSeqNo: number | null
  file: SentFile
}

/** The journey photos that users have in the cloud. */
export class Photos {
  private photos = new Map<string, StoredPhoto>()
  /** Deleted ones are never taken again. */
  private deleted = new Set<string>()
  private count = 0

  list = (userId?: string): StoredPhoto[] =>
    [...this.photos.values()].filter((photo) => userId === undefined || photo.userId === userId)

  get = (id: string): StoredPhoto | undefined => this.photos.get(id)

  /** The phone sends a photo again when it didn't hear the answer: it stays one photo. */
  find = (userId: string, clientPhotoId: string): StoredPhoto | undefined =>
    this.list(userId).find((photo) => photo.clientPhotoId === clientPhotoId)

  isDeleted = (userId: string, clientPhotoId: string): boolean => this.deleted.has(`${userId}/${clientPhotoId}`)

  add(photo: Omit<StoredPhoto, 'id'>): StoredPhoto {
    this.count += 1
    const stored = { ...photo, id: `photo-${this.count}` }
    this.photos.set(stored.id, stored)
    return stored
  }

  delete({ id, userId, clientPhotoId }: StoredPhoto): void {
    this.photos.delete(id)
    this.deleted.add(`${userId}/${clientPhotoId}`)
  }
}
