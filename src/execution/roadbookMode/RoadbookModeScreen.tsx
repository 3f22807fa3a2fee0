import { useEffect } from 'react'
import { keepAwake } from '@/platform/screen/keepAwake'
import { RoadbookPreview } from '../preview/RoadbookPreview'
import { LiveRoadbook } from './LiveRoadbook'
import { StartFirst, useAwaitedStage } from './StartFirst'
import { useResumedGapEnd } from './StatusBanners'

/** Where a stage is driven; or, before it, where its roadbook is read. */
export function RoadbookModeScreen({ preview }: { preview: boolean }) {
  useEffect(() => keepAwake('ranvik-roadbook-execution'), [])
  useResumedGapEnd()
  const awaited = useAwaitedStage()
  if (preview) return <RoadbookPreview />
  return awaited ? <StartFirst stage={awaited} /> : <LiveRoadbook />
}
