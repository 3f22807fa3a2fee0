// npm run dev: like npm start, but every change shows at once.
import { spawn } from 'node:child_process'
import { ensurePackages, root, tool, withoutDeployment } from './setup.mjs'

const BUNDLER_PORT = '8081'

ensurePackages()
const env = { ...withoutDeployment(), EXPO_NO_TELEMETRY: '1', EXPO_PUBLIC_DEVELOPMENT: '1', BROWSER: 'none' }
const start = (command, args) => spawn(tool(command), args, { cwd: root, stdio: 'inherit', env })
const children = [
  start('expo', ['start', '--web', '--port', BUNDLER_PORT]),
  start('tsx', ['watch', 'dev-server/main.ts', '--app', `http://127.0.0.1:${BUNDLER_PORT}`, ...process.argv.slice(2)]),
]
const stop = () => {
  for (const child of children) child.kill()
}
for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP']) process.on(signal, stop)
for (const child of children) child.on('exit', stop)
