import { type Fields, fieldsOf, numberOrNull, plainText, recordsOf, textOrNull, textsOf } from '@/server/readers'
import { normalizePointTexts, type PointTexts } from '../points/pointRecords'

// What everybody can read about one route.

export interface ExploreRouteDetail {
  id: string
  activityId: string
  activityName: string
  name: string
  tagline: string
  highlights: string[]
  audienceText: string
  takeawayText: string
  practicalInfo: { label: string; value: string }[]
  notice: string
  transportLabel: string
  difficultyLabel: string
  durationMinutes: number | null
  distanceM: number | null
  checkinCount: number
  startDate: string | null
  endDate: string | null
  contributorName: string | null
  photoEnabled: boolean
  /** A rich-text document, as it was sent. */
  descriptionDoc: unknown
  gallery: RouteImage[]
  coverUrl: string | null
  /** The document names them by these keys. */
  inlineImages: Record<string, RouteImage>
  points: RoutePoint[]
}

export interface RouteImage {
  id: string
  caption: string | null
  credit: string | null
  width: number | null
  height: number | null
  largeUrl: string | null
  thumbUrl: string | null
}

export interface RoutePoint extends PointTexts {
  categoryLabel: string | null
  pointKey: string | null
  lat: number | null
  lng: number | null
}

export function normalizeRouteDetail(value: unknown): ExploreRouteDetail {
  const route = fieldsOf(value)
  const images = Object.entries(fieldsOf(route.inline_images))
  return {
    id: plainText(route.id),
    activityId: plainText(route.activity_id),
    activityName: plainText(route.activity_name),
    name: plainText(route.name),
    tagline: plainText(route.tagline),
    highlights: textsOf(route.highlights).filter(Boolean),
    audienceText: plainText(route.audience_text),
    takeawayText: plainText(route.takeaway_text),
    practicalInfo: recordsOf(route.practical_info)
      .map((row) => ({ label: plainText(row.label), value: plainText(row.value) }))
      .filter(({ value }) => value !== ''),
    notice: plainText(route.notice),
    transportLabel: plainText(route.transport_mode_label),
    difficultyLabel: plainText(route.difficulty_label),
    durationMinutes: numberOrNull(route.estimated_duration_minutes),
    distanceM: numberOrNull(route.distance_m),
    checkinCount: numberOrNull(route.checkin_count) ?? 0,
    startDate: textOrNull(route.start_date),
    endDate: textOrNull(route.end_date),
    contributorName: textOrNull(route.contributor_name),
    photoEnabled: route.photo_enabled === true,
    descriptionDoc: route.description_doc ?? null,
    gallery: recordsOf(route.gallery).map(normalizeImage),
    coverUrl: textOrNull(route.cover_url),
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

const normalizeImage = (image: Fields): RouteImage => ({
  id: plainText(image.id),
  caption: textOrNull(image.caption),
  credit: textOrNull(image.credit),
  width: numberOrNull(image.width),
  height: numberOrNull(image.height),
  largeUrl: textOrNull(image.large_url) ?? textOrNull(image.medium_url),
  thumbUrl: textOrNull(image.thumb_url) ?? textOrNull(image.medium_url),
})
