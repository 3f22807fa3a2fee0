// @vitest-environment happy-dom
import { render, screen } from '@testing-library/react'
import { test } from 'vitest'
import { box } from '../../../../test/roadbookBoxes'
import { BoxDistances } from './BoxDistances'
import { BoxNotes } from './BoxNotes'

test("a screen reader hears what a box's keys show, not only what they are", () => {
  const look = {
    item: box({ distanceM: 12_340, notes: '前方是断崖，不要直行' }),
    height: 160,
    scale: 1,
    previewLayout: false,
    landscapeLayout: false,
  }
  render(
    <>
      <BoxDistances {...look} onDoublePressTotal={() => {}} />
      <BoxNotes {...look} waypointOrdinal={null} onPress={() => {}} />
    </>,
  )
  // A string must match the whole description: 12 340 m is read as 12.34. getByRole throws unless
  // exactly one element matches, so these queries need no expect.
  screen.getByRole('button', { name: '路书格总里程', description: '12.34' })
  // The pattern lets the description hold more than the notes.
  screen.getByRole('button', { name: '路书格备注区域', description: /前方是断崖，不要直行/ })
})
