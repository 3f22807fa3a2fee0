import { defineConfig } from 'vitest/config'

export default defineConfig({
  test: {
    include: ['e2e/**/*.journey.ts'],
    testTimeout: 120_000,
    hookTimeout: 60_000,
    // Each journey has a browser and a server of its own; more at a time only makes them slow.
    maxWorkers: 4,
  },
})
