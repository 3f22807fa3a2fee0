import { router } from 'expo-router'

/** Back to the list of the event's stages, from whatever lies above it. */
export const openStages = (): void => router.dismissTo({ pathname: '/stage-tasks', params: { tab: 'stages' } })
