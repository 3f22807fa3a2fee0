import { StyleSheet } from 'react-native'

/** The instruments stand in the sun: they are light whatever the app is. */
export const INSTRUMENT_PALETTE = {
  ok: '#177245',
  /** For a speed near the limit, a speed zone, a coarse fix, a backlog. */
  warn: '#B45309',
  /** For a speed over the limit, a bad fix. */
  danger: '#C2261B',
  muted: '#66717F',
  accent: '#0B7A70',
  surface: '#FFFFFF',
  raised: '#F1F4F7',
  border: '#C9D1D9',
  text: '#111820',
  /** Where the car is heading. */
  heading: '#FFF200',
  /** Where the next waypoint lies. */
  target: '#1B54B8',
  /** Behind the instruments. */
  page: '#E7EBEF',
  okGround: '#E6F5EC',
  warnGround: '#FEF3E2',
  dangerGround: '#FDECEA',
}

export type InstrumentTone = keyof typeof INSTRUMENT_PALETTE

export const instrumentStyles = StyleSheet.create({
  panel: {
    overflow: 'hidden',
    borderWidth: 1.5,
    borderRadius: 8,
    borderColor: INSTRUMENT_PALETTE.border,
    backgroundColor: INSTRUMENT_PALETTE.surface,
  },
  /** Digits of one width: a changing number stands still. */
  figure: { color: INSTRUMENT_PALETTE.text, fontWeight: '800', fontVariant: ['tabular-nums'] },
  caption: { color: INSTRUMENT_PALETTE.muted, fontSize: 11, lineHeight: 14, fontWeight: '700' },
  /** For what was true once: no fix has come for a while. */
  old: { opacity: 0.35 },
  pressed: { opacity: 0.85, transform: [{ scale: 0.985 }] },
})
