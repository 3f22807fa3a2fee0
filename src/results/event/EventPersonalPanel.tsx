import { useEffect } from 'react'
import { NotLoaded } from '@/ui/loading/NotLoaded'
import { EmptyState } from '@/ui/screenKit'
import { useResultsSeenStore } from '../resultsSeenStore'
import { EventPersonalResults } from './EventPersonalResults'
import type { MyEventResults } from './useMyEventResults'

interface EventPersonalPanelProps extends MyEventResults {
  onOpenStage: (stageId: string) => void
}

/** The user's own results of an event, or why there are none. A published total counts as seen once they are shown. */
export function EventPersonalPanel({ results, onOpenStage, ...loaded }: EventPersonalPanelProps) {
  useEffect(() => {
    if (results?.eventState === 'published') useResultsSeenStore.getState().markSeen(results.eventId, null)
  }, [results])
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
  return <NotLoaded {...loaded} title="成绩加载失败" waiting="正在加载成绩…" />
}
