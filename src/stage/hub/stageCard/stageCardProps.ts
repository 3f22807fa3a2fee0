import type { RoadbookDocument } from '@/events/roadbook/roadbookDocument'
import type { StageTask } from '@/events/stageTasks'
import type { MyStageStatus } from '../myStageStatus'

export interface StageCardProps {
  task: StageTask
  /** The roadbook on the phone, whatever its version. */
  roadbook: RoadbookDocument | null
  /** The phone has the version that the stage is driven by now. */
  cached: boolean
  downloading: boolean
  myStatus: MyStageStatus
  /** The phone's clock. */
  now: number
  onPreview: () => void
  /** Resolves to why the update failed, or to null. */
  onUpdateRoadbook: () => Promise<string | null>
  onViewPenalties: () => void
  onViewResult: () => void
  onResume: () => void
  onStart: () => void
}
