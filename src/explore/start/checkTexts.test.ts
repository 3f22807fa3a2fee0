/*
 * Checks how the opening row words closed places: a single one is named in the value, several are
 * counted there and named in the hint.
 */
import { expect, test } from 'vitest'
import { normalizeTrip } from '../trip/exploreTrip'
import { openingRow } from './checkTexts'

/**
 * Months count from 0, so this is 3 May 2026, a Sunday.
 */
const SUNDAY = new Date(2026, 4, 3)
const museums = (count: number) =>
  normalizeTrip({
    points: ['敦煌博物馆', '莫高窟数字展示中心', '阳关博物馆']
      .slice(0, count)
      .map((name) => ({ name, closed_text: '周日闭馆' })),
  }).points

test('however many places are closed, the row says that they are', () => {
  expect(openingRow(museums(1), SUNDAY)).toEqual({ tone: 'warn', value: '敦煌博物馆今天关着' })
  // The three names and the closing words make 25 characters, more than the 16 a value may have,
  // so the names move to the hint.
  const hint = '敦煌博物馆、莫高窟数字展示中心、阳关博物馆'
  expect(openingRow(museums(3), SUNDAY)).toEqual({ tone: 'warn', value: '3 个点今天关着', hint })
})
