// Roadbooks and their pictures come over one network, often a weak one. What somebody has asked for comes first, and
// until it is there nothing else begins to come. Who asks for something else meanwhile needs that sooner.

export interface Download {
  /** The later somebody has asked for it, the higher; 0 for what nobody waits for. */
  urgency: number
  /** It takes a place only while fewer than so many are taken, by whatever download. */
  places: number
  /** False ends it where it is: what has come stays. */
  isWanted: () => boolean
}

const ALL_PLACES = 6

let wishes = 0

export function askedDownload(): Download {
  wishes += 1
  return { urgency: wishes, places: ALL_PLACES, isWanted: () => true }
}

/** For what the app fetches by itself. What nobody will drive by any more takes one picture at a time. */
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

/** Around all of a download that somebody waits for. */
export async function whileAsked<T>(work: () => Promise<T>): Promise<T> {
  asked += 1
  try {
    return await work()
  } finally {
    asked -= 1
    fillPlaces()
  }
}

/** One request or file of a download, when its turn has come. */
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

/** Somebody asks for what was on its way already. */
export function hurry(download: Download): void {
  Object.assign(download, askedDownload())
  fillPlaces()
}
