/*
 * Builds one SVG text from facts that arrive already formatted, then renders it to a PNG. Vertical
 * positions derive from the card's height, so both sizes share one layout and the taller card
 * gives its extra room to the picture and the route. The painted landscape is kept for the life of
 * the process, while the rest is drawn anew on each call.
 */
import { Resvg } from '@resvg/resvg-js'
import type { Point } from '../events/route'
import { paint } from '../pictures/landscape'
import { COVERS } from '../profile/avatarLibrary'

export interface CardFacts {
  event: string
  stage: string
  code: string | null
  headline: string
  ranks: string[]
  figures: [label: string, value: string][]
  /** Null when the user doesn't want to be named. */
  driver: string | null
  date: string
  /** How much the figures can be relied on. */
  basis: string
  /**
   * Pairs of latitude and longitude in driving order; with fewer than two of them the card shows
   * no route.
   */
  route: Point[]
}

export const CARD_SIZES = { portrait: { width: 1080, height: 1440 }, story: { width: 1080, height: 1920 } }

const FONTS = 'Noto Sans CJK SC, PingFang SC, Microsoft YaHei, sans-serif'
const INK = '#F5F1E8'
const SOFT = '#B9B1A5'
const ACCENT = '#FF5A1F'

/**
 * All signs are replaced in a single pass, so the ampersand of a new entity isn't escaped again.
 */
const escaped = (text: string) => text.replace(/[&<>"]/g, (sign) => `&#${sign.charCodeAt(0)};`)

/**
 * `more` takes the place of the default fill, so it must bring its own, and it goes in unescaped:
 * text from the facts belongs in `words`.
 */
const line = (words: string, x: number, y: number, size: number, more = '') =>
  `<text x="${x}" y="${y}" font-size="${size}" ${more || `fill="${INK}"`}>${escaped(words)}</text>`

/** The stage's way as a line in a box. */
function routeLine(route: Point[], box: { x: number; y: number; width: number; height: number }): string {
  const lats = route.map(([lat]) => lat)
  const lngs = route.map(([, lng]) => lng)
  const [south, north] = [Math.min(...lats), Math.max(...lats)]
  const [west, east] = [Math.min(...lngs), Math.max(...lngs)]
  // A degree of longitude shrinks with the cosine of the latitude: at 60° it is half as long as
  // one of latitude. The southern edge stands for the whole route.
  const squeeze = Math.cos((south * Math.PI) / 180)
  // The tighter side decides, which keeps the shape true. In a box of 800 by 400, a route 0.2 wide
  // and 0.2 high could take 4000 or 2000, so 2000 wins and it is centred with 200 free on the
  // left. The `|| 1` prevents a division by zero when the route runs exactly along a meridian or
  // parallel.
  const scale = Math.min(box.width / ((east - west) * squeeze || 1), box.height / (north - south || 1))
  const left = box.x + (box.width - (east - west) * squeeze * scale) / 2
  const top = box.y + (box.height - (north - south) * scale) / 2
  // SVG counts y downwards, so latitudes are measured from the north.
  const points = route.map(([lat, lng]) => [left + (lng - west) * squeeze * scale, top + (north - lat) * scale])
  const path = points.map((point) => point.map((at) => at.toFixed(1)).join(' ')).join(' L')
  const [start, finish] = [points[0], points.at(-1)]
  return `<path d="M${path}" fill="none" stroke="#000" stroke-opacity=".35" stroke-width="16" stroke-linejoin="round" stroke-linecap="round"/>
<path d="M${path}" fill="none" stroke="${INK}" stroke-width="7" stroke-linejoin="round" stroke-linecap="round"/>
<circle cx="${start?.[0]}" cy="${start?.[1]}" r="13" fill="${INK}"/><circle cx="${finish?.[0]}" cy="${finish?.[1]}" r="15" fill="${ACCENT}" stroke="${INK}" stroke-width="5"/>`
}

let landscape: string | null = null

function background(): string {
  const cover = COVERS['cover-yadan']
  if (!cover) throw new Error('the cover is gone')
  // Painted on first use only; both sizes can share it because the image element crops it to fit.
  landscape ??= paint(cover, 540, 560, 4).toString('base64')
  return landscape
}

/** Draws the picture that a driver posts. */
export function drawShareCard(facts: CardFacts, size: keyof typeof CARD_SIZES): Buffer {
  const { width, height } = CARD_SIZES[size]
  // A portrait card gets 680 here and a picture of 880; a story gets 1160 and 1360.
  const foot = height - 760
  const pictureHeight = height - 560
  const figures = facts.figures.map(([label, value], index) => {
    // Columns start at 72, 392 and 712; a fourth would start at 1032, 48 pixels from the edge.
    const x = 72 + index * 320
    return line(label, x, height - 262, 28, `fill="${SOFT}"`) + line(value, x, height - 208, 40)
  })
  const name = facts.driver ?? '一位车手'
  // Later elements cover earlier ones, so the fade must follow the picture and precede the words.
  const svg = `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}" font-family="${FONTS}">
<defs><linearGradient id="fade" x1="0" y1="0" x2="0" y2="1"><stop offset="0" stop-color="#0B0B0B" stop-opacity=".45"/><stop offset=".3" stop-color="#0B0B0B" stop-opacity=".05"/><stop offset=".62" stop-color="#0B0B0B" stop-opacity=".5"/><stop offset="1" stop-color="#0B0B0B"/></linearGradient></defs>
<rect width="${width}" height="${height}" fill="#0B0B0B"/>
<image href="data:image/png;base64,${background()}" width="${width}" height="${pictureHeight}" preserveAspectRatio="xMidYMid slice"/>
<rect width="${width}" height="${pictureHeight + 2}" fill="url(#fade)"/>
${line('RANVIK', 72, 116, 40, `fill="${INK}" font-weight="900" letter-spacing="8"`)}
${line(facts.date, width - 72, 114, 30, `fill="${INK}" text-anchor="end"`)}
${facts.route.length > 1 ? routeLine(facts.route, { x: 140, y: 190, width: 800, height: foot - 280 }) : ''}
${line(facts.event, 72, foot + 40, 36, `fill="${INK}"`)}
${line([facts.code, facts.stage].filter(Boolean).join(' '), 72, foot + 116, 60, `fill="${INK}" font-weight="700"`)}
${line(facts.headline, 66, foot + 270, 132, `fill="${ACCENT}" font-weight="900"`)}
${line(facts.ranks.join(' · '), 72, foot + 346, 38, `fill="${INK}" font-weight="700"`)}
<path d="M72 ${height - 330}H${width - 72}M72 ${height - 166}H${width - 72}" stroke="#fff" stroke-opacity=".18" stroke-width="2"/>
${figures.join('')}
${line(name, 72, height - 88, 40, `fill="${INK}" font-weight="700"`)}
${line(facts.basis, width - 72, height - 88, 26, `fill="${SOFT}" text-anchor="end"`)}
</svg>`
  return new Resvg(svg, { font: { loadSystemFonts: true } }).render().asPng()
}
