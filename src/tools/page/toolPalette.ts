import type { TextStyle } from 'react-native'
import { isDarkTheme, palette } from '@/ui/theme'

const LIGHT = {
  /** Large figures on gauges. */
  ink: '#1A1714',
  /** The face of cards and gauges. */
  gauge: '#FFFFFF',
  dial: '#FBF9F4',
  /** Behind the parts of a time. */
  well: palette.surfaceRaised,
  okSoft: 'rgba(21, 128, 61, 0.08)',
  okLine: 'rgba(21, 128, 61, 0.35)',
  warnSoft: 'rgba(161, 98, 7, 0.10)',
  warnLine: 'rgba(161, 98, 7, 0.4)',
  badSoft: 'rgba(198, 40, 40, 0.08)',
  badLine: 'rgba(198, 40, 40, 0.4)',
  accentLine: 'rgba(255, 90, 31, 0.5)',
}

const DARK: typeof LIGHT = {
  ink: '#FFFFFF',
  gauge: '#000000',
  dial: '#121212',
  well: palette.surface,
  okSoft: 'rgba(95, 211, 141, 0.12)',
  okLine: 'rgba(95, 211, 141, 0.4)',
  warnSoft: 'rgba(242, 181, 68, 0.14)',
  warnLine: 'rgba(242, 181, 68, 0.4)',
  badSoft: 'rgba(230, 83, 75, 0.14)',
  badLine: 'rgba(230, 83, 75, 0.45)',
  accentLine: 'rgba(255, 90, 31, 0.5)',
}

/** The app's colours and those that the tools have besides. */
export const tp = { ...palette, ...(isDarkTheme ? DARK : LIGHT) }

export type ToolTone = 'ok' | 'warn' | 'bad'

export const TONES: Record<ToolTone, { text: string; soft: string; line: string }> = {
  ok: { text: tp.successText, soft: tp.okSoft, line: tp.okLine },
  warn: { text: tp.warningText, soft: tp.warnSoft, line: tp.warnLine },
  bad: { text: tp.dangerText, soft: tp.badSoft, line: tp.badLine },
}

/** Every figure of the tools: digits of one width, so that nothing trembles while it runs. */
export const MONO: TextStyle = { fontFamily: 'monospace', fontWeight: '700', fontVariant: ['tabular-nums'] }
