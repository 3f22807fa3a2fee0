import type { RouteDraft } from './routeDraft'
import { toPayload } from './routeSubmission'

// A route under review may be changed on two devices. What was changed here is laid over what the server has by now.

type Field = keyof RouteDraft
type Part = [name: string, ...fields: Field[]]

/** What is changed together, as the user calls it. A line is worth nothing without where it comes from. */
const PARTS: Part[] = [
  ['路线', 'source', 'sourceRef', 'sourceLabel', 'sourceFile', 'line', 'distanceM', 'places'],
  ['用途', 'intendedUse'],
  ['名称', 'name'],
  ['交通方式', 'transport'],
  ['所在城市或地区', 'region'],
  ['预计用时', 'durationMinutes'],
  ['难度', 'difficulty'],
  ['适合季节', 'seasons'],
  ['一句话卖点', 'tagline'],
  ['亮点', 'highlights'],
  ['介绍', 'description'],
  ['注意事项', 'notice'],
  ['署名', 'authorName'],
]

export interface ChangesHere {
  /** The route as the server had it last, as far as this page has taken that in. */
  before: RouteDraft
  /** Also those that were changed back: an earlier try may have arrived. */
  fields: Set<Field>
  /** What was sent, and may have arrived without an answer. */
  tries: RouteDraft[]
}

const picked = (draft: RouteDraft, fields: Field[]): Partial<RouteDraft> =>
  Object.fromEntries(fields.map((field) => [field, draft[field]]))

/** Whether the server would get the same. */
const isSame = (one: RouteDraft, other: RouteDraft, fields: Field[]): boolean =>
  JSON.stringify(toPayload(one)) === JSON.stringify(toPayload({ ...one, ...picked(other, fields) }))

/** `disputed`: what both have changed, each in its own way. `before` stays as it was there, until somebody has decided. */
export function mergedRoute(mine: RouteDraft, now: RouteDraft, { before, fields, tries }: ChangesHere) {
  const isChanged = ([, ...part]: Part) => part.some((field) => fields.has(field))
  const isNews = ([, ...part]: Part) => [before, mine, ...tries].every((known) => !isSame(now, known, part))
  const untouched = PARTS.filter((part) => !isChanged(part)).flatMap(([, ...part]) => part)
  const disputes = PARTS.filter((part) => isChanged(part) && isNews(part))
  const disputed = disputes.flatMap(([, ...part]) => part)
  const photos = mergedPhotos(mine.photos, now.photos, before.photos, tries)
  return {
    route: { ...mine, ...picked(now, untouched), photos, photosOwned: photos.length > 0 },
    before: { ...now, ...picked(before, disputed) },
    disputed,
    names: disputes.map(([name]) => name),
  }
}

type Photos = RouteDraft['photos']

/** The server's, without those that were removed here, and with those that were added. */
function mergedPhotos(mine: Photos, now: Photos, before: Photos, tries: RouteDraft[]): Photos {
  const without = (photos: Photos, others: Photos) =>
    photos.filter(({ key }) => !others.some((other) => other.key === key))
  const added = without(mine, before)
  const removed = without([...before, ...tries.flatMap(({ photos }) => photos)], mine)
  return [...without(now, [...removed, ...added]), ...added]
}
