/*
 * Keeps, copies, measures and downloads whole files in the browser by turning each source into a
 * Blob and putting it under its path in IndexedDB. `read` fetches an address or looks up a path,
 * and `write` chooses the form in which content is stored; copying and keeping are a read followed
 * by a write. A download is held whole in memory before it is written, so one that breaks off or
 * is no picture leaves the target as it was.
 */
import { HEAD_BYTES, isPicture } from '../pictures/pictureKind'
import type { DownloadWishes } from './byteFiles'
import type { FilePlace } from './filePlace'
import { deleteFile, put, transact } from './files.web'

// In the browser files are blobs among the texts of the document folder; cameras and pickers give addresses of blobs.

const isAddress = (place: FilePlace) => /^(blob|data|https?):/.test(place)

export const cachePlace = (name: string): FilePlace => `cache/${name}`

/** Small files are kept as their bytes: browsers take milliseconds for each blob, even where only names are listed. */
interface SmallFile {
  /**
   * An ArrayBuffer carries no type of its own, so it is kept beside the bytes for `blobOf` to give
   * back.
   */
  type: string
  bytes: ArrayBuffer
}
type Stored = Blob | SmallFile | string
const SMALL_BYTES = 256 * 1024

const isSmallFile = (stored: Stored): stored is SmallFile => typeof stored === 'object' && !(stored instanceof Blob)

const blobOf = (stored: Stored): Blob => {
  if (stored instanceof Blob) return stored
  return typeof stored === 'string' ? new Blob([stored]) : new Blob([stored.bytes], { type: stored.type })
}

/**
 * Content of exactly 262,144 bytes still goes in as bytes; one byte more stays a Blob. The bytes
 * are read before `put` opens its transaction, because a transaction ends itself while other work
 * is awaited.
 */
async function write(place: FilePlace, content: Blob): Promise<void> {
  const isSmall = content.size <= SMALL_BYTES
  const stored: Stored = isSmall ? { type: content.type, bytes: await content.arrayBuffer() } : content
  await put(place, stored)
}

async function read(place: FilePlace): Promise<Stored> {
  if (isAddress(place)) return (await fetch(place)).blob()
  const content = await transact<Stored | undefined>('readonly', (store) => store.get(place))
  if (content === undefined) throw new Error(`No such file: ${place}`)
  return content
}

export const readBlob = async (place: FilePlace): Promise<Blob> => blobOf(await read(place))

export async function readBytes(place: FilePlace): Promise<ArrayBuffer> {
  const content = await read(place)
  return isSmallFile(content) ? content.bytes : blobOf(content).arrayBuffer()
}

/**
 * Text is measured through a Blob, so the size is in UTF-8 bytes: "é" counts as 2, not as 1.
 */
const sizeOf = (stored: Stored): number => (isSmallFile(stored) ? stored.bytes.byteLength : blobOf(stored).size)

export async function downloadFile(url: string, to: FilePlace, wishes: DownloadWishes): Promise<number> {
  const { timeoutMs, headers, onProgress, pictureOnly } = wishes
  const answer = await fetch(url, { headers, signal: AbortSignal.timeout(timeoutMs) })
  if (!answer.ok) {
    // Unread, it would hold its connection for a while.
    await answer.body?.cancel()
    return answer.status
  }
  // A missing header gives 0 and an unreadable one NaN; both become null, which tells the listener
  // that the total is unknown.
  const total = Number(answer.headers.get('content-length')) || null
  const content = onProgress ? await readWithProgress(answer, (bytes) => onProgress(bytes, total)) : await answer.blob()
  if (pictureOnly && !isPicture(await headOf(content))) throw new Error(`Not a picture: ${url}`)
  await write(to, content)
  return answer.status
}

async function readWithProgress(answer: Response, onProgress: (bytes: number) => void): Promise<Blob> {
  let received = 0
  const counter = new TransformStream<Uint8Array, Uint8Array>({
    transform(piece, line) {
      received += piece.length
      onProgress(received)
      line.enqueue(piece)
    },
  })
  // The new response takes over the headers so that the Blob gets its type from the content type;
  // the bare stream has none.
  return new Response(answer.body?.pipeThrough(counter), { headers: answer.headers }).blob()
}

/**
 * Makes one character of each byte. The bytes are spread as arguments, so only the short head may
 * go through here, not a whole file.
 */
const headOf = async (content: Blob): Promise<string> =>
  String.fromCharCode(...new Uint8Array(await content.slice(0, HEAD_BYTES).arrayBuffer()))

export async function keepFile(from: FilePlace, to: FilePlace): Promise<void> {
  await copyFile(from, to)
  // Reached only once the copy is written, so a failed write keeps the source. A path kept at its
  // own place must not be deleted.
  if (from.startsWith('blob:')) URL.revokeObjectURL(from)
  else if (!isAddress(from) && from !== to) await deleteFile(from)
}

export const copyFile = async (from: FilePlace, to: FilePlace): Promise<void> => {
  await write(to, await readBlob(from))
}

export async function fileSize(place: FilePlace): Promise<number | null> {
  const whole = await read(place).catch(() => null)
  if (whole !== null) return sizeOf(whole)
  // Nothing readable under the path itself, so it is taken for a folder. For "maps", entries
  // "maps/a" of 300 bytes and "maps/b/c" of 200 give 500, while "maps2/a" lies outside the range.
  const within = IDBKeyRange.bound(`${place}/`, `${place}/\uffff`)
  const contents = await transact<Stored[]>('readonly', (store) => store.getAll(within))
  return contents.length > 0 ? contents.reduce((sum, content) => sum + sizeOf(content), 0) : null
}

export async function freeBytes(): Promise<number | null> {
  const { quota, usage = 0 } = (await navigator.storage?.estimate?.().catch(() => null)) ?? {}
  return quota === undefined ? null : quota - usage
}

export async function appendFile(
  form: FormData,
  field: string,
  place: FilePlace,
  { name, type }: { name: string; type: string },
): Promise<void> {
  const content = await readBlob(place)
  const append = form.append.bind(form) as (field: string, part: Blob, name: string) => void
  // The Blob is wrapped anew so that the part has the type the caller asks for, whatever type it
  // was stored with.
  append(field, new Blob([content], { type }), name)
}
