import { expect, test } from 'vitest'

/** One figure that the app promises. */
export interface Figure {
  name: string
  value: string
  limit: string
  ok: boolean
}

/** Measures, prints what came out, and fails when a limit is broken. One call in each bench file. */
export const measure = (subject: string, figures: () => Promise<Figure[]>): void =>
  test(subject, async () => {
    const measured = await figures()
    for (const { name, value, limit, ok } of measured) {
      console.log(`${ok ? '✓' : '✗'} ${name}: ${value} (limit ${limit})`)
    }
    expect(measured.filter(({ ok }) => !ok)).toEqual([])
  })
