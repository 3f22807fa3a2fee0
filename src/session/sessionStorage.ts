import { deleteFile, readText } from '@/platform/storage/files'
import { deleteSecret, readSecret, writeSecret } from '@/platform/storage/secureStore'
import { type AuthSession, normalizeSession } from './authSession'

const SESSION_KEY = 'ranvik-auth-session'

/** Where earlier versions kept the session; moved into the secure store once. */
const LEGACY_SESSION_FILE = 'ranvik-auth-session.json'

/** Rejects with a SyntaxError when what is stored is no JSON, else with the failure to read it. */
export async function loadStoredSession(): Promise<AuthSession | null> {
  const text = await readSecret(SESSION_KEY)
  if (text) {
    // The app may have ended between the two steps of the move, and the file holds tokens in the clear.
    deleteFile(LEGACY_SESSION_FILE).catch(() => {})
    return normalizeSession(JSON.parse(text))
  }

  const legacyText = await readText(LEGACY_SESSION_FILE)
  if (legacyText === null) return null
  const session = normalizeSession(JSON.parse(legacyText))
  try {
    if (session) await saveStoredSession(session)
    await deleteFile(LEGACY_SESSION_FILE)
  } catch {
    // A later start goes on with it.
  }
  return session
}

export const saveStoredSession = (session: AuthSession): Promise<void> =>
  writeSecret(SESSION_KEY, JSON.stringify(session))

export async function clearStoredSession(): Promise<void> {
  await deleteSecret(SESSION_KEY)
  await deleteFile(LEGACY_SESSION_FILE)
}
