import { defineConfig } from 'vitest/config'
import { BaseSequencer, type TestSpecification } from 'vitest/node'

/** What takes long begins first, so that nothing is left to wait for alone at the end. */
const LONG = [
  'lostAnswers',
  'lostPosts',
  'forms',
  'everyScreen',
  'oneEvent',
  'registration',
  'messaging',
  'capture',
  'stageDay',
  'hardDrive',
  'photos',
]

class LongestFirst extends BaseSequencer {
  override async sort(files: TestSpecification[]): Promise<TestSpecification[]> {
    const place = ({ moduleId }: TestSpecification) => LONG.findIndex((name) => moduleId.includes(`/${name}.`)) + 1
    const rank = (file: TestSpecification) => place(file) || files.length
    return [...(await super.sort(files))].sort((a, b) => rank(a) - rank(b))
  }
}

export default defineConfig({
  test: {
    include: ['e2e/**/*.journey.ts'],
    globalSetup: './test/temporaryFolder.ts',
    // Enough for a machine that is busy with other things, see also PATIENCE_MS in app.ts.
    testTimeout: 300_000,
    hookTimeout: 120_000,
    expect: { poll: { timeout: 60_000 } },
    sequence: { sequencer: LongestFirst },
    // Each journey has a browser and a server of its own, and waits more than it works.
    maxWorkers: 8,
  },
})
