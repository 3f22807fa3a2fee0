import { LoadFailed } from '@/ui/loading/LoadFailed'
import { Loading } from '@/ui/loading/Loading'
import { EmptyState } from '@/ui/screenKit'
import type { MyResults } from '../resultRecords'
import { EventPersonalResults } from './EventPersonalResults'

interface EventPersonalPanelProps {
  results: MyResults | null
  error: string | null
  isLoading?: boolean
  reload?: () => void
  onOpenStage: (stageId: string) => void
}

/** The user's own results of an event, or why there are none. With `reload` a failed load can be tried again. */
export function EventPersonalPanel({
  results,
  error,
  isLoading = false,
  reload,
  onOpenStage,
}: EventPersonalPanelProps) {
  if (results?.isServiceVehicle) {
    return (
      <EmptyState
        icon="car-outline"
        title={['工作车辆', results.serviceRoleLabel].filter(Boolean).join(' · ')}
        body="工作车辆不计成绩。路书、导航和位置上报照常使用。"
      />
    )
  }
  if (results) return <EventPersonalResults results={results} onOpenStage={onOpenStage} />
  if (!error) return <Loading text="正在加载成绩…" />
  if (!reload) return <EmptyState icon="cloud-offline-outline" title="成绩加载失败" body={error} />
  return <LoadFailed title="成绩加载失败" error={error} isLoading={isLoading} reload={reload} />
}
