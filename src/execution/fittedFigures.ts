/** How wide the figures of the instruments are, in units of their font size. */
const GLYPH_WIDTHS: Record<string, number> = { '.': 0.258, '°': 0.482 }
const DIGIT_WIDTH = 0.676
const OTHER_WIDTH = 0.45

/** @public */
export const glyphUnits = (text: string): number =>
  [...text].reduce((sum, glyph) => sum + (GLYPH_WIDTHS[glyph] ?? (/[0-9]/.test(glyph) ? DIGIT_WIDTH : OTHER_WIDTH)), 0)

interface Fitting {
  label: string
  /** 0 until it has been measured. */
  availableWidth: number
  preferredFontSize: number
  minFontSize: number
}

/** The largest size, up to the preferred one, at which a figure fits; by its characters, without measuring text. */
export function fitFontSizeToWidth({ label, availableWidth, preferredFontSize, minFontSize }: Fitting): number {
  if (availableWidth <= 0) return preferredFontSize
  const fitting = (availableWidth - 4) / Math.max(glyphUnits(label), 0.5)
  return Math.max(minFontSize, Math.min(preferredFontSize, fitting))
}
