import { openInAppBrowser } from '@/platform/otherApps/links'
import { publicPageBase } from '@/server/appConfig'

export const POLICY_URLS = {
  privacy: `${publicPageBase}/app/privacy`,
  terms: `${publicPageBase}/app/terms`,
}

/** Opens the web version; nothing is shown when the browser can't be opened. */
export function openPolicyInBrowser(kind: keyof typeof POLICY_URLS): void {
  openInAppBrowser(POLICY_URLS[kind]).catch(() => {})
}
