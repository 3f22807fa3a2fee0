/*
 * Keeps the current version of each roadbook and makes new ones. The boxes of a first version are
 * built once per key and shared by the whole module; every later version is derived from them. A
 * Roadbooks object holds only versions, so a new object starts again at version 1 with the same
 * boxes. Reading comes before publishing: publish goes through get to learn the number that it has
 * to follow.
 */
import { createHash } from 'node:crypto'
import { type Box, countryBoxes, yadanBoxes } from './boxes'

/** What each roadbook holds, by its event and, after a slash, its stage. */
const CONTENTS: Record<string, () => Box[]> = {
  'event-yadan': () => yadanBoxes(),
  'event-yadan/stage-yadan-1': () => yadanBoxes(),
  'event-yadan/stage-yadan-2': () => yadanBoxes(0, 20),
  'event-yadan/stage-yadan-3': () => yadanBoxes(20),
  'event-yadan/stage-yadan-4': () => countryBoxes({ lat: 40.42, lng: 93.2 }, 400, 3),
  'event-qilian': () => countryBoxes({ lat: 38.18, lng: 100.25 }, 24, 5),
  'event-qilian/stage-qilian-1': () => countryBoxes({ lat: 38.18, lng: 100.25 }, 24, 5),
  'event-qilian/stage-qilian-2': () => countryBoxes({ lat: 38.3, lng: 100.1 }, 30, 6),
  'event-tengger': () => countryBoxes({ lat: 38.05, lng: 104.6 }, 30, 8),
}

const keyOf = (eventId: string, stageId: string | null) => (stageId ? `${eventId}/${stageId}` : eventId)

/**
 * Outlives any Roadbooks object. The arrays are handed out as they are, so callers must not change
 * them.
 */
const written = new Map<string, Box[]>()

/** The boxes of a roadbook's first version; none when there is no such roadbook. */
export function boxesOf(eventId: string, stageId: string | null): Box[] {
  const key = keyOf(eventId, stageId)
  const boxes = written.get(key) ?? CONTENTS[key]?.() ?? []
  written.set(key, boxes)
  return boxes
}

export interface Roadbook {
  id: string
  eventId: string
  stageId: string | null
  createdAt: number
  versionNo: number
  versionId: string
  publishedAt: number
  checksum: string
  boxes: Box[]
}

export class Roadbooks {
  private byKey = new Map<string, Roadbook>()

  constructor(private readonly startedAt: number) {}

  /**
   * The first version is made when somebody first asks for it, but carries the time at which this
   * object was started. An unknown key gives undefined and stores no roadbook.
   */
  get(eventId: string, stageId: string | null): Roadbook | undefined {
    const key = keyOf(eventId, stageId)
    return this.byKey.get(key) ?? (key in CONTENTS ? this.store(eventId, stageId, 1, this.startedAt) : undefined)
  }

  /** The next version: one box has changed, and every picture is another one. */
  publish(eventId: string, stageId: string | null, now: number): Roadbook {
    // Also makes version 1 if nobody has read it yet, so the first publication is always version
    // 2.
    const current = this.get(eventId, stageId)
    if (!current) throw new Error(`no roadbook for ${keyOf(eventId, stageId)}`)
    return this.store(eventId, stageId, current.versionNo + 1, now)
  }

  private store(eventId: string, stageId: string | null, versionNo: number, publishedAt: number): Roadbook {
    // The prefix goes: 'stage-yadan-1' becomes 'roadbook-yadan-1', and 'event-yadan' without a
    // stage becomes 'roadbook-yadan'.
    const id = `roadbook-${(stageId ?? eventId).replace(/^(stage|event)-/, '')}`
    // Starts from the first version's boxes each time, so the mark in the title does not pile up:
    // version 3 has it once. The changed box is a copy, which leaves the shared one as it was.
    const boxes = boxesOf(eventId, stageId).map((box, index) =>
      versionNo > 1 && index === 2
        ? { ...box, title: `${box.title}（改）`, instruction: `第 ${versionNo} 版：此处有新塌陷，减速通过。` }
        : box,
    )
    // The checksum covers the id, the version number and the boxes, but no times. The version
    // number alone is enough to change it.
    const roadbook: Roadbook = {
      id,
      eventId,
      stageId,
      createdAt: this.startedAt,
      versionNo,
      versionId: `${id}-v${versionNo}`,
      publishedAt,
      checksum: createHash('sha256')
        .update(JSON.stringify([id, versionNo, boxes]))
        .digest('hex'),
      boxes,
    }
    // Takes the place of the version before, which can no longer be had from here.
    this.byKey.set(keyOf(eventId, stageId), roadbook)
    return roadbook
  }
}
