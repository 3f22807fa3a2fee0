import type { VaultNodePassGroup } from '@/capture/vault/offlineVault'
import { leftBehind, saveLeft } from '@/capture/vault/vaultFile'
import { now } from '@/platform/clock'
import { saveNodePassQueue } from '../passes/nodePassFile'
import { saveExecutionSnapshot } from './executionSnapshot'
import { runState } from './runState'

// Three files, saved in an order that a kill can't turn into a loss: the vault has another user's passes before the
// queue file lets go of them, and the queue has a pass before the run counts its waypoint as done.

const TRY_AGAIN_AFTER_MS = 5000

const unsaved = { queue: false, run: false }
let round: Promise<void> | null = null
let retry: ReturnType<typeof setTimeout> | undefined

/** Returns at once; what fails is tried again. */
export function persist(...parts: ('queue' | 'run')[]): void {
  for (const part of parts) unsaved[part] = true
  void saveUnsavedRun()
}

/** For passes of somebody who isn't signed in any more. Resolves when the vault has had its turn. */
export function leaveRunBehind(userId: string, groups: VaultNodePassGroup[]): Promise<void> {
  if (groups.length > 0) leftBehind.nodePassGroups.push({ userId, nodePassGroups: groups, now: now() })
  return saveUnsavedRun()
}

const isUnsaved = () => leftBehind.nodePassGroups.length > 0 || unsaved.queue || unsaved.run

/** Resolves when everything that was asked for has had its turn. */
export function saveUnsavedRun(): Promise<void> {
  // What is changed in the same breath is saved together.
  round ??= Promise.resolve()
    .then(saveAll)
    .then(
      () => {
        round = null
        return isUnsaved() ? saveUnsavedRun() : undefined
      },
      () => {
        round = null
        clearTimeout(retry)
        retry = setTimeout(saveUnsavedRun, TRY_AGAIN_AFTER_MS)
      },
    )
  return round
}

async function saveAll(): Promise<void> {
  while (isUnsaved()) {
    if (leftBehind.nodePassGroups.length > 0) await saveLeft(leftBehind.nodePassGroups)
    else if (unsaved.queue) await save('queue', saveQueue)
    else await save('run', saveRun)
  }
}

async function save(part: 'queue' | 'run', write: () => Promise<void>): Promise<void> {
  unsaved[part] = false
  try {
    await write()
  } catch (error) {
    unsaved[part] = true
    throw error
  }
}

async function saveQueue(): Promise<void> {
  const { nodePassQueueUserId, nodePassQueue } = runState.getState()
  if (nodePassQueueUserId) await saveNodePassQueue(nodePassQueueUserId, nodePassQueue)
}

async function saveRun(): Promise<void> {
  const { execution, lastPoint, odometer, isHydrated } = runState.getState()
  // What an earlier start of the app has left is still to be read.
  if (!isHydrated) return
  await saveExecutionSnapshot({ state: execution, lastPoint, odometer })
}
