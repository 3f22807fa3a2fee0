import { mergeConfig } from 'vitest/config'
import unitTests from '../vitest.config.mts'

// The figures run like the unit tests do, one after another so that they don't disturb each other.
export default mergeConfig(
  { ...unitTests, test: { ...unitTests.test, include: ['bench/*.bench.ts'] } },
  { test: { testTimeout: 1_200_000, fileParallelism: false } },
)
