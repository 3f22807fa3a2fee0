import type { RoadbookDocument } from './roadbookDocument'

// Where the roadbook cache keeps its files, below the document folder. Ids come from outside and name files and
// folders here, some of which are deleted with everything in them.

export const CACHE_FOLDER = 'ranvik-roadbooks'

const clean = (text: string) =>
  text
    .replace(/[^a-zA-Z0-9._-]/g, '-')
    .replace(/-{2,}/g, '-')
    .slice(0, 96)

/** A name that stays in its folder: an empty one, "." and ".." would lead out of it. */
export const safeName = (id: unknown): string => clean(String(id)).replace(/^\.{0,2}$/, '-')

/** Documents that were saved without a user lie beside the users' folder and catalogs, and must not reach those. */
const ownerlessName = (id: unknown) => safeName(id).replace(/^(?=users$|catalog(-|$))/, '-')

/** Where a user's documents lie; without a user, the cache folder itself. */
export const documentFolder = (userId?: string | null): string =>
  userId ? `${CACHE_FOLDER}/users/${safeName(userId)}` : CACHE_FOLDER

export function documentPath(eventId: string, stageId: string | null, userId?: string | null): string {
  const event = userId ? safeName(eventId) : ownerlessName(eventId)
  return `${documentFolder(userId)}/${event}-${stageId === null ? 'event' : safeName(stageId)}.json`
}

/** The stage that a document's pictures are filed under; an event's own document may belong to one as well. */
export const pictureScope = ({ stage, roadbook }: RoadbookDocument): string | null => stage?.id ?? roadbook.stageId

/** Holds a folder for each version, and in it one for each save. */
export function pictureRoot(document: RoadbookDocument, userId?: string | null): string {
  const { eventId } = document.event
  const folder = userId
    ? `${documentFolder(userId)}/assets/${safeName(eventId)}`
    : `${CACHE_FOLDER}/${ownerlessName(eventId)}`
  return `${folder}/${safeName(pictureScope(document) ?? 'event')}/assets`
}

export function stableHash(text: string): string {
  let hash = 5381
  for (let index = 0; index < text.length; index += 1) hash = Math.imul(hash, 33) ^ text.charCodeAt(index)
  return (hash >>> 0).toString(36)
}

const EXTENSION = /\.(png|jpe?g|webp|gif|svg)([?#].*)?$/i

/** `identity` is the picture's storage key, or its address when it has none. */
export const pictureFileName = (seqNo: number, kind: string, identity: string): string =>
  `${String(seqNo).padStart(3, '0')}-${kind}-${pictureIdentityName(identity)}`

/** The part of the name that is the same in whichever box and version the picture stands. */
export function pictureIdentityName(identity: string): string {
  const base = clean(identity.slice(identity.lastIndexOf('/') + 1).replace(EXTENSION, ''))
  const extension = EXTENSION.exec(identity)?.[1]?.toLowerCase().replace('jpeg', 'jpg') ?? 'jpg'
  return `${stableHash(identity)}-${base}.${extension}`
}

/** Pictures are stored under their path below the document folder, whose own address can change with an update. */
export const isStoredPicture = (address: string): boolean => address.startsWith(`${CACHE_FOLDER}/`)

/** Whether an address leads to a vector drawing. */
export const isSvgUri = (address: string): boolean => /\.svg(\?.*|#.*)?$/i.test(address)
