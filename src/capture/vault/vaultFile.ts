import { jsonFile } from '@/platform/jsonFile'
import { EMPTY_OFFLINE_VAULT, isOfflineVault, type OfflineVault } from './offlineVault'

const file = jsonFile('ranvik-offline-vault.json', (value) => (isOfflineVault(value) ? value : null))

/** An empty vault when there is none; one that can't be read is set aside. */
export const loadOfflineVault = async (): Promise<OfflineVault> => (await file.load()) ?? EMPTY_OFFLINE_VAULT

export const saveOfflineVault = (vault: OfflineVault): Promise<void> => file.save(vault)

let lastChange: Promise<unknown> = Promise.resolve()

/**
 * The one way to change the vault: loads it, changes it and saves it, one call after another. Rejects when it could
 * not be written; the caller then keeps its data.
 */
export function mutateOfflineVault(change: (vault: OfflineVault) => OfflineVault): Promise<OfflineVault> {
  const done = lastChange.then(async () => {
    const vault = await loadOfflineVault()
    const changed = change(vault)
    if (changed !== vault) await saveOfflineVault(changed)
    return changed
  })
  lastChange = done.catch(() => {})
  return done
}
