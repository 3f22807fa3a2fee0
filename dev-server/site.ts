/*
 * Maps an address to a file below one folder and sends it with its type, caching rule and, where
 * useful, gzip. The returned handler resolves to false without touching the response when it has
 * no file, so the caller can still answer in its own way.
 */
import { readFile, stat } from 'node:fs/promises'
import type { IncomingMessage, ServerResponse } from 'node:http'
import { extname, join, sep } from 'node:path'
import { promisify } from 'node:util'
import { gzip } from 'node:zlib'

const TYPES: Record<string, string> = {
  '.html': 'text/html; charset=utf-8',
  '.js': 'text/javascript; charset=utf-8',
  '.css': 'text/css; charset=utf-8',
  '.json': 'application/json; charset=utf-8',
  '.map': 'application/json; charset=utf-8',
  '.txt': 'text/plain; charset=utf-8',
  '.svg': 'image/svg+xml',
  '.png': 'image/png',
  '.jpg': 'image/jpeg',
  '.jpeg': 'image/jpeg',
  '.webp': 'image/webp',
  '.ico': 'image/x-icon',
  '.ttf': 'font/ttf',
  '.woff2': 'font/woff2',
  '.mp3': 'audio/mpeg',
  '.wav': 'audio/wav',
  '.wasm': 'application/wasm',
}

const COMPRESSED = new Set(['.html', '.js', '.css', '.json', '.map', '.txt', '.svg', '.ttf', '.wasm'])

/** Names that change with the content, as the build makes them. */
const HASHED = /[-.][0-9a-f]{16,}\./

const pack = promisify(gzip)

/** The file that an address means inside a folder; null for one outside of it, or for none. */
async function fileAt(folder: string, path: string): Promise<string | null> {
  let name: string
  try {
    // Malformed escapes such as `%zz` throw here and count as no file.
    name = decodeURIComponent(path)
  } catch {
    return null
  }
  const file = join(folder, name)
  // `join` has resolved the dots by now, so the prefix is compared with the real target. The
  // separator at the end matters: without it, a sibling `dist-old` would pass for `dist`.
  if (name.includes('\0') || !file.startsWith(join(folder, sep))) return null
  return (await stat(file).catch(() => null))?.isFile() ? file : null
}

/** Serves a folder; addresses without an ending are the app's own routes and get its one page. */
export function site(folder: string) {
  // Keyed by path and modification time, so a rebuilt file is packed again.
  const packed = new Map<string, Buffer>()

  return async (request: IncomingMessage, response: ServerResponse, path: string): Promise<boolean> => {
    // `/level` gets the page, but `/missing.js` stays missing: a script answered with HTML would
    // only fail later and less clearly.
    const file = (await fileAt(folder, path)) ?? (extname(path) ? null : await fileAt(folder, '/index.html'))
    if (!file) return false
    const ending = extname(file)
    const headers: Record<string, string> = {
      'content-type': TYPES[ending] ?? 'application/octet-stream',
      'cache-control': HASHED.test(file) ? 'public, max-age=31536000, immutable' : 'no-cache',
    }
    let content: Buffer = await readFile(file)
    if (COMPRESSED.has(ending) && /\bgzip\b/.test(String(request.headers['accept-encoding']))) {
      const key = `${file} ${(await stat(file)).mtimeMs}`
      content = packed.get(key) ?? (await pack(content))
      packed.set(key, content)
      headers['content-encoding'] = 'gzip'
      headers.vary = 'accept-encoding'
    }
    // The length is that of the bytes after packing; HEAD gets the same headers without them.
    response.writeHead(200, { ...headers, 'content-length': content.length })
    response.end(request.method === 'HEAD' ? undefined : content)
    return true
  }
}
