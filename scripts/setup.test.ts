/*
 * Checks two choices of the setup script: which Node versions it admits, and which browser it
 * finds.
 */
import { accessSync } from 'node:fs'
import { expect, test, vi } from 'vitest'

// Only accessSync is replaced: the script reads package.json with the real readFileSync as soon as
// it is imported.
vi.mock('node:fs', async (original) => ({ ...(await original<object>()), accessSync: vi.fn() }))

test.each([
  ['20.10.0', false],
  ['20.19.4', true],
  ['21.7.0', false],
  ['22.12.9', false],
  ['22.13.0', true],
  ['24.2.0', false],
  ['26.0.0', true],
])('Node %s is admitted: %s', async (version, isAdmitted) => {
  const { isNodeAdmitted } = await import('./setup.mjs')
  expect(isNodeAdmitted(version)).toBe(isAdmitted)
})

test('the tests run in the Chrome that a Mac has among its applications', async () => {
  const chrome = '/Applications/Google Chrome.app/Contents/MacOS/Google Chrome'
  // Every candidate but this path throws, so the search runs past PATH.
  vi.mocked(accessSync).mockImplementation((path) => {
    if (path !== chrome) throw new Error('ENOENT')
  })
  const { findBrowser } = await import('./setup.mjs')
  expect(findBrowser()).toBe(chrome)
})
