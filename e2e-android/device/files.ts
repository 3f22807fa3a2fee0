import { existsSync, mkdirSync, mkdtempSync, readdirSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs'
import * as fs from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { dirname, join, resolve } from 'node:path'
import { pathToFileURL } from 'node:url'
import { type Download, download } from './http'
import { expo, nativeModule } from './nativeModules'
import { phone } from './phone'

// The app's folders on a real file system. Each test file has a phone of its own.

const root = mkdtempSync(join(tmpdir(), 'ranvik-phone-'))
const folderUri = (name: string) => `${pathToFileURL(join(root, name))}/`
const documents = folderUri('files')
const cache = folderUri('cache')

/** An encoded slash is one, and ".." leads out of a folder; what lies outside the app's own is closed to it. */
export const pathOf = (uri: string): string => {
  const [, encoded = ''] = /^file:\/\/(\/[^?#]*)/.exec(uri) ?? []
  const path = resolve(decodeURIComponent(encoded))
  if (!path.startsWith(`${root}/`)) throw new Error(`Location '${uri}' isn't readable.`)
  return path
}

/** As after the installation. */
export function eraseFiles(): void {
  rmSync(root, { recursive: true, force: true })
  for (const folder of [documents, cache]) mkdirSync(pathOf(folder), { recursive: true })
}

export const removeFiles = (): void => rmSync(root, { recursive: true, force: true })

/** A file of the app's document folder, for a look at what is stored. */
export const storedFile = (path: string): string => join(root, 'files', path)

/** The log beside a JSON file has its earlier states as well, which no longer count. */
const isStateLog = (name: string): boolean => {
  const [, folder] = /^(.*)-log\//.exec(name) ?? []
  return folder !== undefined && existsSync(storedFile(`${folder}.json`))
}

/**
 * Whether a file of the app holds this, so that a kill can't take it any more: what the app has begun to write, the phone
 * writes to its end.
 */
export const isStored = (text: RegExp): boolean =>
  readdirSync(join(root, 'files'), { recursive: true, encoding: 'utf8' }).some((name) => {
    try {
      return !isStateLog(name) && text.test(readFileSync(storedFile(name), 'utf8'))
    } catch {
      // A folder, or a file that has gone meanwhile.
      return false
    }
  })

let made = 0

/** A file that another part of the phone hands over. */
export function handOver(ending: string, content: Uint8Array): string {
  made += 1
  const uri = `${cache}handed-over-${made}.${ending}`
  writeFileSync(pathOf(uri), content)
  return uri
}

/** A file that goes meanwhile counts nothing. */
async function sizeOf(path: string): Promise<number> {
  const info = await fs.stat(path).catch(() => null)
  if (!info?.isDirectory()) return info?.size ?? 0
  const sizes = await Promise.all((await fs.readdir(path)).map((name) => sizeOf(join(path, name))))
  return sizes.reduce((sum, size) => sum + size, 0)
}

interface TextOptions {
  encoding?: 'utf8' | 'base64'
  position?: number
  length?: number
  append?: boolean
}

const downloads = new Map<string, Download>()

async function write(uri: string, text: string, { encoding = 'utf8', append }: TextOptions): Promise<void> {
  const bytes = Buffer.from(text, encoding)
  if (bytes.length > phone.freeBytes) throw new Error('write failed: ENOSPC (No space left on device)')
  await fs.writeFile(pathOf(uri), bytes, { flag: append ? 'a' : 'w' })
}

const legacy = nativeModule('ExponentFileSystem', {
  documentDirectory: documents,
  cacheDirectory: cache,
  bundleDirectory: 'asset:///',
  async getInfoAsync(uri: string) {
    const path = pathOf(uri)
    if (!existsSync(path)) return { exists: false, isDirectory: false }
    const { mtimeMs } = await fs.stat(path)
    const isDirectory = statSync(path).isDirectory()
    return { exists: true, isDirectory, uri, size: await sizeOf(path), modificationTime: mtimeMs / 1000 }
  },
  async readAsStringAsync(uri: string, { encoding = 'utf8', position = 0, length }: TextOptions) {
    const bytes = await fs.readFile(pathOf(uri))
    return bytes.toString(encoding, position, length === undefined ? undefined : position + length)
  },
  writeAsStringAsync: write,
  deleteAsync: (uri: string, { idempotent = false }) => fs.rm(pathOf(uri), { recursive: true, force: idempotent }),
  moveAsync: ({ from, to }: Record<'from' | 'to', string>) => fs.rename(pathOf(from), pathOf(to)),
  copyAsync: ({ from, to }: Record<'from' | 'to', string>) => fs.cp(pathOf(from), pathOf(to), { recursive: true }),
  async makeDirectoryAsync(uri: string, { intermediates = false }) {
    await fs.mkdir(pathOf(uri), { recursive: intermediates })
  },
  readDirectoryAsync: (uri: string) => fs.readdir(pathOf(uri)),
  getFreeDiskStorageAsync: async () => phone.freeBytes,
  async downloadResumableStartAsync(url: string, uri: string, id: string, options: { headers?: object } = {}) {
    const one = download(url, options.headers)
    downloads.set(id, one)
    const answer = await one.answer
    if (!answer) return null
    await fs.writeFile(pathOf(uri), answer.bytes)
    const total = answer.bytes.length
    const data = { totalBytesWritten: total, totalBytesExpectedToWrite: total }
    legacy.emit('expo-file-system.downloadProgress', { uuid: id, data })
    return { uri, status: answer.status, headers: Object.fromEntries(answer.headers), mimeType: null }
  },
  /** Alone it lets go of a download; its end doesn't. */
  async downloadResumablePauseAsync(id: string) {
    const one = downloads.get(id)
    if (!one) throw new Error('No download object available')
    one.cancel()
    downloads.delete(id)
    return { resumeData: '0' }
  },
})

class Entry extends expo.SharedObject {
  constructor(readonly uri: string) {
    super()
  }

  validatePath(): void {}
}

class FileSystemFile extends Entry {
  get exists() {
    return existsSync(pathOf(this.uri)) && statSync(pathOf(this.uri)).isFile()
  }

  get size() {
    return this.exists ? statSync(pathOf(this.uri)).size : 0
  }

  create({ intermediates = false } = {}) {
    if (intermediates) mkdirSync(dirname(pathOf(this.uri)), { recursive: true })
    writeFileSync(pathOf(this.uri), '', { flag: 'wx' })
  }

  write = (text: string) => writeFileSync(pathOf(this.uri), text)
  textSync = () => readFileSync(pathOf(this.uri), 'utf8')
  text = async () => this.textSync()
  bytesSync = () => new Uint8Array(readFileSync(pathOf(this.uri)))
  bytes = async () => this.bytesSync()
}

class FileSystemDirectory extends Entry {
  get exists() {
    return existsSync(pathOf(this.uri)) && statSync(pathOf(this.uri)).isDirectory()
  }
}

nativeModule('FileSystem', {
  documentDirectory: documents,
  cacheDirectory: cache,
  bundleDirectory: 'asset:///',
  FileSystemFile,
  FileSystemDirectory,
})
