import { now } from '@/platform/clock'

const REFRESH_MS = 60_000

/** Crews sit before the page until their result is out: when to ask again for what isn't yet. */
export const untilPublished = (isPublished: boolean): (number | null)[] => [isPublished ? null : now() + REFRESH_MS]
