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

export type TutorialKind = 'video' | 'article' | 'images' | 'audio'

/** @public */
export const TUTORIAL_KINDS: TutorialKind[] = ['video', 'article', 'images', 'audio']

export interface TutorialItem {
  id: string
  kind: TutorialKind
  title: string
  summary: string | null
  groupId: string | null
  groupName: string | null
  /** Where in the app it is offered. */
  placements: string[]
  coverUrl: string | null
  durationS: number | null
  sizeBytes: number | null
  imageCount: number
  readingMinutes: number | null
  /** Another revision counts as not seen. */
  revision: number
  publishedAt: string | null
}

/** @public */
export interface TutorialGroup {
  id: string | null
  name: string
  items: TutorialItem[]
}

export interface TutorialList {
  groups: TutorialGroup[]
  /** All of them, in the server's order. */
  items: TutorialItem[]
}

export interface TutorialImage {
  url: string
  thumbUrl: string | null
  width: number | null
  height: number | null
}

export interface TutorialDetail extends TutorialItem {
  bodyMd: string | null
  videoUrl: string | null
  audioUrl: string | null
  images: TutorialImage[]
  related: TutorialItem[]
}

/** @public */
export function parseTutorialItem(value: unknown): TutorialItem | null {
  const fields = fieldsOf(value)
  const id = textOrNull(fields.id)
  const kind = oneOf(fields.kind, TUTORIAL_KINDS, null)
  if (id === null || kind === null) return null
  return {
    id,
    kind,
    title: plainText(fields.title),
    summary: textOrNull(fields.summary),
    groupId: textOrNull(fields.group_id),
    groupName: textOrNull(fields.group_name),
    placements: textsOf(fields.placements),
    coverUrl: textOrNull(fields.cover_url),
    durationS: numberOrNull(fields.duration_s),
    sizeBytes: numberOrNull(fields.size_bytes),
    imageCount: numberOrNull(fields.image_count) ?? 0,
    readingMinutes: numberOrNull(fields.reading_minutes),
    revision: numberOrNull(fields.revision) ?? 1,
    publishedAt: textOrNull(fields.published_at),
  }
}

const itemsOf = (list: unknown): TutorialItem[] =>
  listOf(list)
    .map(parseTutorialItem)
    .filter((item) => item !== null)

export function parseTutorialList(value: unknown): TutorialList {
  const { groups, items } = fieldsOf(value)
  return {
    groups: recordsOf(groups)
      .map((group) => ({
        id: textOrNull(group.id),
        name: textOrNull(group.name) ?? '其他',
        items: itemsOf(group.items),
      }))
      .filter((group) => group.items.length > 0),
    items: itemsOf(items),
  }
}

const imageOf = (image: Fields): TutorialImage[] => {
  const url = textOrNull(image.url)
  if (url === null) return []
  const { thumb_url, width, height } = image
  return [{ url, thumbUrl: textOrNull(thumb_url), width: numberOrNull(width), height: numberOrNull(height) }]
}

export function parseTutorialDetail(value: unknown): TutorialDetail | null {
  const item = parseTutorialItem(value)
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

/** "coverUrl" is "cover_url" on the wire. */
const wireName = (field: string) => field.replace(/[A-Z]/g, (letter) => `_${letter.toLowerCase()}`)

/** Back in the server's form, for the copy on the phone. */
const wireItem = (item: TutorialItem) =>
  Object.fromEntries(Object.entries(item).map(([field, value]) => [wireName(field), value]))

export const wireList = ({ groups, items }: TutorialList) => ({
  groups: groups.map((group) => ({ ...group, items: group.items.map(wireItem) })),
  items: items.map(wireItem),
})
