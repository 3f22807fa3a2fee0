/*
 * Holds the keys of `PAGES` against the route files under `src/app`, so that neither side can gain
 * or lose a page alone.
 */
import { readdirSync } from 'node:fs'
import { expect, test } from 'vitest'
import { PAGES } from './pages'

test('every page that links may lead to exists, and none is missing', () => {
  const files = readdirSync('src/app', { recursive: true, encoding: 'utf8' }).filter((file) =>
    /^[a-z].*\.tsx$/.test(file),
  )
  // `tools/clock.tsx` becomes `/tools/clock`, and `index.tsx` becomes `/`.
  const routes = files.map((file) => `/${file.replace(/(index)?\.tsx$/, '')}`)
  expect(Object.keys(PAGES).sort()).toEqual(routes.sort())
})
