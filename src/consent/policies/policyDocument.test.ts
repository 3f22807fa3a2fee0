/*
 * Covers the date and table helpers with small inputs, then holds both built-in documents to the
 * rules that the reader and the consent check rely on. The operator's settings are tested last,
 * with their placeholders.
 */
import { expect, test } from 'vitest'
import { PRIVACY_POLICY_VERSION } from '../privacyConsent'
import { policyDocument } from './builtInPolicies'
import { readOperator } from './operator'
import { chineseDateToIso, type PolicyKind, policyDates, tableCards } from './policyDocument'

// Outer spaces are trimmed and single digits padded, but the spaces around the numbers are
// required and nothing may follow the last sign.
test.each([
  ['2026 年 11 月 12 日', '2026-11-12'],
  ['  2026 年 1 月 5 日 ', '2026-01-05'],
  ['2026年1月5日', null],
  ['2026 年 1 月 5 日起', null],
  ['2026-01-05', null],
])('the date %j is %j', (text, iso) => {
  expect(chineseDateToIso(text)).toBe(iso)
})

test('a date in another form is shown as written', async () => {
  const document = { ...(await policyDocument('terms')), updated: '2026年1月5日' }
  expect(policyDates(document)).toBe('更新 2026年1月5日 · 生效 2026-11-12')
})

test('a table row becomes a card of its filled cells', () => {
  // Each argument is one run, so cell() is an empty cell and cell(' ', '') a blank one; both are
  // left out of the cards. The fourth cell has no heading and gets an empty label, and a row
  // without cells still gives a card.
  const cell = (...texts: string[]) => texts.map((text) => ({ text }))
  const cards = tableCards({
    type: 'table',
    head: ['名称', '用途', '备注'],
    rows: [
      [cell('位置'), cell('计时', '和过点'), cell(' ', '')],
      [cell('相机'), cell(), cell('可选'), cell('多出的')],
      [],
    ],
  })
  expect(cards).toEqual([
    { title: cell('位置'), fields: [{ label: '用途', runs: cell('计时', '和过点') }] },
    {
      title: cell('相机'),
      fields: [
        { label: '备注', runs: cell('可选') },
        { label: '', runs: cell('多出的') },
      ],
    },
    { title: [], fields: [] },
  ])
})

test.each<PolicyKind>(['privacy', 'terms'])('the %s document is complete', async (kind) => {
  const document = await policyDocument(kind)
  expect(document.path).toBe(`/app/${kind}`)
  // Asking for consent again and the date in the reader must not drift apart.
  expect(chineseDateToIso(document.updated)).toBe(PRIVACY_POLICY_VERSION)

  const tables = document.blocks.filter((block) => block.type === 'table')
  // tableCards accepts rows of any length, so a missing or surplus cell would go unnoticed without
  // this.
  for (const { head, rows } of tables) expect(rows.map((row) => row.length)).toEqual(rows.map(() => head.length))

  // Searching the serialized document finds links at any depth, in paragraphs, lists and table
  // cells alike.
  const links = JSON.stringify(document).match(/"href":"[^"]*"/g) ?? []
  expect(links.length).toBeGreaterThan(0)
  for (const link of links) expect(link).toMatch(/"(tel:\+?\d+|mailto:\S+@\S+|https:\/\/\S+)"$/)
})

test('the operator is a setting of the build', () => {
  const { company, phone } = readOperator({ operator: { company: ' 探路科技有限公司 ', phone: '' } })
  expect(company).toBe('探路科技有限公司')
  expect(phone).toBe(readOperator(undefined).phone)
})
