/*
 * Registers one test for each .bench.ts name in this folder. A test prints all its figures before
 * it asserts, so one broken limit doesn't hide the others.
 */
import { readdirSync } from 'node:fs'
import { expect, test } from 'vitest'
import type { Figure } from './figure'

const names = readdirSync(import.meta.dirname)
  .filter((file) => file.endsWith('.bench.ts'))
  .map((file) => file.slice(0, -'.bench.ts'.length))

test.each(names)('%s', async (name) => {
  const bench: { default(): Promise<Figure[]> } = await import(`./${name}.bench.ts`)
  const figures = await bench.default()
  for (const { name, value, limit, ok } of figures) console.log(`${ok ? '✓' : '✗'} ${name}: ${value} (limit ${limit})`)
  expect(figures.filter(({ ok }) => !ok)).toEqual([])
})
