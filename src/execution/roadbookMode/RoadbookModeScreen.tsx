import { useEffect } from 'react'
import { keepAwake } from '@/platform/keepAwake'
import { useTabsBeneath } from '@/ui/screen/useTabsBeneath'
import { LiveRoadbook } from './LiveRoadbook'
import { RoadbookPreview } from './RoadbookPreview'
import { useResumedGapEnd } from './StatusBanners'

/** Where a stage is driven; or, before it, where its roadbook is read. */
export function RoadbookModeScreen({ preview }: { preview: boolean }) {
  useEffect(() => keepAwake('ranvik-roadbook-execution'), [])
  useResumedGapEnd()
  // A run that was cut off comes back by itself, and brings this page along.
  useTabsBeneath(preview ? '/roadbook-mode?preview=1' : null)
  return preview ? <RoadbookPreview /> : <LiveRoadbook />
}
