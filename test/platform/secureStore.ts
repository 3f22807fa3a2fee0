import { phoneInHand } from './phoneInHand'

// The phone's secure store in memory, with a switch for the moments when it fails.

// Kept where it outlasts a restart of the app, which loads all modules anew.
const shared = globalThis as { secrets?: Map<string, string> }
shared.secrets ??= new Map()
export const secrets = shared.secrets

const ofPhone = () => phoneInHand.getStore()?.secrets ?? secrets

export const failing = { read: false, write: false, delete: false }

function check(operation: keyof typeof failing) {
  if (failing[operation]) throw new Error(`secure store: ${operation} failed`)
}

export async function readSecret(key: string): Promise<string | null> {
  check('read')
  return ofPhone().get(key) ?? null
}

export async function writeSecret(key: string, value: string): Promise<void> {
  check('write')
  ofPhone().set(key, value)
}

export async function deleteSecret(key: string): Promise<void> {
  check('delete')
  ofPhone().delete(key)
}
