import { useEffect } from 'react'
import { desk } from '@/platform/desk'

/** No part of a release. */
const lead = process.env.EXPO_PUBLIC_DEVELOPMENT === '1' ? () => import('./demoStage') : null

/** In development, the desk around the app signs in and leads onto the demo stage. */
export function useDeskControl(): void {
  useEffect(() => (lead ? desk?.connect(lead) : undefined), [])
}
