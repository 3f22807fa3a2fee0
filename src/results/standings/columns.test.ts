import { expect, test } from 'vitest'
import { columnsFor } from './columns'

/** What stands around and between the columns. */
const AROUND = 32 + 2 + 23 + 18
/** Of digits and of Chinese characters, as shares of their size. */
const [DIGIT, CHINESE] = [0.56, 1]

test.each([320, 360, 390, 820])('a board %i dp wide shows whole times beside three characters of a name', (width) => {
  for (const fontScale of [1, 1.15, 1.3, 1.5, 2]) {
    const { isStacked, rank, value, gap } = columnsFor({ width, fontScale })
    const time = '5:14:15.950'.length * 13 * DIGIT * fontScale
    const besideRank = width - AROUND - Number(rank.width)
    if (isStacked) {
      expect(besideRank).toBeGreaterThan(time)
      continue
    }
    expect(value.width).toBeGreaterThan(time)
    const name = besideRank - Number(value.width) - Number(gap.width)
    expect(name).toBeGreaterThan(3 * 14 * CHINESE * fontScale)
  }
})
