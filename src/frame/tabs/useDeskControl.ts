import { useRouter } from 'expo-router'
import { useEffect, useEffectEvent } from 'react'
import { desk } from '@/platform/desk'
import { useOpenTab } from '@/ui/screen/openTab'

/** No part of a release. */
const demoStage = process.env.EXPO_PUBLIC_DEVELOPMENT === '1' ? () => import('./demoStage') : null

/** In development, the desk around the app leads to the capture tab, and onto the demo stage. */
export function useDeskControl(): void {
  const router = useRouter()
  const openTab = useOpenTab()
  const openCapture = useEffectEvent(() => openTab('capture'))
  const beginStage = useEffectEvent(async () => {
    const demo = await demoStage?.()
    if (await demo?.beginDemoStage()) router.navigate('/roadbook-mode')
  })
  useEffect(() => desk?.onOpenCapture(() => openCapture()), [])
  useEffect(() => desk?.onBeginStage(() => void beginStage()), [])
}
