import { type Fields, fieldsOf, numberOrNull, oneOf, plainText, recordsOf, textOrNull } from '@/server/readers'

/** The drawing of a point's symbol. */
export interface PointSymbolArt {
  code: string
  shape: 'round' | 'stamp' | 'original'
  color: string | null
  viewBox: string
  /** What stands inside the drawing's svg element. */
  svgBody: string
}

export interface PointPhoto {
  url: string
  thumbUrl: string | null
  largeUrl: string | null
  caption: string
  credit: string
}

/** What points of a published route and of a prepared trip have in common. */
export interface PointTexts {
  name: string
  category: string | null
  symbol: PointSymbolArt | null
  /** "none", "checkin" or "required"; texts that this version doesn't know count as "checkin". */
  checkin: string
  /** In metres from the start, along the line. */
  alongM: number | null
  stayMinutes: number | null
  needsBooking: boolean
  intro: string
  address: string
  tip: string
  ticketText: string
  openText: string
  closedText: string
  photos: PointPhoto[]
  hasDetail: boolean
}

export function normalizePointSymbol(value: unknown): PointSymbolArt | null {
  const symbol = fieldsOf(value)
  const svgBody = textOrNull(symbol.svg_body)
  if (!svgBody) return null
  return {
    code: plainText(symbol.code),
    shape: oneOf(symbol.shape, ['stamp', 'original'], 'round'),
    color: textOrNull(symbol.color),
    viewBox: textOrNull(symbol.view_box) ?? '0 0 48 48',
    svgBody,
  }
}

const normalizePointPhotos = (value: unknown): PointPhoto[] =>
  recordsOf(value)
    .map((photo) => ({
      url: plainText(photo.url),
      thumbUrl: textOrNull(photo.thumb_url),
      largeUrl: textOrNull(photo.large_url),
      caption: plainText(photo.caption),
      credit: plainText(photo.credit),
    }))
    .filter(({ url }) => url !== '')

export function normalizePointTexts(point: Fields): PointTexts {
  return {
    name: plainText(point.name),
    category: textOrNull(point.category),
    symbol: normalizePointSymbol(point.symbol),
    checkin: textOrNull(point.checkin) ?? 'none',
    alongM: numberOrNull(point.along_m),
    stayMinutes: numberOrNull(point.stay_minutes),
    needsBooking: point.needs_booking === true,
    intro: plainText(point.intro),
    address: plainText(point.address),
    tip: plainText(point.tip),
    ticketText: plainText(point.ticket_text),
    openText: plainText(point.open_text),
    closedText: plainText(point.closed_text),
    photos: normalizePointPhotos(point.photos),
    hasDetail: point.has_detail === true,
  }
}
