import { loadDownloadedRoadbooksForUser, loadDownloadedStageRoadbook } from '../roadbook/roadbookCache'
import type { RoadbookDocument } from '../roadbook/roadbookDocument'
import { isReadable, type RunningStage, rebuildWorkbench } from './rebuiltWorkbench'
import { loadWorkbenchSnapshot } from './workbenchSnapshot'
import { persistWorkbench, reset, sameUserAsNow, workbenchState } from './workbenchState'

let hydration: { userId: string; isCurrent: () => boolean; done: Promise<void> } | null = null

/** What can't wait until hundreds of roadbooks are read. It gets the one of the running stage, if the phone has it. */
type First = (running: RoadbookDocument | null) => Promise<void>

/**
 * Brings back what is stored on the phone for the user, before the network answers. Once for each user: after that
 * the memory knows better, and a new token must not move the selection under a drive.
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
  const [documents, snapshot] = await Promise.all([
    loadDownloadedRoadbooksForUser(userId).catch(() => []),
    loadWorkbenchSnapshot(userId),
  ])
  if (!isCurrent()) return
  workbenchState.setState({
    cacheHydrated: true,
    activeUserId: userId,
    eventsError: null,
    ...rebuildWorkbench(documents, snapshot, running),
  })
  persistWorkbench()
}

/** Until all is read it stands alone, without a user: nothing is stored, and the track follows no selection. */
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

/** Whose files to use. A screen may ask for something in the moment in which the user is being brought in. */
export async function cacheOwner(): Promise<string | undefined> {
  if (!hydration?.isCurrent()) await null
  if (!hydration?.isCurrent()) return undefined
  const { userId, done } = hydration
  await done
  // Not who is there by now: the work was begun for this user.
  return userId
}

/**
 * Brings a document into the memory as soon as it is stored, since the pictures of the one before are gone then. Also
 * after a reset, when its user has come back meanwhile.
 */
export async function showStored(
  cache: 'roadbookCache' | 'stageRoadbookCache',
  id: string,
  document: RoadbookDocument,
  userId?: string,
): Promise<void> {
  // It may just be reading the one before.
  if (hydration?.isCurrent()) await hydration.done
  workbenchState.setState((state) =>
    state.activeUserId === (userId ?? null) ? { [cache]: { ...state[cache], [id]: document } } : {},
  )
}
