// npm start: the browser version with its local server, from a fresh clone on.

import { spawn } from 'node:child_process'
import { buildApp, ensurePackages, root, tool } from './setup.mjs'

ensurePackages()
const web = buildApp('web')
const server = spawn(tool('tsx'), ['dev-server/main.ts', '--web', web, ...process.argv.slice(2)], {
  cwd: root,
  stdio: 'inherit',
})
for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP']) process.on(signal, () => server.kill(signal))
server.on('exit', (code) => process.exit(code ?? 0))
