/*
 * Downloads the roadbook of an event or of one stage, saves it, shows it and records the progress
 * in the workbench state. Both paths mark the download as begun, fetch while the cache owner is
 * looked up, then save before they show. The final status and selection are written only while
 * `isCurrent()` holds, so a download that outlives its user doesn't touch the next one's status.
 * The stage path can also refuse to replace the version already held.
 */
import { drivenRoadbookVersion, versionAwaitingStart } from '@/capture/recordedDrive'
import { errorText } from '@/server/apiRequest'
import { reportThisRoadbookDownload } from '@/session/deviceReports'
import { whileAsked } from '../roadbook/downloadOrder'
import { fetchCurrentRoadbook, fetchCurrentStageRoadbook } from '../roadbook/roadbookApi'
import { saveDownloadedRoadbook } from '../roadbook/roadbookCache'
import { cacheOwner, showStored } from './hydration'
import {
  nextVersionOf,
  persistWorkbench,
  sameUserAsNow,
  selectionAfterDownload,
  type WorkbenchState,
  workbenchState,
} from './workbenchState'

const { setState } = workbenchState

/** Downloads the roadbook of a whole event. */
export const downloadRoadbook = (accessToken: string, eventId: string): Promise<void> =>
  whileAsked(() => downloadOfEvent(accessToken, eventId))

async function downloadOfEvent(accessToken: string, eventId: string): Promise<void> {
  // Has to be taken before the first await; later it would be tied to whoever is there by then.
  const isCurrent = sameUserAsNow()
  setState({ roadbookStatus: 'downloading', roadbookError: null, downloadingEventId: eventId })
  try {
    const [fetched, userId] = await Promise.all([fetchCurrentRoadbook(accessToken, eventId), cacheOwner()])
    await showStored('roadbookCache', eventId, await saveDownloadedRoadbook(fetched, userId), userId)
    if (!isCurrent()) return
    setState((state) => ({
      roadbookStatus: 'idle',
      roadbookError: null,
      downloadingEventId: null,
      ...selectionAfterDownload(state, { selectedEventId: eventId }),
    }))
    persistWorkbench()
  } catch (error) {
    if (!isCurrent()) return
    // Saving and showing lie inside the `try` too, so a failure there is told like a failed fetch.
    setState({ roadbookStatus: 'error', roadbookError: errorText(error, '路书下载失败。'), downloadingEventId: null })
  }
}

export const downloadStageRoadbook = (accessToken: string, eventId: string, stageId: string): Promise<void> =>
  whileAsked(() => downloadOfStage(accessToken, eventId, stageId))

async function downloadOfStage(accessToken: string, eventId: string, stageId: string): Promise<void> {
  const isCurrent = sameUserAsNow()
  const { selectedEventId, selectedStageId } = workbenchState.getState()
  // Noted before the fetch, so that a check passed during the download can be told from an older
  // one. If version A was already checked when the user asked, the update goes through; if A is
  // checked only meanwhile, it is refused, and asking again then succeeds.
  const checkedBefore = versionAwaitingStart()
  /** The download of another stage may have begun since. */
  const withoutStage = (state: WorkbenchState) =>
    state.downloadingStageId === stageId ? null : state.downloadingStageId
  setState({ roadbookStatus: 'downloading', roadbookError: null, downloadingStageId: stageId })
  try {
    const [fetched, userId] = await Promise.all([
      fetchCurrentStageRoadbook(accessToken, eventId, stageId),
      cacheOwner(),
    ])
    // A run is driven to its end by the version that it was begun with, also after a restart of the app. Where the phone
    // has lost that version, the new one is better than none.
    const mayReplace = () => {
      const driven = drivenRoadbookVersion(stageId)
      const held = workbenchState.getState().stageRoadbookCache[stageId]?.currentVersion.id
      // Fetching the driven version again is allowed, and so is any version when none is held for
      // the stage.
      if (held && driven && driven !== fetched.currentVersion.id)
        throw new Error('赛段进行中，路书保持出发时的版本。结束后再更新。')
      // Another version would take the check back, perhaps in the last seconds before the start.
      const checked = versionAwaitingStart()
      // `checked === held` limits this to a check made with this stage's own roadbook.
      if (checked && checked !== checkedBefore && checked === held && held !== fetched.currentVersion.id)
        throw new Error('赛前检查已通过，路书保持检查时的版本。要用新版，请再更新一次。')
    }
    // Both callbacks read the state when they are called, not as it was when the download began.
    const roadbook = await saveDownloadedRoadbook(fetched, userId, {
      mayReplace,
      nextVersion: () => nextVersionOf(fetched),
    })
    await showStored('stageRoadbookCache', stageId, roadbook, userId)
    // Not awaited, and its failure is swallowed: the roadbook is already stored, so a lost report
    // must not turn the download into an error.
    reportThisRoadbookDownload(accessToken, {
      eventId,
      stageId,
      roadbookId: roadbook.roadbook.id,
      roadbookVersionId: roadbook.currentVersion.id,
    }).catch(() => {})
    if (!isCurrent()) return
    // The download may have taken minutes. Another stage that was chosen meanwhile stays chosen.
    const isWaitedFor = (state: WorkbenchState) =>
      state.selectedEventId === selectedEventId && state.selectedStageId === selectedStageId
    // Where the selection has changed, the spread of `false` adds nothing and the user's choice
    // stays.
    setState((state) => ({
      roadbookStatus: 'idle',
      roadbookError: null,
      downloadingStageId: withoutStage(state),
      ...(isWaitedFor(state) && selectionAfterDownload(state, { selectedEventId: eventId, selectedStageId: stageId })),
    }))
    persistWorkbench()
  } catch (error) {
    if (!isCurrent()) return
    setState((state) => ({
      roadbookStatus: 'error',
      roadbookError: errorText(error, '赛段路书下载失败。'),
      downloadingStageId: withoutStage(state),
    }))
  }
}
