import { expect, test } from 'vitest'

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
