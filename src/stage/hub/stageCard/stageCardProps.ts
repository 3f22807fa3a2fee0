import type { RoadbookDocument } from '@/events/roadbook/roadbookDocument'
import type { StageTask } from '@/events/stageTasks'
import type { MyStageStatus } from '../myStageStatus'

export interface StageCardProps {
  task: StageTask
  /** On the phone, whatever its version. */
  roadbook: RoadbookDocument | null
  /** It is the version that the stage is driven by now. */
  cached: boolean
  downloading: boolean
  myStatus: MyStageStatus
  /** The phone's clock. */
  now: number
  onPreview: () => void
  /** Resolves to why it failed. */
  onUpdateRoadbook: () => Promise<string | null>
  onViewPenalties: () => void
  onViewResult: () => void
  onResume: () => void
  onStart: () => void
}
