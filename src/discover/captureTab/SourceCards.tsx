import type { ComponentProps } from 'react'
import { useIngestionStore } from '@/capture/ingestionStore'
import type { SourceMode } from '@/capture/sources/gpsSource'
import { ChoiceCard } from '@/ui/formKit'
import { ignoreFailure, importLog, useShownMode } from './captureView'

export interface SourceCard extends Omit<ComponentProps<typeof ChoiceCard>, 'selected' | 'onPress'> {
  key: SourceMode | 'gps_log_file'
}

interface SourceCardsProps {
  sources: SourceCard[]
  /** May keep a choice from being carried out. */
  guard?: (choose: () => void) => void
}

/** The ways in which a track can get its points; the one that is in use stands out. */
export function SourceCards({ sources, guard = (choose) => choose() }: SourceCardsProps) {
  const shownMode = useShownMode()
  const { setSourceMode } = useIngestionStore.getState()
  return sources.map(({ key, ...card }) => {
    const choose = () => (key === 'gps_log_file' ? importLog() : ignoreFailure(setSourceMode(key)))
    return <ChoiceCard key={key} {...card} selected={key === shownMode} onPress={() => guard(choose)} />
  })
}
