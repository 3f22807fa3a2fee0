import { useEffect } from 'react'
import { keepAwake } from '@/platform/screen/keepAwake'
import { LiveRoadbook } from './LiveRoadbook'
import { RoadbookPreview } from './RoadbookPreview'
import { useResumedGapEnd } from './StatusBanners'

/** Where a stage is driven; or, before it, where its roadbook is read. */
export function RoadbookModeScreen({ preview }: { preview: boolean }) {
  useEffect(() => keepAwake('ranvik-roadbook-execution'), [])
  useResumedGapEnd()
  return preview ? <RoadbookPreview /> : <LiveRoadbook />
}
