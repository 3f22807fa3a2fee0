// npm run fix: mends the formatting and the order of the imports, and shows what it can't mend.
import { ensurePackages, run, tool } from './setup.mjs'

ensurePackages()
process.exit((await run(tool('biome'), ['check', '--write', '--error-on-warnings'])) ? 0 : 1)
