/*
 * Builds policy blocks from plain strings and marked runs. Each block helper passes its text
 * through runsOf, except headings, which hold a bare string.
 */
import type { PolicyBlock, PolicyRun } from './policyDocument'

// Lets a policy document be written nearly as it reads.

type Run = string | PolicyRun
/** A text by itself, or several runs that flow on. */
type Runs = Run | Run[]

const runsOf = (runs: Runs): PolicyRun[] =>
  (Array.isArray(runs) ? runs : [runs]).map((run) => (typeof run === 'string' ? { text: run } : run))

export const strong = (text: string): PolicyRun => ({ text, bold: true })
export const link = (text: string, href: string): PolicyRun => ({ text, href })
/**
 * Shows the number as written but dials only its digits and plus signs.
 */
export const phoneLink = (phone: string) => link(phone, `tel:${phone.replace(/[^\d+]/g, '')}`)
export const mailLink = (address: string) => link(address, `mailto:${address}`)

export const h2 = (text: string): PolicyBlock => ({ type: 'h2', text })
export const h3 = (text: string): PolicyBlock => ({ type: 'h3', text })
export const p = (...runs: Run[]): PolicyBlock => ({ type: 'p', runs: runsOf(runs) })
/**
 * Each argument is one item, unlike p, whose arguments flow on in one paragraph: ul('a', ['b',
 * strong('c')]) has two items.
 */
export const ul = (...items: Runs[]): PolicyBlock => ({ type: 'ul', items: items.map(runsOf) })
export const table = (head: string[], ...rows: Runs[][]): PolicyBlock => ({
  type: 'table',
  head,
  rows: rows.map((row) => row.map(runsOf)),
})
