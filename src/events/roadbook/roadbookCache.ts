import { now } from '@/platform/clock'
import { deleteFile, listFiles, readText } from '@/platform/storage/files'
import { jsonFile } from '@/platform/storage/jsonFile'
import { oneAfterAnother } from '@/platform/turns'
import { askedDownload, type Download, hurry } from './downloadOrder'
import { turnOf } from './roadbookApi'
import { addToCatalog, entryOf, inSteps, loadCatalog, migrationOwner, parseDocument } from './roadbookCatalog'
import type { RoadbookDocument } from './roadbookDocument'
import { documentPath, pictureRoot, pictureScope, safeName, stableHash } from './roadbookPaths'
import { countMissingPictures, storePictures } from './roadbookPictures'

// The roadbooks on the phone, each user's apart. A stored document and its pictures stay as they are until the next
// version is there with its own: pictures first, then the document in one step. The old pictures go when that has
// reached the disk: until then a power cut brings the version before it back. Pictures that have come stay, whatever
// becomes of their download: the next one of that version goes on with them.

const documentFile = (place: string) => jsonFile(place, parseDocument, { hasCopies: true })

function placeOf(document: RoadbookDocument, userId?: string | null): string {
  const { eventId, stageId } = entryOf(document)
  return documentPath(eventId, stageId, userId)
}

const SETTLED_MS = 120_000

interface Wishes {
  order?: Download
  /** Asked when all is there, just before the earlier document goes; throws when that one has to stay. */
  mayReplace?: () => void
  /** The version that comes next, of which the phone may have pictures already. */
  nextVersion?: () => string | undefined
}

/** The documents that were saved since the app started, by their files. `turn`: in which order they were asked for. */
const latest = new Map<string, { stored: RoadbookDocument; turn: number }>()

/** Downloads the document's pictures and stores both; gives the document with the local pictures' addresses. */
export const saveDownloadedRoadbook = (
  document: RoadbookDocument,
  userId?: string | null,
  { order = askedDownload(), mayReplace = () => {}, nextVersion }: Wishes = {},
): Promise<RoadbookDocument> =>
  withPictures(document, userId, order, async (stored) => {
    const held = latest.get(placeOf(document, userId))
    const turn = turnOf(document)
    // This answer was asked for before the one that is stored.
    if (held && turn < held.turn) return held.stored
    // Listed first: an entry without a document is passed over, a document without an entry would not be found.
    if (userId) await orSayWhy(addToCatalog(userId, entryOf(document)))
    mayReplace()
    return write(stored, userId, turn, nextVersion)
  })

/** Fetches what earlier downloads had to leave out. Gives the document as it is stored then. */
export const completeRoadbook = (
  document: RoadbookDocument,
  userId: string | null,
  { order = askedDownload(), nextVersion }: Wishes = {},
): Promise<RoadbookDocument> =>
  withPictures(document, userId, order, async (stored) => {
    const place = placeOf(document, userId)
    const held = (await documentFile(place).load()) ?? document
    const isSame = held.currentVersion.id === document.currentVersion.id
    const isOfUse = countMissingPictures(stored) < countMissingPictures(held) || stored.isDiskFull !== held.isDiskFull
    return isSame && isOfUse ? write(stored, userId, latest.get(place)?.turn ?? 0, nextVersion) : held
  })

/** Versions whose pictures are on their way, by their folders. */
const coming = new Map<string, { order: Download; stored: Promise<RoadbookDocument> }>()

/** No document is written while old pictures are looked for: its own would be taken for some. */
const inTurn = oneAfterAnother()

/** Whoever asks for pictures that are on their way waits for them, and then finds them there. */
async function withPictures(
  document: RoadbookDocument,
  userId: string | null | undefined,
  wished: Download,
  store: (document: RoadbookDocument) => Promise<RoadbookDocument>,
): Promise<RoadbookDocument> {
  const versionId = document.currentVersion.id
  const version = `${pictureRoot(document, userId)}/${safeName(versionId)}`
  const last = coming.get(version)
  // All who wait for the version share one order, since the later ones wait for the earlier.
  const order = last?.order ?? wished
  if (last && wished.urgency > 0) hurry(order)
  const bring = async () => {
    const stamp = stableHash(versionId)
    const stamps = (await listFiles(version)).filter((name) => name.startsWith(`${stamp}-`))
    const folder = `${version}/${stamps.sort().at(-1) ?? `${stamp}-${now()}`}`
    return storePictures(document, folder, await documentFile(placeOf(document, userId)).load(), order)
  }
  const own = { order, stored: last ? last.stored.then(bring, bring) : bring() }
  coming.set(version, own)
  try {
    const stored = await own.stored
    return await inTurn(() => store(stored))
  } finally {
    if (coming.get(version) === own) coming.delete(version)
  }
}

/** The phone's own words for a failed write are for developers, and nearly always mean a full disk. */
const orSayWhy = (saving: Promise<void>): Promise<void> =>
  saving.catch((cause) => {
    throw new Error('路书存不进手机，多半是存储空间满了。腾出一些空间，再下载一次。', { cause })
  })

async function write(
  stored: RoadbookDocument,
  userId: string | null | undefined,
  turn: number,
  nextVersion?: () => string | undefined,
): Promise<RoadbookDocument> {
  const place = placeOf(stored, userId)
  await orSayWhy(documentFile(place).save(stored))
  latest.set(place, { stored, turn })
  const settle = async () => {
    if (latest.get(place)?.stored !== stored) return
    // The file's copy gets the new version too. Then nothing needs the pictures of the version before any more.
    await documentFile(place).save(stored)
    await deleteOldPictures(stored, userId, nextVersion?.())
  }
  setTimeout(() => inTurn(settle).catch(() => {}), SETTLED_MS)
  return stored
}

/** Deletes what no stored document names, left over by killed downloads included. */
async function deleteOldPictures(
  document: RoadbookDocument,
  userId: string | null | undefined,
  nextVersion?: string,
): Promise<void> {
  const root = pictureRoot(document, userId)
  const { eventId } = document.event
  // An event's own document can share the folder with a stage's, an adopted one with those that belong to nobody.
  const owners = userId ? [userId] : [null, await migrationOwner()]
  const paths = owners.flatMap((owner) =>
    [null, pictureScope(document)].map((stageId) => documentPath(eventId, stageId, owner)),
  )
  const texts = await Promise.all(paths.map(readText))
  for (const version of await listFiles(root)) {
    if (coming.has(`${root}/${version}`) || (nextVersion && version === safeName(nextVersion))) continue
    for (const save of await listFiles(`${root}/${version}`)) {
      const folder = `${root}/${version}/${save}`
      if (!texts.some((text) => text?.includes(`${folder}/`))) await deleteFile(folder)
    }
  }
}

/** The user's documents in the order in which they were saved. */
export const loadDownloadedRoadbooksForUser = async (userId: string): Promise<RoadbookDocument[]> =>
  inSteps(await loadCatalog(userId), ({ eventId, stageId }) =>
    documentFile(documentPath(eventId, stageId, userId)).load(),
  )

/** The event's roadbook without a stage. */
export const loadDownloadedRoadbook = (eventId: string, userId?: string | null): Promise<RoadbookDocument | null> =>
  documentFile(documentPath(eventId, null, userId)).load()

export const loadDownloadedStageRoadbook = (
  eventId: string,
  stageId: string,
  userId?: string | null,
): Promise<RoadbookDocument | null> => documentFile(documentPath(eventId, stageId, userId)).load()
