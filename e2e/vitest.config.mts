import { defineConfig } from 'vitest/config'

export default defineConfig({
  test: {
    include: ['e2e/**/*.journey.ts'],
    // Enough for a machine that is busy with other things, see also PATIENCE_MS in app.ts.
    testTimeout: 600_000,
    hookTimeout: 120_000,
    expect: { poll: { timeout: 60_000 } },
    // Each journey has a browser and a server of its own, and waits more than it works.
    maxWorkers: 8,
  },
})
