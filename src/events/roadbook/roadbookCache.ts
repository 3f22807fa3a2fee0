import { now } from '@/platform/clock'
import { deleteFile, listFiles, readText } from '@/platform/storage/files'
import { jsonFile } from '@/platform/storage/jsonFile'
import { askedDownload, type Download, hurry } from './downloadOrder'
import { addToCatalog, entryOf, inSteps, loadCatalog, migrationOwner, parseDocument } from './roadbookCatalog'
import { ROADBOOK_CACHE_SCHEMA_VERSION, type RoadbookDocument } from './roadbookDocument'
import { documentPath, pictureRoot, pictureScope, safeName, stableHash } from './roadbookPaths'
import { countMissingPictures, storePictures } from './roadbookPictures'

// The roadbooks on the phone, each user's apart. A stored document and its pictures stay as they are until the next
// version is there with its own: pictures first, then the document in one step. The old pictures go when that has
// reached the disk: until then a power cut brings the version before it back.

const documentFile = (eventId: string, stageId: string | null, userId?: string | null) =>
  jsonFile(documentPath(eventId, stageId, userId), parseDocument, { hasCopies: true })

const SETTLED_MS = 120_000

/** The last save of each picture root, while it runs or waits. */
const saves = new Map<string, { content: string; order: Download; done: Promise<RoadbookDocument> }>()

/** One after another for each picture root: a save would take another's new pictures for old ones. */
function inTurn(
  root: string,
  content: string,
  save: (order: Download) => Promise<RoadbookDocument>,
  order: Download = askedDownload(),
): Promise<RoadbookDocument> {
  const last = saves.get(root)
  // They wait for each other, so all are as urgent as the most urgent one.
  const shared = last?.order ?? order
  const begin = () => save(shared)
  const done = last ? last.done.then(begin, begin) : begin()
  saves.set(root, { content, order: shared, done })
  const forget = () => {
    if (saves.get(root)?.done === done) saves.delete(root)
  }
  done.then(forget, forget)
  return done
}

/**
 * Downloads the document's pictures and stores both; gives the document with the local pictures' addresses. `mayReplace`
 * is asked when all is there, just before the earlier document goes, and throws when that one has to stay.
 */
export function saveDownloadedRoadbook(
  document: RoadbookDocument,
  userId?: string | null,
  mayReplace = () => {},
  order: Download = askedDownload(),
): Promise<RoadbookDocument> {
  const root = pictureRoot(document, userId)
  const content = JSON.stringify([entryOf(document), document.currentVersion.id])
  const last = saves.get(root)
  if (last && order.isAsked) hurry(last.order)
  // Whoever asks for what is on its way must not wait for every picture twice.
  if (last?.content === content) return last.done
  return inTurn(root, content, (shared) => saveInto(root, document, userId, mayReplace, shared), order)
}

/** The phone's own words are for developers, and nearly always mean the same. */
const orSayWhy = (saving: Promise<void>): Promise<void> =>
  saving.catch((cause) => {
    throw new Error('路书存不进手机，多半是存储空间满了。腾出一些空间，再下载一次。', { cause })
  })

async function saveInto(
  root: string,
  document: RoadbookDocument,
  userId: string | null | undefined,
  mayReplace: () => void,
  order: Download,
): Promise<RoadbookDocument> {
  const { eventId, stageId } = entryOf(document)
  const versionId = document.currentVersion.id
  const folder = `${root}/${safeName(versionId)}/${stableHash(versionId)}-${now()}`
  const file = documentFile(eventId, stageId, userId)
  try {
    const earlier = await file.load()
    const { stored, isComplete } = await storePictures(document, folder, earlier, order)
    if (!isComplete && isWorse(stored, earlier)) {
      throw new Error('路书图片未能全部下载，已保留原来的路书。请检查网络和存储空间后重试。')
    }
    // Listed first: an entry without a document is passed over, a document without an entry would not be found.
    if (userId) await orSayWhy(addToCatalog(userId, { eventId, stageId }))
    mayReplace()
    await orSayWhy(file.save(stored))
    latest.set(root, stored)
    setTimeout(() => {
      if (latest.get(root) === stored) inTurn(root, 'settle', () => settle(root, stored, userId)).catch(() => {})
    }, SETTLED_MS)
    return stored
  } catch (error) {
    await deleteFile(folder).catch(() => {})
    throw error
  }
}

/** What was saved last in this run of the app, by picture root. */
const latest = new Map<string, RoadbookDocument>()

/** The copy gets the new version too, and the pictures of the one before are needed no more. */
async function settle(root: string, stored: RoadbookDocument, userId?: string | null): Promise<RoadbookDocument> {
  if (latest.get(root) !== stored) return stored
  latest.delete(root)
  const { eventId, stageId } = entryOf(stored)
  await documentFile(eventId, stageId, userId).save(stored)
  await deleteOldPictures(root, stored, userId)
  return stored
}

/** A corrected roadbook counts for more than its pictures: it may have new warnings. */
const isWorse = (document: RoadbookDocument, earlier: RoadbookDocument | null) =>
  earlier?.cacheSchemaVersion === ROADBOOK_CACHE_SCHEMA_VERSION &&
  earlier.currentVersion.id === document.currentVersion.id &&
  countMissingPictures(earlier) < countMissingPictures(document)

/** Deletes what no stored document names, left over by killed downloads included. */
async function deleteOldPictures(root: string, document: RoadbookDocument, userId?: string | null): Promise<void> {
  const { eventId } = document.event
  // An event's own document can share the folder with a stage's, an adopted one with those that belong to nobody.
  const owners = userId ? [userId] : [null, await migrationOwner()]
  const paths = owners.flatMap((owner) =>
    [null, pictureScope(document)].map((stageId) => documentPath(eventId, stageId, owner)),
  )
  const texts = await Promise.all(paths.map(readText))
  for (const version of await listFiles(root)) {
    for (const save of await listFiles(`${root}/${version}`)) {
      const folder = `${root}/${version}/${save}`
      if (!texts.some((text) => text?.includes(`${folder}/`))) await deleteFile(folder)
    }
  }
}

/** The user's documents in the order in which they were saved. */
export const loadDownloadedRoadbooksForUser = async (userId: string): Promise<RoadbookDocument[]> =>
  inSteps(await loadCatalog(userId), ({ eventId, stageId }) => documentFile(eventId, stageId, userId).load())

/** The event's roadbook without a stage. */
export const loadDownloadedRoadbook = (eventId: string, userId?: string | null): Promise<RoadbookDocument | null> =>
  documentFile(eventId, null, userId).load()

export const loadDownloadedStageRoadbook = (
  eventId: string,
  stageId: string,
  userId?: string | null,
): Promise<RoadbookDocument | null> => documentFile(eventId, stageId, userId).load()
