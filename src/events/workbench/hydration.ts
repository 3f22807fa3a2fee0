import { loadDownloadedRoadbooksForUser, loadDownloadedStageRoadbook } from '../roadbook/roadbookCache'
import type { RoadbookDocument } from '../roadbook/roadbookDocument'
import { isReadable, type RunningStage, rebuildWorkbench } from './rebuiltWorkbench'
import { loadWorkbenchSnapshot } from './workbenchSnapshot'
import { persistWorkbench, reset, sameUserAsNow, workbenchState } from './workbenchState'

let hydration: { userId: string; isCurrent: () => boolean; done: Promise<void> } | null = null

/** Work that can't wait until hundreds of roadbooks are read. Gets the running stage's roadbook, if the phone has it. */
type First = (running: RoadbookDocument | null) => Promise<void>

/**
 * Brings back what the phone has stored for the user, before the network answers. Once for each user: after that the
 * store knows better than the files, and a new token must not change the selection during a drive.
 */
export function hydrateCachedRoadbooks(
  userId: string,
  running: RunningStage | null = null,
  first: First = async () => {},
): Promise<void> {
  if (hydration?.userId === userId && hydration.isCurrent()) return hydration.done
  if (hydration?.isCurrent()) reset()
  const isCurrent = sameUserAsNow()
  hydration = { userId, isCurrent, done: hydrate(userId, running, first, isCurrent) }
  return hydration.done
}

async function hydrate(
  userId: string,
  running: RunningStage | null,
  first: First,
  isCurrent: () => boolean,
): Promise<void> {
  const driven = running && (await showRunning(userId, running, isCurrent))
  if (!isCurrent()) return
  await first(driven).catch(() => {})
  const documents = await loadDownloadedRoadbooksForUser(userId).catch(() => [])
  // Last, since its starts go by the time of this moment: satellites may set that while hundreds of roadbooks are read.
  const snapshot = await loadWorkbenchSnapshot(userId)
  if (!isCurrent()) return
  workbenchState.setState({
    cacheHydrated: true,
    activeUserId: userId,
    eventsError: null,
    ...rebuildWorkbench(documents, snapshot, running),
  })
  persistWorkbench()
}

/**
 * Shows the running stage's roadbook before all others are read. Until then the store has no user: it writes no file, and
 * the track follows no selection.
 */
async function showRunning(
  userId: string,
  { eventId, stageId }: RunningStage,
  isCurrent: () => boolean,
): Promise<RoadbookDocument | null> {
  const roadbook = await loadDownloadedStageRoadbook(eventId, stageId, userId)
  if (!isReadable(roadbook)) return null
  if (isCurrent()) {
    workbenchState.setState({
      selectedEventId: eventId,
      selectedStageId: stageId,
      stageRoadbookCache: { [stageId]: roadbook },
    })
  }
  return roadbook
}

/** The user whose files to use. A screen may ask while that user's files are still being read. */
export async function cacheOwner(): Promise<string | undefined> {
  if (!hydration?.isCurrent()) await null
  if (!hydration?.isCurrent()) return undefined
  const { userId, done } = hydration
  await done
  // The work was begun for this user, whoever has signed in meanwhile.
  return userId
}

/**
 * Puts a roadbook into the store as soon as its file is written: the pictures of the version before may be gone then.
 * Also after a reset, when its user has come back meanwhile.
 */
export async function showStored(
  cache: 'roadbookCache' | 'stageRoadbookCache',
  id: string,
  document: RoadbookDocument,
  userId?: string,
): Promise<void> {
  // The hydration may just be reading the version before.
  if (hydration?.isCurrent()) await hydration.done
  workbenchState.setState((state) =>
    state.activeUserId === (userId ?? null) ? { [cache]: { ...state[cache], [id]: document } } : {},
  )
}
