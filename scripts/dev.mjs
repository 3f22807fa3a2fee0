// npm run dev: like npm start, but every change shows at once.
import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { createServer } from 'node:net'
import { parseArgs } from 'node:util'
import { ensurePackages, giveUp, root, tool, withoutDeployment } from './setup.mjs'

/** The port, if it is free; any free one for 0. */
async function freePort(wanted) {
  const server = createServer().listen(Number(wanted), '127.0.0.1')
  await once(server, 'listening')
  const { port } = server.address()
  server.close()
  return port
}

ensurePackages()
const { port } = parseArgs({ options: { port: { type: 'string', default: '8000' } }, strict: false }).values
// The bundler would go on without the server, and its own lines would hide why.
await freePort(port).catch(() =>
  giveUp(`Port ${port} can't be had: end what uses it, or take another one: npm run dev -- --port 9000`),
)
// Two checkouts may be worked on at once.
const bundlerPort = await freePort(0)
const env = { ...withoutDeployment(), EXPO_NO_TELEMETRY: '1', EXPO_PUBLIC_DEVELOPMENT: '1', BROWSER: 'none' }
const start = (command, args) => spawn(tool(command), args, { cwd: root, stdio: 'inherit', env })
const children = [
  // Without the host the whole network could read the source code.
  start('expo', ['start', '--web', '--localhost', '--port', String(bundlerPort)]),
  start('tsx', ['watch', 'dev-server/main.ts', '--app', `http://127.0.0.1:${bundlerPort}`, ...process.argv.slice(2)]),
]
const stop = () => {
  for (const child of children) child.kill()
}
for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP']) process.on(signal, stop)
for (const child of children) child.on('exit', stop)
