/*
 * Runs a real server over a throwaway build and checks what it serves and what it withholds. The
 * server starts once while the module loads, and all tests share it.
 */
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { request } from 'node:http'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, expect, test } from 'vitest'
import { startDevServer } from './server'

const folder = mkdtempSync(join(tmpdir(), 'ranvik-site-'))
const build = join(folder, 'dist')
mkdirSync(build)
writeFileSync(join(build, 'index.html'), 'the app')
writeFileSync(join(build, 'entry-0123456789abcdef0123.js'), 'code')
// Lies beside the served folder, so a single step upwards would reach it.
writeFileSync(join(folder, 'secret.txt'), 'secret')
const server = await startDevServer({ port: 0, webRoot: build })
afterAll(async () => {
  await server.close()
  rmSync(folder, { recursive: true })
})

/** Asks for an address as it stands; `fetch` would tidy it up. */
const get = (path: string) =>
  new Promise<{ status?: number; cache?: string; text: string }>((resolve, reject) => {
    // The `path` option replaces the one parsed from the address and is sent unchanged, dots and
    // escapes included.
    request(`${server.url}`, { path }, async (response) => {
      let text = ''
      for await (const part of response) text += part
      resolve({ status: response.statusCode, cache: response.headers['cache-control'], text })
    })
      .on('error', reject)
      .end()
  })

test('serves the build: routes get the page, missing files none, hashed files are kept', async () => {
  // Neither a file nor an address with an ending, so it falls back to the page.
  expect(await get('/level')).toEqual({ status: 200, cache: 'no-cache', text: 'the app' })
  expect((await get('/missing.js')).status).toBe(404)
  expect((await get('/entry-0123456789abcdef0123.js')).cache).toContain('immutable')
})

// Plain and `%2e` dots are already resolved when the server parses the address, while `..%2f`
// survives until the file lookup decodes it.
test.each(['/../secret.txt', '/%2e%2e/secret.txt', '/..%2fsecret.txt', '/..%5csecret.txt', '//secret.txt', '/%00.txt'])(
  'gives nothing from outside the build: %s',
  async (path) => expect((await get(path)).text).not.toContain('secret'),
)
