import { writeSync } from 'node:fs'
import { createJsonFiles } from '../src/platform/storage/jsonFiles'
import * as files from './platform/files'

/** Saves one state after another until it is killed, and reports each one that is on disk. */
async function keepSaving(first: number) {
  const file = createJsonFiles(files, () => performance.now())('state.json', (value) => value)
  const ballast = 'x'.repeat(300_000)
  for (let state = first; ; state += 1) {
    await file.save({ state, ballast })
    writeSync(1, `${state}\n`)
  }
}

void keepSaving(Number(process.argv[2]))
