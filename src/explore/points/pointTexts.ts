/*
 * Turns normalized points into what a screen can show: colours and markup for the symbol, tags,
 * labelled rows, paragraphs and a check-in summary. It is all pure functions without shared state.
 * The glyphColor from symbolLook fits the fill argument of symbolXml, where null leaves the
 * drawing its own colours, and the paragraphs from introParagraphs are what introNeedsExpand
 * measures. Missing texts and zero counts drop out and leave no empty labels.
 */
import type { PointSymbolArt, PointTexts } from './pointRecords'

// How a route's points are drawn and described wherever they are shown.

/** What stamps are printed on. @public */
export const STAMP_PAPER = '#FBF4E6'
const PLAIN_SYMBOL = '#6F675B'

/** Without a colour for its glyph the drawing has its own. */
export function symbolLook({ shape, color }: PointSymbolArt) {
  // A stamp uses this colour for border and glyph, the round shape for its background; an original
  // ignores it.
  const own = color ?? PLAIN_SYMBOL
  if (shape === 'original') return { background: '#FFFFFF', border: null, glyphColor: null, glyphScale: 0.86 }
  if (shape === 'stamp') return { background: STAMP_PAPER, border: own, glyphColor: own, glyphScale: 0.66 }
  return { background: own, border: null, glyphColor: '#FFFFFF', glyphScale: 0.58 }
}

/**
 * The ampersand goes first; otherwise the one in a fresh &quot; would be escaped again, into
 * &amp;quot;.
 */
const quoted = (value: string) => value.replace(/&/g, '&amp;').replace(/"/g, '&quot;').replace(/</g, '&lt;')

export const symbolXml = ({ viewBox, svgBody }: PointSymbolArt, fill: string | null): string =>
  `<svg xmlns="http://www.w3.org/2000/svg" viewBox="${quoted(viewBox)}"${fill ? ` fill="${quoted(fill)}"` : ''}>${svgBody}</svg>`

/** A toilet, a petrol station: useful, but not why one came. */
export const isMinorPoint = ({ category }: Pick<PointTexts, 'category'>): boolean => category === 'facility'

export interface PointTag {
  text: string
  tone: 'checkin' | 'plain' | 'warn'
}

export function pointMeta(
  point: Pick<PointTexts, 'checkin' | 'stayMinutes' | 'needsBooking' | 'closedText'>,
): PointTag[] {
  const tags: PointTag[] = []
  if (point.checkin === 'checkin') tags.push({ text: '可打卡', tone: 'checkin' })
  // Both null and 0 minutes give no tag.
  if (point.stayMinutes) tags.push({ text: `停留 ${point.stayMinutes} 分钟`, tone: 'plain' })
  if (point.needsBooking) tags.push({ text: '需预约', tone: 'warn' })
  if (point.closedText) tags.push({ text: point.closedText, tone: 'warn' })
  return tags
}

export const pointInfoRows = (
  point: Pick<PointTexts, 'ticketText' | 'openText' | 'closedText' | 'address'>,
): { label: string; value: string }[] =>
  [
    { label: '门票', value: point.ticketText },
    { label: '开放', value: point.openText },
    { label: '闭馆', value: point.closedText },
    { label: '地址', value: point.address },
  ].filter(({ value }) => value)

/**
 * A line with nothing but spaces also separates paragraphs; single line breaks stay inside one.
 */
export const introParagraphs = (text: string): string[] =>
  text
    .split(/\n\s*\n/)
    .map((paragraph) => paragraph.trim())
    .filter(Boolean)

/** Whether a collapsed introduction leaves something out. */
export function introNeedsExpand(paragraphs: readonly string[], charsPerLine: number, lineLimit: number): boolean {
  const [first, ...others] = paragraphs
  // No paragraphs means nothing to expand; a second paragraph always does, whatever its length.
  if (first === undefined || others.length > 0) return others.length > 0
  const perLine = Math.max(1, Math.floor(charsPerLine))
  // With 20 characters per line, lines of 45 and 5 characters take 3 + 1 = 4, which fits a limit
  // of 4 but not of 3.
  const lines = first.split('\n').map((line) => Math.max(1, Math.ceil(line.length / perLine)))
  return lines.reduce((sum, count) => sum + count, 0) > lineLimit
}

export function checkinSummary(points: readonly Pick<PointTexts, 'checkin'>[], count: number | null): string | null {
  if (!count) return null
  // The total comes from the caller, the required ones are counted here: 5 and 2 give "5 个打卡点 · 2
  // 个必打卡".
  const required = points.filter(({ checkin }) => checkin === 'required').length
  return `${count} 个打卡点${required ? ` · ${required} 个必打卡` : ''}`
}
