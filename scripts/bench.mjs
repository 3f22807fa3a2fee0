// npm run bench: the figures that the app promises, each with its limit. A name (firstPage) runs those of one file.
import { buildApp, ensurePackages, run, tool } from './setup.mjs'

ensurePackages()
for (const name of ['web', 'release-web', 'android']) buildApp(name)
const figures = ['run', '--config', 'bench/vitest.config.mts', ...process.argv.slice(2)]
process.exit((await run(tool('vitest'), figures)) ? 0 : 1)
