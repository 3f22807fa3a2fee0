import { type Fields, fieldsOf, numberOrNull, oneOf, plainText, recordsOf, textOrNull } from '@/server/readers'

export function normalizePointSymbol(value: unknown) {
  const symbol = fieldsOf(value)
  const svgBody = textOrNull(symbol.svg_body)
  if (!svgBody) return null
  return {
    code: plainText(symbol.code),
    shape: oneOf(symbol.shape, ['stamp', 'original'], 'round' as const),
    color: textOrNull(symbol.color),
    viewBox: textOrNull(symbol.view_box) ?? '0 0 48 48',
    /** What stands inside the drawing's svg element. */
    svgBody,
  }
}
/** The drawing of a point's symbol. */
export type PointSymbolArt = NonNullable<ReturnType<typeof normalizePointSymbol>>

const normalizePointPhotos = (value: unknown) =>
  recordsOf(value)
    .map((photo) => ({
      url: plainText(photo.url),
      thumbUrl: textOrNull(photo.thumb_url),
      largeUrl: textOrNull(photo.large_url),
      caption: plainText(photo.caption),
      credit: plainText(photo.credit),
    }))
    .filter(({ url }) => url !== '')

export function normalizePointTexts(point: Fields) {
  return {
    name: plainText(point.name),
    category: textOrNull(point.category),
    symbol: normalizePointSymbol(point.symbol),
    /** "none", "checkin" or "required"; texts that this version doesn't know count as "checkin". */
    checkin: textOrNull(point.checkin) ?? 'none',
    /** In metres from the start, along the line. */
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
/** What points of a published route and of a prepared trip have in common. */
export type PointTexts = ReturnType<typeof normalizePointTexts>
export type PointPhoto = PointTexts['photos'][number]
