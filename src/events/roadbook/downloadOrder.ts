// Roadbooks and their pictures come over one network, often a weak one. What somebody has asked for comes first, the
// latest wish before the earlier ones, and until all of that is there nothing else begins to come.

export interface Download {
  /** Higher for a later wish; 0 for what nobody waits for. */
  urgency: number
  /** A step of this download begins only while fewer steps than this are under way, of all downloads together. */
  places: number
  /** False ends the download where it is: what has come stays. */
  isWanted: () => boolean
}

const ALL_PLACES = 6

let wishes = 0

export function askedDownload(): Download {
  wishes += 1
  return { urgency: wishes, places: ALL_PLACES, isWanted: () => true }
}

/** For what the app fetches by itself: one picture at a time where nobody will drive by the roadbook any more. */
export const ownDownload = (isForLater: boolean, isWanted = () => true): Download => ({
  urgency: 0,
  places: isForLater ? 1 : ALL_PLACES,
  isWanted,
})

let asked = 0
let taken = 0
const waiting: { download: Download; begin: () => void }[] = []

function fillPlaces(): void {
  const [next] = waiting
    .filter(({ download }) => taken < download.places && (asked === 0 || download.urgency > 0))
    .sort((one, other) => other.download.urgency - one.download.urgency)
  if (!next) return
  taken += 1
  waiting.splice(waiting.indexOf(next), 1)
  next.begin()
  fillPlaces()
}

/** Runs a download that somebody waits for. Until it is over, what nobody has asked for begins no step. */
export async function whileAsked<T>(work: () => Promise<T>): Promise<T> {
  asked += 1
  try {
    return await work()
  } finally {
    asked -= 1
    fillPlaces()
  }
}

/** Runs a step of a download, which is one request or file, when its turn has come. */
export async function inTurn<T>(download: Download, step: () => Promise<T>): Promise<T> {
  await new Promise<void>((begin) => {
    waiting.push({ download, begin })
    fillPlaces()
  })
  try {
    return await step()
  } finally {
    taken -= 1
    fillPlaces()
  }
}

/** For a download that is on its way already when somebody asks for it. */
export function hurry(download: Download): void {
  Object.assign(download, askedDownload())
  fillPlaces()
}
