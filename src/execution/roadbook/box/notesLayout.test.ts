import { expect, it } from 'vitest'
import { box } from '../../../../test/roadbookBoxes'
import { notesLayout } from './notesLayout'

const cliff = box({
  title: '断崖前左转',
  instruction: '前方是断崖，不要直行。',
  headingDeg: 275,
  lat: 40.1,
  lng: 94.2,
  symbols: [{ region: 'notes', icon_code: 'danger-3' }],
})

it.each([
  // Upright, below the danger sign.
  { height: 240, isLying: false, reads: ['断崖前左转', '前方是断崖，不要直行。'], lines: 4 },
  { height: 115, isLying: false, reads: ['断崖前左转', '前方是断崖，不要直行。'], lines: 2 },
  { height: 100, isLying: false, reads: ['断崖前左转'], lines: 1 },
  // A lying phone has room for the name alone, beside the sign where the box is low.
  { height: 240, isLying: true, reads: ['断崖前左转', '前方是断崖，不要直行。'], lines: 3 },
  { height: 184, isLying: true, reads: ['断崖前左转'], lines: 3 },
  { height: 60, isLying: true, reads: ['断崖前左转'], lines: 1 },
])('a driver reads $reads in a box of $height (lying: $isLying)', ({ height, isLying, reads, lines }) => {
  const scale = Math.max(height / 184, isLying ? 0.78 : 0)
  const { words } = notesLayout({ item: cliff, height, scale, previewLayout: false, landscapeLayout: isLying }, 3)
  expect(words && [words.title, ...words.body]).toEqual(reads)
  expect(words?.lines).toBe(lines)
})
