import { temporaryFolder } from '../scripts/setup.mjs'

/** What the tests of one run put aside goes with the run. Their own workers are ended before they could tidy up. */
export default function setup(): void {
  process.env.TMPDIR = temporaryFolder('tests')
}
