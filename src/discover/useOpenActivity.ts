import { useRouter } from 'expo-router'
import { useCallback } from 'react'

/** Opens the page of an explore activity. */
export function useOpenActivity(): (activityId: string) => void {
  const router = useRouter()
  return useCallback((activityId) => router.push({ pathname: '/explore-activity', params: { activityId } }), [router])
}
