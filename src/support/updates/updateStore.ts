/*
 * Asks the server whether there is a newer version and keeps the answer, together with a stored
 * record of how often that version was offered. check() starts a request or joins the running one,
 * and the rules turn answer and record into `pending`, which the dialog follows. markShown() then
 * advances the record in memory and in storage, and dismiss() clears `pending`. Failures of the
 * network, the storage or the native module end in null or a default, so callers need no error
 * handling.
 */
import { RanvikAppInfo } from '@/platform/appInfo'
import { buildSettings } from '@/platform/buildSettings'
import { now } from '@/platform/clock'
import { readSecret, writeSecret } from '@/platform/storage/secureStore'
import { create } from '@/platform/store'
import { apiRequest } from '@/server/apiRequest'
import { publicPageBase } from '@/server/appConfig'
import { APP_CHANNEL } from '@/server/buildFlags'
import {
  type PromptRecord,
  parseRecord,
  parseUpdateResult,
  RECHECK_INTERVAL_MS,
  recordShown,
  resolveSource,
  shouldPrompt,
  type UpdateResult,
  type UpdateSource,
} from './updateRules'

const RECORD_KEY = 'ranvik-app-update-prompt'
const FIRST_OPEN_KEY = 'ranvik-app-first-open-reported'
const TIMEOUT_MS = 8000

interface AppUpdateState {
  source: UpdateSource
  currentCode: number | null
  currentName: string | null
  /** The answer to the last check that got one. */
  result: UpdateResult | null
  /**
   * Null until an answered check loads it or a first showing creates it; after that, memory takes
   * precedence over storage.
   */
  record: PromptRecord | null
  /**
   * Set only by an answered check, so after a failed one the next automatic check does not have to
   * wait a day.
   */
  checkedAt: number | null
  checking: boolean
  /** The dialog is due. */
  pending: boolean
}

interface AppUpdateStore extends AppUpdateState {
  /** Never rejects; null without an answer. `manual`: the user asked, and gets to see what there is. */
  check: (options?: { now?: number; manual?: boolean }) => Promise<UpdateResult | null>
  markShown: (now?: number) => void
  /** A forced update can't be put off. */
  dismiss: () => void
}

/** The module is the app's own, and may be missing or fail. */
function ask<T>(question: () => T): T | null {
  try {
    return question()
  } catch {
    return null
  }
}

/**
 * Uses || for the fallbacks, so an empty name is passed over just as null is.
 */
export const packageName = (): string =>
  ask(() => RanvikAppInfo?.packageName()) || buildSettings.packageId || 'com.ranvik.mobile'

export const defaultDownloadPage = (): string => `${publicPageBase}/download`

/** @public */
export const readVersionCode = (): number | null => buildSettings.androidVersionCode || null

/** Null when nobody answers as expected. @public */
export async function fetchUpdate(
  versionCode: number,
  source: UpdateSource,
  first = false,
): Promise<UpdateResult | null> {
  const query = `app=mobile&code=${versionCode}&source=${source}${first ? '&first=true' : ''}`
  try {
    const answer = await apiRequest(`/api/v1/public/app-update?${query}`, { timeoutMs: TIMEOUT_MS })
    return answer.ok ? parseUpdateResult(answer.json) : null
  } catch {
    return null
  }
}

export const useAppUpdateStore = create<AppUpdateStore>()((set, get) => {
  // The one request under way, shared by those who wait for it. It is cleared when the request
  // settles.
  let running: Promise<UpdateResult | null> | null = null

  async function askServer(versionCode: number, time: number): Promise<UpdateResult | null> {
    set({ checking: true })
    const source = resolveSource(APP_CHANNEL, installSource())
    // When the phone can't tell, it counts as reported.
    const first = await readSecret(FIRST_OPEN_KEY).then(
      (text) => text !== '1',
      () => false,
    )
    // A stored record that can't be read counts as none, which makes the version look new and lets
    // it be offered.
    const [result, stored] = await Promise.all([
      fetchUpdate(versionCode, source, first),
      get().record ?? readSecret(RECORD_KEY).then(parseRecord, () => null),
    ])
    if (!result) {
      set({ checking: false })
      return null
    }
    // Written only after an answer, so a phone that was offline at its first start still reports
    // it with a later check.
    if (first) writeSecret(FIRST_OPEN_KEY, '1').catch(() => {})
    // Read again because the dialog may have been counted while the request ran; the older stored
    // record must not replace that count.
    const record = get().record ?? stored
    set({ checking: false, source, result, record, checkedAt: time, pending: shouldPrompt(result, record, time) })
    return result
  }

  return {
    source: 'official',
    currentCode: readVersionCode(),
    currentName: buildSettings.versionName || null,
    result: null,
    record: null,
    checkedAt: null,
    checking: false,
    pending: false,

    async check({ now: time = now(), manual = false } = {}) {
      const { currentCode, checkedAt, result: held } = get()
      // An automatic check doesn't wait for a running request; it returns what is held, which may
      // be null.
      if (running && !manual) return held
      // The absolute difference makes a clock set back by two days count as stale too, instead of
      // silencing checks until it has caught up.
      const isFresh = checkedAt !== null && Math.abs(time - checkedAt) < RECHECK_INTERVAL_MS
      if (!running && isFresh && !manual) return held
      if (!currentCode) return null
      // A manual check that joins a running request also takes over that request's `time`, not its
      // own.
      running ??= askServer(currentCode, time).finally(() => {
        running = null
      })
      const result = await running
      // Whoever asks gets to see an update even when its three offers are used up, so this
      // overrides the verdict of shouldPrompt.
      if (manual && result) set({ pending: result.update !== 'none' })
      return result
    },

    markShown(time = now()) {
      const { result, record: before } = get()
      // Forced updates are not counted, as shouldPrompt lets them through whatever the record
      // says.
      if (!result?.latest || result.update !== 'remind') return
      const record = recordShown(before, result.latest.versionCode, time)
      set({ record })
      // A failed write is tolerated: the count then holds only until the app is restarted.
      writeSecret(RECORD_KEY, JSON.stringify(record)).catch(() => {})
    },

    dismiss() {
      if (get().result?.update !== 'force') set({ pending: false })
    },
  }
})

const installSource = () => ask(() => RanvikAppInfo?.installSource()) ?? null

/**
 * Doesn't look at `pending`, so an update that was put off still counts.
 */
export const useHasUpdate = (): boolean =>
  useAppUpdateStore(({ result }) => Boolean(result?.latest) && result?.update !== 'none')
