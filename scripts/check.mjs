// npm run check: the fast part of the tests.
import { runLanes } from './lanes.mjs'
import { ensurePackages, tool } from './setup.mjs'

// Some steps read app.config.ts, which wants a deployment's settings for anything but development.
const env = { EXPO_PUBLIC_DEVELOPMENT: '1' }

/** A fault that one of them finds doesn't keep the others from being run. */
const codeCheck = (title, program, ...args) => ({ title, command: tool(program), args, env, isQuick: true })

/** The quickest first. */
export const codeChecks = [
  codeCheck('Style', 'biome', 'check', '--error-on-warnings'),
  codeCheck('Dead code', 'knip'),
  codeCheck(
    'Who may import whom',
    'depcruise',
    ...['src', 'dev-server', 'test', 'e2e', 'e2e-android', 'bench', '--config', '.dependency-cruiser.cjs'],
  ),
  // Remembers what it has checked, and looks again only at what has changed or depends on a change.
  codeCheck('Types', 'tsc', '--noEmit', '--incremental', '--tsBuildInfoFile', 'build/types.tsbuildinfo'),
]

/** What passes is counted, not listed. */
export const vitest = (...args) => ({ command: tool('vitest'), args: ['run', '--reporter=minimal', ...args] })

export const unitTests = { title: 'Unit tests', ...vitest(), env, inBackground: true }

if (process.argv[1]?.endsWith('check.mjs')) {
  ensurePackages()
  await runLanes(codeChecks, [unitTests])
}
