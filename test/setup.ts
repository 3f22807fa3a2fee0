import { startDevServer } from '../dev-server/server'

// Each test file that talks to the server has one of its own, so that its moods disturb nobody else.
const server = await startDevServer({ port: 0 })
process.env.RANVIK_TEST_SERVER = server.url
;(globalThis as { devServer?: unknown }).devServer = server

// The tests' own browser knows no fonts. Without this answer the icon font's loader goes on looking for its font when
// the test's window is already gone.
if (typeof document !== 'undefined') Object.assign(document, { fonts: { load: async () => [{}] } })

// Browsers report a server that can't be reached as a TypeError; the tests' own browser has another error for it.
if (typeof window !== 'undefined') {
  const { fetch } = globalThis
  globalThis.fetch = (...request) =>
    fetch(...request).catch((error: Error) => {
      throw error.name === 'NetworkError' ? new TypeError('Failed to fetch') : error
    })
}
