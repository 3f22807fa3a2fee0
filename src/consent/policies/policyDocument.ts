/** "privacy": the privacy policy; "terms": the user agreement. */
export type PolicyKind = 'privacy' | 'terms'

export interface PolicyRun {
  text: string
  bold?: boolean
  href?: string
}

export interface PolicyTable {
  type: 'table'
  head: string[]
  rows: PolicyRun[][][]
}

export type PolicyBlock =
  | { type: 'h2' | 'h3'; text: string }
  | { type: 'p'; runs: PolicyRun[] }
  | { type: 'ul'; items: PolicyRun[][] }
  | PolicyTable

export interface PolicyDocument {
  title: string
  /** Dates are written as in "2026 年 11 月 12 日". */
  updated: string
  effective: string
  /** Where the same document stands on the web. */
  path: string
  blocks: PolicyBlock[]
}

/** A table's row as a narrow screen shows it. */
export interface PolicyCard {
  title: PolicyRun[]
  fields: { label: string; runs: PolicyRun[] }[]
}

export function chineseDateToIso(text: string): string | null {
  const [, year, month, day] = /^(\d{4}) 年 (\d{1,2}) 月 (\d{1,2}) 日$/.exec(text.trim()) ?? []
  return year && month && day ? `${year}-${month.padStart(2, '0')}-${day.padStart(2, '0')}` : null
}

export function policyDates({ updated, effective }: PolicyDocument): string {
  return `更新 ${chineseDateToIso(updated) ?? updated} · 生效 ${chineseDateToIso(effective) ?? effective}`
}

const saysSomething = (runs: PolicyRun[]) => runs.some(({ text }) => text.trim() !== '')

export const tableCards = ({ head, rows }: PolicyTable): PolicyCard[] =>
  rows.map(([title = [], ...cells]) => ({
    title,
    fields: cells.map((runs, i) => ({ label: head[i + 1] ?? '', runs })).filter(({ runs }) => saysSomething(runs)),
  }))
