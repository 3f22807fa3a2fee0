/*
 * Reads JSON of unknown shape into typed tutorials; the types are inferred from the parsers, so a
 * field added there is in the type as well. The list and the detail both build on
 * parseTutorialItem, whose null drops an entry from a list but refuses a whole detail. wireList
 * goes the other way, so that parseTutorialList can read the stored copy as it reads an answer.
 */
import {
  type Fields,
  fieldsOf,
  isFields,
  listOf,
  numberOrNull,
  oneOf,
  plainText,
  recordsOf,
  textOrNull,
  textsOf,
} from '@/server/readers'
import { asSent } from '@/server/storedRecords'

export type TutorialKind = 'video' | 'article' | 'images' | 'audio'

/** @public */
export const TUTORIAL_KINDS: TutorialKind[] = ['video', 'article', 'images', 'audio']

/** @public */
export function parseTutorialItem(value: unknown) {
  const fields = fieldsOf(value)
  const id = textOrNull(fields.id)
  const kind = oneOf(fields.kind, TUTORIAL_KINDS, null)
  // An item can do without everything but these two. A kind that is not in TUTORIAL_KINDS, such as
  // 'pdf', becomes the null handed to oneOf and ends here.
  if (id === null || kind === null) return null
  return {
    id,
    kind,
    title: plainText(fields.title),
    summary: textOrNull(fields.summary),
    groupId: textOrNull(fields.group_id),
    groupName: textOrNull(fields.group_name),
    /** Where in the app it is offered. */
    placements: textsOf(fields.placements),
    coverUrl: textOrNull(fields.cover_url),
    durationS: numberOrNull(fields.duration_s),
    sizeBytes: numberOrNull(fields.size_bytes),
    imageCount: numberOrNull(fields.image_count) ?? 0,
    readingMinutes: numberOrNull(fields.reading_minutes),
    /** Another revision counts as not seen. */
    revision: numberOrNull(fields.revision) ?? 1,
    publishedAt: textOrNull(fields.published_at),
  }
}
export type TutorialItem = NonNullable<ReturnType<typeof parseTutorialItem>>

/**
 * One bad entry costs itself and not the list; the rest keep their order.
 */
const itemsOf = (list: unknown) =>
  listOf(list)
    .map(parseTutorialItem)
    .filter((item) => item !== null)

export function parseTutorialList(value: unknown) {
  // The groups are filtered after their items were parsed, so one whose items were all refused
  // goes too. The flat list is read on its own, not gathered from the groups.
  const { groups, items } = fieldsOf(value)
  return {
    groups: recordsOf(groups)
      .map((group) => ({
        id: textOrNull(group.id),
        name: textOrNull(group.name) ?? '其他',
        items: itemsOf(group.items),
      }))
      .filter((group) => group.items.length > 0),
    /** All of them, in the server's order. */
    items: itemsOf(items),
  }
}
export type TutorialList = ReturnType<typeof parseTutorialList>

/** @public */
export type TutorialGroup = TutorialList['groups'][number]

/**
 * Gives one image or none, which flatMap then flattens, so an image without a url leaves no gap.
 * Sizes may stay null; the gallery has a ratio for that.
 */
const imageOf = (image: Fields) => {
  const url = textOrNull(image.url)
  if (url === null) return []
  const { thumb_url, width, height } = image
  return [{ url, thumbUrl: textOrNull(thumb_url), width: numberOrNull(width), height: numberOrNull(height) }]
}

export function parseTutorialDetail(value: unknown) {
  const item = parseTutorialItem(value)
  // The second test narrows value for the reads below.
  if (!item || !isFields(value)) return null
  return {
    ...item,
    bodyMd: typeof value.body_md === 'string' ? value.body_md : null,
    videoUrl: textOrNull(value.video_url),
    audioUrl: textOrNull(value.audio_url),
    images: recordsOf(value.images).flatMap(imageOf),
    related: itemsOf(value.related),
  }
}
export type TutorialDetail = NonNullable<ReturnType<typeof parseTutorialDetail>>
export type TutorialImage = TutorialDetail['images'][number]

/** Back in the server's form, for the copy on the phone. */
export const wireList = ({ groups, items }: TutorialList) => ({
  groups: groups.map((group) => ({ ...group, items: group.items.map(asSent) })),
  items: items.map(asSent),
})
