/*
 * Reads routes from server answers into typed records. The shared facts are kept apart because the
 * routes listed in an activity use them too, while the full detail adds texts, pictures and
 * points. Pictures from the gallery and from the rich text pass through one normalizer and so have
 * the same shape.
 */
import { type Fields, fieldsOf, numberOrNull, plainText, recordsOf, textOrNull, textsOf } from '@/server/readers'
import { normalizePointTexts } from '../points/pointRecords'

// What everybody can read about one route.

/** What every list of routes tells as well. */
export const routeFacts = (route: Fields) => ({
  id: plainText(route.id),
  name: plainText(route.name),
  tagline: plainText(route.tagline),
  distanceM: numberOrNull(route.distance_m),
  durationMinutes: numberOrNull(route.estimated_duration_minutes),
  transportLabel: plainText(route.transport_mode_label),
  difficultyLabel: plainText(route.difficulty_label),
  checkinCount: numberOrNull(route.checkin_count) ?? 0,
  /** YYYY-MM-DD. */
  startDate: textOrNull(route.start_date),
  endDate: textOrNull(route.end_date),
})

export function normalizeRouteDetail(value: unknown) {
  const route = fieldsOf(value)
  // Taken as entries because the keys must survive: the rich text finds its pictures by them.
  const images = Object.entries(fieldsOf(route.inline_images))
  // Empty highlights and practical rows without a value are dropped here, so the page can judge by
  // length alone whether to show a section. A row with a value but no label stays. The description
  // passes through unread, and its shape is checked only when it is drawn.
  return {
    ...routeFacts(route),
    activityId: plainText(route.activity_id),
    activityName: plainText(route.activity_name),
    highlights: textsOf(route.highlights).filter(Boolean),
    audienceText: plainText(route.audience_text),
    takeawayText: plainText(route.takeaway_text),
    practicalInfo: recordsOf(route.practical_info)
      .map((row) => ({ label: plainText(row.label), value: plainText(row.value) }))
      .filter(({ value }) => value !== ''),
    notice: plainText(route.notice),
    contributorName: textOrNull(route.contributor_name),
    photoEnabled: route.photo_enabled === true,
    /** A rich-text document, as it was sent. */
    descriptionDoc: route.description_doc ?? null,
    gallery: recordsOf(route.gallery).map(normalizeImage),
    coverUrl: textOrNull(route.cover_url),
    /** The document names them by these keys. */
    inlineImages: Object.fromEntries(images.map(([key, image]) => [key, normalizeImage(fieldsOf(image))])),
    points: recordsOf(route.points).map((point) => ({
      ...normalizePointTexts(point),
      categoryLabel: textOrNull(point.category_label),
      pointKey: textOrNull(point.point_key),
      lat: numberOrNull(point.lat),
      lng: numberOrNull(point.lng),
    })),
  }
}
export type ExploreRouteDetail = ReturnType<typeof normalizeRouteDetail>
/**
 * The type of one element of the points list, so it follows the mapping above.
 */
export type RoutePoint = ExploreRouteDetail['points'][number]

/**
 * The medium size stands in for a missing large or thumb one. With only a medium address both
 * fields get it; with only a thumb, largeUrl is null and the rich text shows no picture. Width and
 * height may be null, and the drawing code then uses a fixed ratio.
 */
const normalizeImage = (image: Fields) => ({
  id: plainText(image.id),
  caption: textOrNull(image.caption),
  credit: textOrNull(image.credit),
  width: numberOrNull(image.width),
  height: numberOrNull(image.height),
  largeUrl: textOrNull(image.large_url) ?? textOrNull(image.medium_url),
  thumbUrl: textOrNull(image.thumb_url) ?? textOrNull(image.medium_url),
})
export type RouteImage = ReturnType<typeof normalizeImage>
