// npm run check: the fast part of the tests.
import { runLanes } from './lanes.mjs'
import { ensurePackages, tool } from './setup.mjs'

// Some steps read app.config.ts, which wants a deployment's settings for anything but development.
const env = { EXPO_PUBLIC_DEVELOPMENT: '1' }

export const codeChecks = [
  { title: 'Types', command: tool('tsc'), args: ['--noEmit'], env },
  { title: 'Style', command: tool('biome'), args: ['check', '--error-on-warnings'], env },
  {
    title: 'Who may import whom',
    command: tool('depcruise'),
    args: ['src', 'dev-server', 'test', 'e2e', 'e2e-android', 'bench', '--config', '.dependency-cruiser.cjs'],
    env,
  },
  { title: 'Dead code', command: tool('knip'), args: [], env },
]

export const unitTests = { title: 'Unit tests', command: tool('vitest'), args: ['run'], env, inBackground: true }

if (process.argv[1]?.endsWith('check.mjs')) {
  ensurePackages()
  await runLanes(codeChecks, [unitTests])
}
