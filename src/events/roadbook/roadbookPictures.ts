import { readPictureText } from '@/platform/pictures/pictureFiles'
import { copyFile, downloadFile } from '@/platform/storage/byteFiles'
import { isForbidden, isUnjudged } from '@/server/meaning'
import { fieldsOf, isFields, textOrNull } from '@/server/readers'
import { askedDownload, type Download, inTurn } from './downloadOrder'
import { pictureUrl } from './roadbookApi'
import type { RoadbookDocument, RoadbookItem } from './roadbookDocument'
import { isStoredPicture, pictureFileName, pictureIdentityName, safeName } from './roadbookPaths'

/** Photos over a hotel's network, several at a time. */
const PICTURE_TIMEOUT_MS = 120_000
const ATTEMPTS = 2
const NEXT_ATTEMPT_MS = 500

/** So many pictures in a row that could not be fetched mean that the connection is lost, not a picture. */
const LOST_CONNECTION = 6

interface StoredPicture {
  address: string
  svgXml: string | null
}

const pause = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms))

/** The server has no such picture. One that isn't given may be held back by a network that lets nobody through yet. */
const isFinal = (status: number) => !isUnjudged({ status }) && !isForbidden({ status })

/**
 * Brings a document's pictures into the folder and gives a copy of the document that names them. A picture that can't be
 * had keeps its remote address alone; `isComplete` is false when one exists that did not arrive. What an earlier download
 * of the same version has is not fetched again; another version's pictures stand in for the same ones that don't arrive.
 */
export async function storePictures(
  document: RoadbookDocument,
  folder: string,
  earlier: RoadbookDocument | null = null,
  order: Download = askedDownload(),
): Promise<{ stored: RoadbookDocument; isComplete: boolean }> {
  const isSameVersion = earlier?.currentVersion.id === document.currentVersion.id
  const onPhone = earlier ? storedAddresses(earlier) : []
  const downloads = new Map<string, Promise<StoredPicture | null>>()
  let isComplete = true
  let lostInARow = 0

  async function takeOver(identity: string, path: string): Promise<StoredPicture | null> {
    const name = `-${pictureIdentityName(identity)}`
    const known = onPhone.find((address) => address.endsWith(name))
    if (!known) return null
    try {
      await copyFile(known, path)
      return await pictureAt(path)
    } catch {
      return null
    }
  }

  async function obtain(url: string, identity: string, path: string): Promise<StoredPicture | null> {
    const known = isSameVersion ? await takeOver(identity, path) : null
    if (known) return known
    const { picture, isLost } = await download(url, path)
    const standIn = isLost && !isSameVersion ? await takeOver(identity, path) : null
    if (isLost && !standIn) isComplete = false
    return picture ?? standIn
  }

  async function download(url: string, path: string): Promise<{ picture: StoredPicture | null; isLost: boolean }> {
    for (let attempt = 1; attempt <= ATTEMPTS && lostInARow < LOST_CONNECTION; attempt += 1) {
      if (attempt > 1) await pause(NEXT_ATTEMPT_MS)
      try {
        const status = await downloadFile(url, path, { timeoutMs: PICTURE_TIMEOUT_MS, pictureOnly: true })
        const isStored = status >= 200 && status < 300
        if (isStored || isFinal(status)) lostInARow = 0
        if (isStored) return { picture: await pictureAt(path), isLost: false }
        if (isFinal(status)) return { picture: null, isLost: false }
      } catch {}
    }
    lostInARow += 1
    return { picture: null, isLost: true }
  }

  async function store(seqNo: number, kind: string, url: string | null, key?: string | null) {
    if (!url) return null
    const identity = key ?? url
    const path = `${folder}/${pictureFileName(seqNo, kind, identity)}`
    const earlier = downloads.get(url)
    if (!earlier) {
      const first = inTurn(order, () => obtain(url, identity, path))
      downloads.set(url, first)
      return first
    }
    // The same few symbols stand in hundreds of boxes.
    const picture = await earlier
    if (!picture || picture.address === path) return picture
    try {
      await inTurn(order, () => copyFile(picture.address, path))
      return { ...picture, address: path }
    } catch {
      isComplete = false
      return null
    }
  }

  async function storePlacement(seqNo: number, placement: unknown, index: number): Promise<unknown> {
    if (!isFields(placement)) return placement
    const { id, icon_url } = placement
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
  return { stored: { ...document, items }, isComplete }
}

const pictureAt = async (path: string): Promise<StoredPicture> => ({
  address: path,
  svgXml: path.endsWith('.svg') ? await readPictureText(path) : null,
})

const storedAddresses = ({ items }: RoadbookDocument): string[] =>
  items
    .flatMap((item) => [
      item.tulipImageLocalUri,
      item.notesImageLocalUri,
      item.roadbookSymbolIconLocalUri,
      ...(placementsOf(item) ?? []).map((placement) => textOrNull(fieldsOf(placement).icon_url)),
    ])
    .filter((address): address is string => Boolean(address && isStoredPicture(address)))

function placementsOf({ designMetaJson }: RoadbookItem): unknown[] | null {
  const { symbol_placements } = fieldsOf(designMetaJson)
  return Array.isArray(symbol_placements) ? symbol_placements : null
}

/** How many pictures of a stored document are not on the phone. */
export const countMissingPictures = ({ items }: RoadbookDocument): number =>
  items.reduce((count, item) => {
    const pictures = [
      [item.tulipImageUrl, item.tulipImageLocalUri],
      [item.notesImageUrl, item.notesImageLocalUri],
      [item.roadbookSymbolIconUrl, item.roadbookSymbolIconLocalUri],
      ...(placementsOf(item) ?? []).map((placement) => {
        const address = textOrNull(fieldsOf(placement).icon_url)
        return [address, address && isStoredPicture(address)]
      }),
    ]
    return count + pictures.filter(([url, local]) => url && !local).length
  }, 0)
