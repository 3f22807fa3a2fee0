import { readPatiently } from '@/platform/patience'
import { create } from '@/platform/store'
import { clearConsent, isCurrentConsent, loadConsent, saveConsent } from './privacyConsent'

/** @public */
export type PrivacyStatus = 'loading' | 'agreed' | 'needed' | 'browse'

interface PrivacyState {
  status: PrivacyStatus
  /** A feature asked for consent; the gate comes up over the app in browse mode. */
  promptOpen: boolean
  load(): Promise<void>
  agree(): Promise<void>
  browse(): void
  prompt(): void
  closePrompt(): void
  revoke(): Promise<void>
}

/** How often and how far apart a withdrawal is tried again when the secure store refuses it. */
const WITHDRAWAL_RETRY_MS = [1000, 5000, 30_000]

export const usePrivacyStore = create<PrivacyState>((set, get) => {
  async function withdraw(retries = WITHDRAWAL_RETRY_MS): Promise<void> {
    try {
      await clearConsent()
    } catch {
      const [pause, ...rest] = retries
      if (pause === undefined) return
      setTimeout(() => get().status !== 'agreed' && withdraw(rest), pause)
    }
  }

  /** The user has answered the gate, so that what is read after that counts no more. */
  let decided = false

  return {
    status: 'loading',
    promptOpen: false,
    load() {
      decided = false
      const read = async () => {
        const consent = await loadConsent().catch(() => undefined)
        if (consent === undefined) return decided
        if (!decided) set({ status: isCurrentConsent(consent) ? 'agreed' : 'needed' })
        return true
      }
      return readPatiently(read, () => decided || set({ status: 'needed' }))
    },
    async agree() {
      decided = true
      // Without a stored agreement the app works for this run and asks again at the next start.
      await saveConsent().catch(() => {})
      set({ status: 'agreed', promptOpen: false })
    },
    browse() {
      decided = true
      set({ status: 'browse', promptOpen: false })
    },
    prompt: () => set({ promptOpen: true }),
    closePrompt: () => set({ promptOpen: false }),
    async revoke() {
      decided = true
      await withdraw()
      set({ status: 'needed', promptOpen: false })
    },
  }
})

/** Asked before anything that needs consent. On false the caller drops its action; the gate has come up. */
export function requirePrivacyConsent(): boolean {
  const { status, prompt } = usePrivacyStore.getState()
  if (status === 'agreed') return true
  prompt()
  return false
}
