import { deleteFile } from '@/platform/storage/files'
import { jsonFile } from '@/platform/storage/jsonFile'
import { plainId } from '@/platform/storage/plainId'
import { isFields } from '@/server/readers'
import { draftHasContent, emptyDraft, type RouteDraft } from './routeDraft'

// The one contribution that each user is writing. What is under review already is never kept here.

/** Fields that are missing, or of another kind than they have to be, begin anew. */
function parseDraft(value: unknown): RouteDraft | null {
  if (!isFields(value)) return null
  const fresh = emptyDraft()
  const fits = ([name, field]: [string, unknown]) => {
    const wanted = fresh[name as keyof RouteDraft]
    if (wanted === undefined) return false
    return wanted === null || (typeof wanted === typeof field && Array.isArray(wanted) === Array.isArray(field))
  }
  return { ...fresh, ...Object.fromEntries(Object.entries(value).filter(fits)) }
}

const fileOf = (userId: string) =>
  jsonFile(`ranvik-route-draft-${plainId(userId)}.json`, parseDraft, { hasCopies: true })

/** Where the phone's copies of the draft's photos are. */
export const draftPhotoFolder = (userId: string): string => `ranvik-route-photos-${plainId(userId)}`

export const readDraft = (userId: string): Promise<RouteDraft | null> => fileOf(userId).load()

/** An empty draft never takes the place of one with something in it; null deletes it. Rejects when it can't be kept. */
export async function writeDraft(userId: string, draft: RouteDraft | null): Promise<void> {
  if (draft === null) {
    await fileOf(userId).remove()
    await deleteFile(draftPhotoFolder(userId)).catch(() => {})
  } else if (draft.submissionId === null && draftHasContent(draft)) await fileOf(userId).save(draft)
}
