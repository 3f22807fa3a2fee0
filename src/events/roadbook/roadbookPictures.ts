import { pause } from '@/platform/patience'
import { readPictureText } from '@/platform/pictures/pictureFiles'
import { copyFile, downloadFile, fileSize, freeBytes } from '@/platform/storage/byteFiles'
import { listFiles } from '@/platform/storage/files'
import { isForbidden, isUnjudged } from '@/server/meaning'
import { fieldsOf, isFields, textOrNull } from '@/server/readers'
import { type Download, inTurn } from './downloadOrder'
import { pictureUrl, type RoadbookDocument, type RoadbookItem } from './roadbookDocument'
import { isStoredPicture, pictureFileName, pictureIdentityName, safeName } from './roadbookPaths'

/** Photos over a hotel's network, several at a time. */
const PICTURE_TIMEOUT_MS = 120_000
const ATTEMPTS = 2
const NEXT_ATTEMPT_MS = 500

/** So many pictures in a row that could not be fetched mean that the connection is lost, not a picture. */
const LOST_CONNECTION = 6

/** Pictures never take the last of a phone that has the roadbook itself and a track to write. */
const KEPT_FREE_BYTES = 20 * 1024 ** 2

/** The server has no such picture. One that isn't given may be held back by a network that lets nobody through yet. */
const isFinal = (status: number) => !isUnjudged({ status }) && !isForbidden({ status })

const hasNoRoom = async () => ((await freeBytes()) ?? Number.POSITIVE_INFINITY) < KEPT_FREE_BYTES

/** Null when neither the picture came nor a refusal. */
async function download(url: string, path: string): Promise<StoredPicture | 'refused' | null> {
  try {
    const status = await downloadFile(url, path, { timeoutMs: PICTURE_TIMEOUT_MS, pictureOnly: true })
    if (isFinal(status)) return 'refused'
    return status >= 200 && status < 300 ? await pictureAt(path) : null
  } catch {
    return null
  }
}

/** Fetches pictures until the connection is lost or the phone is full. `found` tells how that went. */
function pictureFetcher(order: Download) {
  const found = { refused: new Set<string>(), hasArrived: false, isDiskFull: false }
  let lostInARow = 0
  const goesOn = () => order.isWanted() && lostInARow < LOST_CONNECTION

  async function fetchPicture(url: string, path: string): Promise<StoredPicture | null> {
    for (let attempt = 1; attempt <= ATTEMPTS && goesOn(); attempt += 1) {
      if (attempt > 1) await pause(NEXT_ATTEMPT_MS)
      found.isDiskFull ||= await hasNoRoom()
      if (found.isDiskFull) return null
      const answer = await download(url, path)
      if (!answer) continue
      lostInARow = 0
      if (answer !== 'refused') {
        found.hasArrived = true
        return answer
      }
      found.refused.add(url)
      return null
    }
    lostInARow += 1
    return null
  }
  return { fetchPicture, found }
}

/**
 * Brings a document's pictures into its version's folder and gives a copy of the document that names them. What is there
 * already, from a download that was cut off or from `earlier`, is not fetched again; another version's pictures stand in
 * for the same ones that don't arrive. A picture that can't be had keeps its remote address alone.
 */
export async function storePictures(
  document: RoadbookDocument,
  folder: string,
  earlier: RoadbookDocument | null,
  order: Download,
): Promise<RoadbookDocument> {
  const isSameVersion = earlier?.currentVersion.id === document.currentVersion.id
  const onPhone = (earlier?.items ?? [])
    .flatMap(picturesOf)
    .flatMap(({ local }) => (local && isStoredPicture(local) ? [local] : []))
  const inFolder = new Set(await listFiles(folder))
  const downloads = new Map<string, Promise<StoredPicture | null>>()
  const { notOnServer = [] } = document
  const { fetchPicture, found } = pictureFetcher(order)

  async function obtain(url: string, identity: string, path: string): Promise<StoredPicture | null> {
    const name = `-${pictureIdentityName(identity)}`
    const held = await wholePicture(onPhone.find((address) => address.endsWith(name)))
    return held && isSameVersion ? held : ((await fetchPicture(url, path)) ?? held)
  }

  async function store(seqNo: number, kind: string, url: string | null, key?: string | null) {
    if (!url) return null
    const identity = key ?? url
    const name = pictureFileName(seqNo, kind, identity)
    const path = `${folder}/${name}`
    const there = inFolder.has(name) ? await wholePicture(path) : null
    if (there || notOnServer.includes(url)) return there
    const earlier = downloads.get(url)
    if (!earlier) {
      const first = inTurn(order, () => obtain(url, identity, path))
      downloads.set(url, first)
      return first
    }
    // The same few symbols stand in hundreds of boxes.
    const picture = await earlier
    if (!picture || picture.address === path) return picture
    const copied = inTurn(order, () => copyFile(picture.address, path))
    return copied.then(
      () => ({ ...picture, address: path }),
      () => picture,
    )
  }

  async function storePlacement(seqNo: number, placement: unknown, index: number): Promise<unknown> {
    if (!isFields(placement)) return placement
    const { id, icon_url } = placement
    if (typeof icon_url === 'string' && isStoredPicture(icon_url)) return placement
    const kind = `symbol-${safeName(typeof id === 'string' ? id : index)}`
    const picture = await store(seqNo, kind, pictureUrl(icon_url), textOrNull(icon_url))
    return picture ? { ...placement, icon_url: picture.address } : placement
  }

  async function storeItem(item: RoadbookItem): Promise<RoadbookItem> {
    const { seqNo, designMetaJson } = item
    const placements = placementsOf(item)
    const [symbols, tulip, notes, icon] = await Promise.all([
      placements && Promise.all(placements.map((placement, index) => storePlacement(seqNo, placement, index))),
      store(seqNo, 'tulip', item.tulipImageUrl, item.tulipImageKey),
      store(seqNo, 'notes', item.notesImageUrl, item.notesImageKey),
      store(seqNo, 'primary-symbol', item.roadbookSymbolIconUrl),
    ])
    return {
      ...item,
      ...(symbols && { designMetaJson: { ...designMetaJson, symbol_placements: symbols } }),
      tulipImageLocalUri: tulip?.address ?? null,
      tulipImageSvgXml: tulip?.svgXml ?? null,
      notesImageLocalUri: notes?.address ?? null,
      notesImageSvgXml: notes?.svgXml ?? null,
      roadbookSymbolIconLocalUri: icon?.address ?? null,
    }
  }

  const items = await Promise.all(document.items.map(storeItem))
  // A server that has none of many pictures is in trouble.
  const isTrouble = !found.hasArrived && found.refused.size >= LOST_CONNECTION
  const lacking = isTrouble ? notOnServer : [...notOnServer, ...found.refused]
  return {
    ...document,
    items,
    notOnServer: lacking.length > 0 ? lacking : undefined,
    isDiskFull: found.isDiskFull || undefined,
  }
}

/** Null for an empty file, which a power cut can leave. */
const wholePicture = async (path: string | undefined): Promise<StoredPicture | null> =>
  path && (await fileSize(path)) ? pictureAt(path) : null

const pictureAt = async (path: string) => ({
  address: path,
  svgXml: path.endsWith('.svg') ? await readPictureText(path) : null,
})

type StoredPicture = Awaited<ReturnType<typeof pictureAt>>

function placementsOf({ designMetaJson }: RoadbookItem): unknown[] | null {
  const { symbol_placements } = fieldsOf(designMetaJson)
  return Array.isArray(symbol_placements) ? symbol_placements : null
}

/** Each picture of a box: where the server has it, and where the phone has it. */
const picturesOf = (item: RoadbookItem): { url: string | null; local?: string | null }[] => [
  { url: item.tulipImageUrl, local: item.tulipImageLocalUri },
  { url: item.notesImageUrl, local: item.notesImageLocalUri },
  { url: item.roadbookSymbolIconUrl, local: item.roadbookSymbolIconLocalUri },
  ...(placementsOf(item) ?? []).map((placement) => {
    const address = textOrNull(fieldsOf(placement).icon_url)
    return address && isStoredPicture(address) ? { url: null, local: address } : { url: pictureUrl(address) }
  }),
]

const missing = new WeakMap<RoadbookDocument, number>()

/** How many pictures of a stored document are still to come: those that the server has, and the phone has not. */
export function countMissingPictures(document: RoadbookDocument): number {
  const known = missing.get(document) ?? missingIn(document)
  missing.set(document, known)
  return known
}

const missingIn = ({ items, notOnServer = [] }: RoadbookDocument): number =>
  items.flatMap(picturesOf).filter(({ url, local }) => url && !local && !notOnServer.includes(url)).length
