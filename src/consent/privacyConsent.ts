import { now } from '@/platform/clock'
import { deleteSecret, readSecret, writeSecret } from '@/platform/storage/secureStore'
import { fieldsOf, parseJson } from '@/server/readers'

/** The day of the built-in policy documents. A newer one makes every stored agreement stale. */
export const PRIVACY_POLICY_VERSION = '2026-11-12'

export interface PrivacyConsent {
  version: string
  agreedAt: number
}

const CONSENT_KEY = 'ranvik-privacy-consent'

/** What stands in place of a withdrawn agreement that could not be deleted: no policy ever has this version. */
const WITHDRAWN: PrivacyConsent = { version: 'withdrawn', agreedAt: 0 }

/** @public */
export function parseConsent(text: string | null | undefined): PrivacyConsent | null {
  const { version, agreedAt } = fieldsOf(parseJson(text ?? null))
  return typeof version === 'string' && typeof agreedAt === 'number' ? { version, agreedAt } : null
}

export const isCurrentConsent = (consent: PrivacyConsent | null): boolean => consent?.version === PRIVACY_POLICY_VERSION

/** Rejects while the secure store can't be read, which doesn't mean that there is none. */
export const loadConsent = async (): Promise<PrivacyConsent | null> => parseConsent(await readSecret(CONSENT_KEY))

const write = (consent: PrivacyConsent) => writeSecret(CONSENT_KEY, JSON.stringify(consent))

export const saveConsent = (agreedAt = now()): Promise<void> => write({ version: PRIVACY_POLICY_VERSION, agreedAt })

/** A withdrawn agreement must not come back at the next start, so one that can't be deleted is overwritten. */
export const clearConsent = (): Promise<void> => deleteSecret(CONSENT_KEY).catch(() => write(WITHDRAWN))
