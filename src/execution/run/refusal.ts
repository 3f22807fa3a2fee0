import { findParked } from '@/capture/parked/parkedList'
import { ARCHIVED_REJECTION_MESSAGE, saysArchived } from '@/capture/parked/pendingJourney'
import { loadOfflineVault } from '@/capture/vault/vaultFile'

/** Why the server has refused a part of the track for good, which the phone keeps; null when it has everything. */
export async function refusalOf({ userId, trackId }: { userId: string; trackId: string }): Promise<string | null> {
  const parked = findParked(trackId)
  if (parked?.rejectedArchived) return parked.lastError
  const { owners } = await loadOfflineVault().catch(() => ({ owners: [] }))
  const kept = owners
    .filter((owner) => owner.userId === userId)
    .flatMap(({ journeys }) => journeys)
    .find((journey) => journey.trackId === trackId)
  const reason = kept?.lastError ?? null
  return reason && saysArchived(reason) ? ARCHIVED_REJECTION_MESSAGE : reason
}
