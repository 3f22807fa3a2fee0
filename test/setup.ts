import { startDevServer } from '../dev-server/server'

// Each test file that talks to the server has one of its own, so that its moods disturb nobody else.
const server = await startDevServer({ port: 0 })
process.env.RANVIK_TEST_SERVER = server.url
;(globalThis as { devServer?: unknown }).devServer = server
