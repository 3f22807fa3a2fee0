import { createEmitter } from '@/platform/emitter'
import { jsonFile } from '@/platform/storage/jsonFile'
import { oneAfterAnother } from '@/platform/turns'
import { journeysJson } from '../parked/pendingJourneysFile'
import { asciiJson } from '../pointsJson'
import {
  archiveIntoVault,
  EMPTY_OFFLINE_VAULT,
  type OfflineVault,
  readVault,
  type VaultAddition,
  type VaultOwner,
} from './offlineVault'
import { deletePartLater, logAdditions, withLogged } from './vaultLog'

const file = jsonFile('ranvik-offline-vault.json', readVault, { hasCopies: true })

/**
 * The vault as the file has it. A server that takes no more of an event sends the backlog of a whole day here, batch
 * by batch: reading the file anew each time would hold up the phone for minutes.
 */
let stored: Promise<OfflineVault> | null = null

/** An empty vault when there is none; one that can't be read is set aside. */
export function loadOfflineVault(): Promise<OfflineVault> {
  stored ??= loadVault()
  return stored
}

async function loadVault(): Promise<OfflineVault> {
  const { vault, parts } = await withLogged((await file.load()) ?? EMPTY_OFFLINE_VAULT)
  if (parts.length > 0) {
    // The log may go once the file has it all.
    const deleteParts = () => {
      for (const part of parts) deletePartLater(part)
    }
    mutateOfflineVault((current) => ({ ...current })).then(deleteParts, () => {})
  }
  return vault
}

const ownerJson = ({ journeys, ...rest }: VaultOwner): string[] => [
  `${asciiJson(rest).slice(0, -1)},"journeys":`,
  ...journeysJson(journeys),
  '}',
]

async function saveOfflineVault(vault: OfflineVault): Promise<void> {
  const owners = vault.owners.flatMap((owner, index) => [index === 0 ? '' : ',', ...ownerJson(owner)])
  await file.saveText(() => [`{"version":${vault.version},"owners":[`, ...owners, ']}'])
  stored = Promise.resolve(vault)
  changes.emit()
}

const changes = createEmitter<void>()
export const onVaultChange = changes.subscribe

const inTurn = oneAfterAnother()

/** Rejects when it could not be written; the caller then keeps its data. */
export async function addToVault(additions: readonly VaultAddition[]): Promise<void> {
  await logAdditions(additions)
  await mutateOfflineVault((vault) => additions.reduce(archiveIntoVault, vault))
}

/**
 * What earlier users of the phone have left, for as long as the file doesn't have it. A day's points may find no room
 * where a few waypoints do, so each list is saved by itself.
 */
export const leftBehind = { journeys: [] as VaultAddition[], nodePassGroups: [] as VaultAddition[] }

/** Has to come before another file lets go of the same data. Rejects when it could not be written. */
export async function saveLeft(list: VaultAddition[]): Promise<void> {
  const additions = list.slice()
  await addToVault(additions)
  list.splice(0, additions.length)
}

export const withLeft = (vault: OfflineVault): OfflineVault =>
  [...leftBehind.journeys, ...leftBehind.nodePassGroups].reduce(archiveIntoVault, vault)

/**
 * The one way to change the vault, one call after another. Rejects when it could not be written; the caller then
 * keeps its data.
 */
export const mutateOfflineVault = (change: (vault: OfflineVault) => OfflineVault): Promise<OfflineVault> =>
  inTurn(async () => {
    const vault = await loadOfflineVault()
    const changed = change(vault)
    if (changed !== vault) await saveOfflineVault(changed)
    return changed
  })
