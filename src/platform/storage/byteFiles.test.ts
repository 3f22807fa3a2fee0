/*
 * Runs the phone's file functions against real folders and a small HTTP server on the same
 * machine. The calls of expo-file-system are replaced by ones on Node's file system, so each
 * download, move or failure leaves files that can be looked at. Every test begins without a
 * documents folder. What is still in `held` at the end of a test is a download that was never let
 * go.
 */
import { mkdirSync, readFileSync, rmSync } from 'node:fs'
import { copyFile, mkdir, readFile, rename, rm, stat, writeFile } from 'node:fs/promises'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { fileURLToPath, pathToFileURL } from 'node:url'
import { afterAll, beforeEach, expect, test, vi } from 'vitest'
import { documentFolder } from '../../../test/platform/files'

// The phone's own version over a real file system; the package's calls as its Android side does them.

/** What the phone's side holds for downloads. */
const held = vi.hoisted(() => new Set<AbortController>())

vi.mock('expo-file-system', () => ({ File: class {} }))
vi.mock('expo-file-system/legacy', async () => {
  const { documentFolder: folder } = await import('../../../test/platform/files')
  const at = (address: string) => fileURLToPath(address)
  return {
    documentDirectory: `${pathToFileURL(folder)}/documents/`,
    cacheDirectory: `${pathToFileURL(folder)}/cache/`,
    EncodingType: { Base64: 'base64' },
    // A missing file is an answer here, not a failure.
    getInfoAsync: (address: string) =>
      stat(at(address)).then(
        ({ size }) => ({ exists: true, size }),
        () => ({ exists: false }),
      ),
    makeDirectoryAsync: (address: string) => mkdir(at(address), { recursive: true }),
    // A rename replaces a file that already has the target's name.
    moveAsync: ({ from, to }: { from: string; to: string }) => rename(at(from), at(to)),
    copyAsync: ({ from, to }: { from: string; to: string }) => copyFile(at(from), at(to)),
    deleteAsync: (address: string) => rm(at(address), { force: true, recursive: true }),
    readAsStringAsync: async (address: string, { length }: { length: number }) =>
      (await readFile(at(address))).subarray(0, length).toString('base64'),
    createDownloadResumable(url: string, address: string, { headers }: { headers?: Record<string, string> }) {
      const abort = new AbortController()
      // Only `pauseAsync` takes the entry out, so it has to be called after a finished download as
      // well.
      held.add(abort)
      return {
        async downloadAsync() {
          try {
            const answer = await fetch(url, { headers, signal: abort.signal })
            // It writes while the bytes come, whatever the status is.
            for await (const piece of answer.body ?? []) await writeFile(at(address), piece, { flag: 'a' })
            return { status: answer.status }
          } catch (error) {
            // A paused download resolves to undefined; a connection that breaks by itself rejects.
            if (abort.signal.aborted) return undefined
            throw error
          }
        },
        pauseAsync: async () => {
          abort.abort()
          held.delete(abort)
        },
      }
    },
  }
})

/**
 * The full name with its ending picks this very file, and `importActual` goes past a mock of it.
 */
const { downloadFile, fileSize, keepFile } = await vi.importActual<typeof import('./byteFiles')>('./byteFiles.ts')

const JPEG = Buffer.from([0xff, 0xd8, 0xff, 0xe0, 1, 2, 3])

const server = createServer((request, response) => {
  // Without the header the answer still has status 200 but only 4 bytes, so the size check below
  // also shows that headers are sent.
  if (request.url === '/photo') return response.end(request.headers.authorization === 'Bearer t' ? JPEG : 'who?')
  if (request.url === '/gone') return response.writeHead(404).end('no such picture')
  // Status 200 with a web page as its body: only the content tells that it is no picture.
  if (request.url === '/login') return response.end('<!doctype html><title>Wi-Fi</title>')
  // Promises 1000 bytes and sends 7, so the client goes on waiting. `/cut` breaks off after 20 ms;
  // `/never-ends` stays open until the time limit.
  response.writeHead(200, { 'content-length': 1000 }).write(JPEG)
  if (request.url === '/cut') setTimeout(() => response.destroy(), 20)
})
// Port 0 lets the system choose a free one, which `from` then reads.
await new Promise<void>((done) => server.listen(0, '127.0.0.1', done))
afterAll(() => {
  // `close` alone would let open connections run on.
  server.closeAllConnections()
  server.close()
})

const from = (path: string) => `http://127.0.0.1:${(server.address() as AddressInfo).port}${path}`
const stored = (path: string) => readFileSync(`${documentFolder}/documents/${path}`, 'utf8')
const wishes = { timeoutMs: 20_000, pictureOnly: true, headers: { authorization: 'Bearer t' } }

beforeEach(() => {
  rmSync(`${documentFolder}/documents`, { recursive: true, force: true })
  mkdirSync(`${documentFolder}/cache`, { recursive: true })
})

test('a picture arrives in a new folder, twice at the same time', async () => {
  // The replaced download appends to its file, so two that shared one would leave 14 bytes instead
  // of 7.
  const twice = [1, 2].map(() => downloadFile(from('/photo'), 'packs/a/1.jpg', wishes))
  expect(await Promise.all(twice)).toEqual([200, 200])
  expect(await fileSize('packs/a/1.jpg')).toBe(JPEG.length)
  expect(held.size).toBe(0)
})

test.each([
  ['/gone', 404],
  ['/login', 'Not a picture'],
  ['/cut', 'terminated'],
  ['/never-ends', 'No answer within 300 ms'],
])('what comes from %s (%s) leaves the old file as it was', async (path, outcome) => {
  await mkdir(`${documentFolder}/documents`, { recursive: true })
  await writeFile(`${documentFolder}/documents/old.jpg`, 'old')
  const timeoutMs = path === '/never-ends' ? 300 : wishes.timeoutMs
  // A status comes as a number and a failure as its message; both become text for the same check.
  const result = await downloadFile(from(path), 'old.jpg', { ...wishes, timeoutMs }).catch(({ message }) => message)
  expect(typeof result === 'string' ? result : String(result)).toContain(String(outcome))
  expect(stored('old.jpg')).toBe('old')
  expect(held.size).toBe(0)
})

test("the camera's file takes the place of an older one", async () => {
  await writeFile(`${documentFolder}/cache/shot.jpg`, 'new')
  const shot = `${pathToFileURL(documentFolder)}/cache/shot.jpg`
  await keepFile(shot, 'photos/1.jpg')
  expect(stored('photos/1.jpg')).toBe('new')
  // The camera's file must be gone from its old place. `fileSize` takes a whole address as well as
  // a path within the documents.
  expect(await fileSize(shot)).toBeNull()
})
