// npm run bench: the figures that the app promises, each with its limit.
import { buildApp, ensurePackages, run, tool } from './setup.mjs'

ensurePackages()
for (const name of ['web', 'release-web', 'android']) buildApp(name)
process.exit((await run(tool('vitest'), ['run', '--config', 'bench/vitest.config.mts'])) ? 0 : 1)
