import { existsSync } from 'node:fs'

// Each test file that talks to the server has one of its own, so that its moods disturb nobody else.
if (existsSync(new URL('../dev-server/server.ts', import.meta.url))) {
  const { startDevServer } = await import('../dev-server/server')
  const server = await startDevServer({ port: 0 })
  process.env.RANVIK_TEST_SERVER = server.url
  ;(globalThis as { devServer?: unknown }).devServer = server
}
