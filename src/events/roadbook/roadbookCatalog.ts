import { listFiles, readText, writeText } from '@/platform/storage/files'
import { jsonFile } from '@/platform/storage/jsonFile'
import { oneAfterAnother } from '@/platform/turns'
import { fieldsOf, isFields, isId } from '@/server/readers'
import { asSent, recordForms } from '@/server/storedRecords'
import { type RoadbookDocument, readDocument, roadbookForms, storedItems } from './roadbookDocument'
import { CACHE_FOLDER, documentFolder, documentPath, safeName } from './roadbookPaths'

/** Names one stored document; the event's own one has no stage. */
export interface CatalogEntry {
  eventId: string
  stageId: string | null
}

const forms = recordForms(1)

interface RoadbookCatalog {
  version: number
  ownerUserId: string
  /** In the order in which the documents were saved. */
  entries: CatalogEntry[]
}

/** Names the user who was given the documents from before they belonged to anybody. */
const MIGRATION_OWNER = `${CACHE_FOLDER}/migration-owner.txt`

export const migrationOwner = (): Promise<string | null> => readText(MIGRATION_OWNER)

const isEntry = (value: unknown): value is CatalogEntry => {
  const { eventId, stageId } = fieldsOf(value)
  return isId(eventId) && (stageId === null || isId(stageId))
}

const catalogFile = (userId: string) =>
  jsonFile<RoadbookCatalog>(`${CACHE_FOLDER}/catalog-${safeName(userId)}.json`, (value) => {
    const { ownerUserId, entries } = fieldsOf(forms.read(value))
    if (typeof ownerUserId !== 'string' || !Array.isArray(entries)) return null
    return { version: forms.latest, ownerUserId, entries: entries.filter(isEntry) }
  })

const saveCatalog = (userId: string, entries: CatalogEntry[]) =>
  catalogFile(userId).save({ version: forms.latest, ownerUserId: userId, entries })

/** A file's JSON value as a document, when it is one. */
export function parseDocument(value: unknown): RoadbookDocument | null {
  const { items, ...stored } = fieldsOf(roadbookForms.read(value) ?? value)
  const document = readDocument({ roadbook: {}, ...asSent(stored), items: [] })
  if (!document?.event.eventId || !document.currentVersion.id) return null
  if (!Array.isArray(items) || !items.every(isFields)) return null
  const { cacheSchemaVersion } = stored
  return { ...stored, ...document, cacheSchemaVersion, items: storedItems(items) } as unknown as RoadbookDocument
}

export const entryOf = ({ event, stage }: RoadbookDocument): CatalogEntry => ({
  eventId: event.eventId,
  stageId: stage?.id ?? null,
})

const isSame = (a: CatalogEntry, b: CatalogEntry) => a.eventId === b.eventId && a.stageId === b.stageId

const nextTurn = () => new Promise((resolve) => setTimeout(resolve, 0))

/** Documents of hundreds of boxes, read one after another: what is touched meanwhile has its turn in between. */
export async function inSteps<T, R>(list: readonly T[], step: (item: T) => Promise<R | null>): Promise<R[]> {
  const results: R[] = []
  for (const item of list) {
    await nextTurn()
    const result = await step(item)
    if (result !== null) results.push(result)
  }
  return results
}

/** What the catalog says or, when it is lost or damaged, what lies in the user's folder. */
async function findEntries(userId: string): Promise<{ entries: CatalogEntry[]; isMadeAnew: boolean }> {
  const catalog = await catalogFile(userId).load()
  if (catalog?.ownerUserId === userId) return { entries: catalog.entries, isMadeAnew: false }
  // Two ids can give the same folder name; its documents then are the other user's.
  if (catalog) return { entries: [], isMadeAnew: true }
  const folder = documentFolder(userId)
  const names = (await listFiles(folder)).filter((name) => name.endsWith('.json'))
  const documents = await inSteps(names, (name) => jsonFile(`${folder}/${name}`, parseDocument).load())
  const entries = documents.map(entryOf)
  // Each document's copy lies beside it.
  const isFirst = (entry: CatalogEntry, index: number) => entries.findIndex((one) => isSame(one, entry)) === index
  // What can't be read now may be there the next time, and the catalog as well.
  return { entries: entries.filter(isFirst), isMadeAnew: documents.length === names.length }
}

/** The documents from before they belonged to anybody; none at all when one of them can't be read. */
async function findOwnerless(): Promise<RoadbookDocument[]> {
  try {
    const names = (await listFiles(CACHE_FOLDER)).filter(
      (name) => name.endsWith('.json') && !name.startsWith('catalog-'),
    )
    return await inSteps(names, async (name) =>
      parseDocument(JSON.parse((await readText(`${CACHE_FOLDER}/${name}`)) ?? '')),
    )
  } catch {
    return []
  }
}

/** Gives them to the first user who asks on this phone. */
async function adoptOwnerless(userId: string, own: CatalogEntry[]): Promise<CatalogEntry[]> {
  if ((await migrationOwner()) !== null) return []
  const documents = (await findOwnerless()).filter((document) => !own.some((entry) => isSame(entry, entryOf(document))))
  for (const document of documents) {
    const { eventId, stageId } = entryOf(document)
    await jsonFile(documentPath(eventId, stageId, userId), parseDocument).save(document)
  }
  // Before the catalog: should the app be killed in between, the user's folder tells what was adopted.
  await writeText(MIGRATION_OWNER, userId)
  return documents.map(entryOf)
}

/** Each step reads a catalog and writes it back; none may come in between. */
const inTurn = oneAfterAnother()

export const loadCatalog = (userId: string): Promise<CatalogEntry[]> =>
  inTurn(async () => {
    const { entries, isMadeAnew } = await findEntries(userId)
    if (!isMadeAnew) return entries
    const adopted = await adoptOwnerless(userId, entries).catch(() => [])
    const all = [...entries, ...adopted]
    // On a full disk the catalog is made again next time.
    await saveCatalog(userId, all).catch(() => {})
    return all
  })

export const addToCatalog = (userId: string, added: CatalogEntry): Promise<void> =>
  inTurn(async () => {
    const { entries } = await findEntries(userId)
    await saveCatalog(userId, [...entries.filter((entry) => !isSame(entry, added)), added])
  })
