// Drawings as the organisers' programs export them, made into what react-native-svg can read.

const MM_PER_INCH = 25.4
const PIXELS_PER_INCH = 96
const PIXELS: Record<string, number> = {
  px: 1,
  in: PIXELS_PER_INCH,
  cm: (10 * PIXELS_PER_INCH) / MM_PER_INCH,
  mm: PIXELS_PER_INCH / MM_PER_INCH,
  pt: PIXELS_PER_INCH / 72,
  pc: PIXELS_PER_INCH / 6,
}

// Each of these looks at a text once, also when its end is missing: a page from outside may be long.
const COMMENTS = /<!--[\s\S]*?(-->|$)/g
/** A document type with entities of its own holds brackets, at which the package's reader stumbles. */
const DOCTYPE = /<!DOCTYPE[^>[]*(\[[^\]]*\][^>]*)?>/iy
/** The package's reader keeps a bracket of the mark, and with it loses the first style. */
const CDATA = /<!\[CDATA\[([\s\S]*?)(\]\]>|$)/g
const ROOT = /<svg(?=[\s>])(?:[^>"']|"[^"]*"|'[^']*')*>/iy
const SHAPES = /<(path|line|polyline|polygon|rect|circle|ellipse|text|image|use)[\s/>]/

function pixelsOf(root: string, side: 'width' | 'height'): number | null {
  const [, value, unit = 'px'] =
    new RegExp(`\\s${side}\\s*=\\s*["']\\s*([\\d.]+)\\s*([a-z]+)?\\s*["']`).exec(root) ?? []
  const pixels = Number(value) * (PIXELS[unit] ?? Number.NaN)
  return pixels > 0 ? Math.round(100 * pixels) / 100 : null
}

/** Tried at the first place alone that begins like it. */
function firstOf(pattern: RegExp, beginning: RegExp, text: string): string {
  pattern.lastIndex = Math.max(0, text.search(beginning))
  return pattern.exec(text)?.[0] ?? ''
}

/** Null for a text that is no drawing, shows nothing, or broke off on its way. */
export function drawableText(xml: string): string | null {
  const bare = xml.replace(COMMENTS, '').replace(CDATA, '$1').trim()
  const text = bare.replace(firstOf(DOCTYPE, /<!DOCTYPE/i, bare), '')
  const root = firstOf(ROOT, /<svg[\s>]/i, text)
  if (!root || !SHAPES.test(text) || !text.endsWith('</svg>')) return null
  if (/\sviewBox\s*=/.test(root)) return text
  const width = pixelsOf(root, 'width')
  const height = pixelsOf(root, 'height')
  // Without a viewBox a drawing isn't fitted into its frame, and most of it lies outside.
  return width && height ? text.replace(root, root.replace('<svg', `<svg viewBox="0 0 ${width} ${height}"`)) : text
}
