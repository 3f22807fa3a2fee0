import type { PermissionStatus } from '@/platform/permissions'

export type PermissionKind = 'location' | 'camera' | 'photos' | 'notifications'

/** What a feature that needs a permission does next: go on, send the user to the settings, or explain and ask. */
export type PermissionStep = 'granted' | 'settings' | 'explain'

/** How long after a refusal the app leads to the settings in place of asking again. */
export const DENIAL_QUIET_MS = 48 * 3600 * 1000

export function nextPermissionStep(status: PermissionStatus, refusedAt: number | null, now: number): PermissionStep {
  if (status.granted) return 'granted'
  if (!status.canAskAgain) return 'settings'
  // A refusal by a clock that was a month ahead doesn't last for a month.
  return refusedAt === null || Math.abs(now - refusedAt) >= DENIAL_QUIET_MS ? 'explain' : 'settings'
}
