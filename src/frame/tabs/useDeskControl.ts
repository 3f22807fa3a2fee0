import { useEffect, useEffectEvent } from 'react'
import { desk } from '@/platform/desk'
import { useOpenTab } from '@/ui/screen/openTab'

/** In development, the desk around the app leads to the capture tab. */
export function useDeskControl(): void {
  const openTab = useOpenTab()
  const openCapture = useEffectEvent(() => openTab('capture'))
  useEffect(() => desk?.onOpenCapture(() => openCapture()), [])
}
