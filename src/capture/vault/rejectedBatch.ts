import { now } from '@/platform/clock'
import type { PendingJourney } from '../parked/pendingJourney'
import { wordsOfRefusal } from '../trackApi'
import { UNKNOWN_USER } from './offlineVault'
import { addToVault } from './vaultFile'

const REFUSED = '服务器拒收了'

/** Whether the last thing that happened to a track was such a refusal. */
export const saysRefused = (lastError: string | null): boolean => lastError?.startsWith(REFUSED) === true

export function describeRejection(status: number, message: string, count: number): string {
  const words = wordsOfRefusal(message).slice(0, 120)
  return `${REFUSED} ${count} 个点（HTTP ${status}${words && `：${words}`}），已存入本机保险柜，后面的点照常上传。`
}

export const describeRefusedFinish = (reason: string): string => `${REFUSED}结束确认：${reason}`

/** Keeps points that the server refused for good. Rejects when they could not be saved: they must then stay. */
export async function archiveRejectedBatch({ journey, reason }: { journey: PendingJourney; reason: string }) {
  const journeys = [{ ...journey, lastError: reason }]
  await addToVault([{ userId: journey.userId ?? UNKNOWN_USER, journeys, now: now() }])
}
