/*
 * Fills the place of the boxes when there is no roadbook. If the execution store holds a stage
 * that is still being recorded, its roadbook can be fetched again here; otherwise the key leads to
 * the events tab. The download runs in the workbench store, which also tells when the key has to
 * be disabled.
 */
import { useWorkbenchStore } from '@/events/workbenchStore'
import { currentAccessToken } from '@/session/signedInUser'
import { openTab } from '@/ui/screen/openTab'
import { EmptyState, PrimaryButton } from '@/ui/screenKit'
import { type ExecutionContext, shouldKeepCollecting } from '../executionState'
import { useExecutionStore } from '../executionStore'

/** In place of the boxes. */
export function MissingRoadbook() {
  const run = useExecutionStore(({ execution }) => (shouldKeepCollecting(execution.status) ? execution.context : null))
  if (run) return <LostRoadbook run={run} />
  return <NoRoadbook body="先下载当前活动路书。下载完成后可离线浏览并进入 GPS 自动推进模式。" />
}

export const NoRoadbook = ({ body }: { body: string }) => (
  <EmptyState
    icon="cloud-download-outline"
    title="还没有本地路书"
    body={body}
    action={<PrimaryButton label="去活动页下载" icon="calendar-outline" onPress={() => openTab('events')} />}
  />
)

/** A stage goes on without its roadbook, which comes back with the network. */
function LostRoadbook({ run: { eventId, stageId } }: { run: ExecutionContext }) {
  // Compared with this stage's id, so the download of another stage leaves the key usable.
  const isLoading = useWorkbenchStore((state) => state.downloadingStageId === stageId)
  const download = () => {
    // Read at the press and not while drawing, so a renewed token is used. Without one the press
    // does nothing.
    const accessToken = currentAccessToken()
    if (accessToken) void useWorkbenchStore.getState().downloadStageRoadbook(accessToken, eventId, stageId)
  }
  return (
    <EmptyState
      icon="cloud-download-outline"
      title="本赛段的路书不在手机上"
      body="赛段照常记录，已过的航点和里程都还在。有网络时路书会自动重新下载。"
      action={
        <PrimaryButton
          label={isLoading ? '正在下载…' : '马上下载'}
          icon="download-outline"
          disabled={isLoading}
          onPress={download}
        />
      }
    />
  )
}
