// @vitest-environment happy-dom
import { cleanup, render, screen } from '@testing-library/react'
import { afterEach, expect, test } from 'vitest'
import { normalizeGroupRank, normalizeResultValue } from '@/results/resultRecords'
import { LastResultRow } from './LastResultRow'

afterEach(cleanup)

// Each row gives raw snake_case fields, which pass through the real normalizers, so the test
// covers their output together with the row's choice of words.
test.each([
  ['who gave up is promised no rank', { result_status: 'dnf' }, { board_published: true }, '无名次'],
  ['a rank is still to come', { final_result_ms: 1000 }, { board_published: false }, '名次待发布'],
])('%s', (_, value, rank, words) => {
  const result = {
    eventId: 'event',
    stageId: 'stage',
    label: 'SS1',
    value: normalizeResultValue(value),
    rank: normalizeGroupRank(rank),
    preliminary: false,
    seenKey: 'key',
  }
  render(<LastResultRow result={result} isNew={false} onPress={() => {}} />)
  // Text is matched against an element's whole content, so exactly one element may consist of
  // these words.
  expect(screen.getAllByText(words)).toHaveLength(1)
})
