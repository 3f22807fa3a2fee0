import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'

/** What the tests of one run put aside lies in one folder, and goes with the run. Their workers end too fast for that. */
export default function setup(): void {
  const folder = mkdtempSync(join(tmpdir(), 'ranvik-tests-'))
  process.env.TMPDIR = folder
  process.once('exit', () => rmSync(folder, { recursive: true, force: true }))
}
