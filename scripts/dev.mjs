// npm run dev: like npm start, but every change shows at once.
import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { createServer } from 'node:net'
import { ensurePackages, root, tool, withoutDeployment } from './setup.mjs'

/** Any that is free: two checkouts may be worked on at once. */
async function freePort() {
  const server = createServer().listen(0)
  await once(server, 'listening')
  const { port } = server.address()
  server.close()
  return port
}

ensurePackages()
const bundlerPort = await freePort()
const env = { ...withoutDeployment(), EXPO_NO_TELEMETRY: '1', EXPO_PUBLIC_DEVELOPMENT: '1', BROWSER: 'none' }
const start = (command, args) => spawn(tool(command), args, { cwd: root, stdio: 'inherit', env })
const children = [
  start('expo', ['start', '--web', '--port', String(bundlerPort)]),
  start('tsx', ['watch', 'dev-server/main.ts', '--app', `http://127.0.0.1:${bundlerPort}`, ...process.argv.slice(2)]),
]
const stop = () => {
  for (const child of children) child.kill()
}
for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP']) process.on(signal, stop)
for (const child of children) child.on('exit', stop)
