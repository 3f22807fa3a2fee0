/*
 * Compares the path check with the answer listed beside each shared path.
 */
import { expect, test } from 'vitest'
import { PATHS } from '../../../test/vectorPaths'
import { isDrawablePath } from './vectorPath'

test.each(PATHS)('path %j can be drawn: %s', (path, isDrawable) => {
  expect(isDrawablePath(path)).toBe(isDrawable)
})
