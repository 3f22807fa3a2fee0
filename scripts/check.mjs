// npm run check: the fast part of the tests.
import { ensurePackages, run, tool } from './setup.mjs'

const CHECKS = [
  ['Types', 'tsc', ['--noEmit']],
  ['Style', 'biome', ['check', '--error-on-warnings']],
  [
    'Who may import whom',
    'depcruise',
    ['src', 'dev-server', 'test', 'e2e', 'e2e-android', 'bench', '--config', '.dependency-cruiser.cjs'],
  ],
  ['Dead code', 'knip', []],
  ['Unit tests', 'vitest', ['run']],
]

export function check() {
  ensurePackages()
  for (const [title, command, args] of CHECKS) {
    console.log(`\n— ${title}`)
    // Some checks read app.config.ts, which wants a deployment's settings for anything but development.
    if (!run(tool(command), args, { EXPO_PUBLIC_DEVELOPMENT: '1' })) {
      console.error(`\n${title}: failed.`)
      process.exit(1)
    }
  }
}

if (process.argv[1]?.endsWith('check.mjs')) check()
