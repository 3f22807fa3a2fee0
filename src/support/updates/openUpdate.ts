import { openLink } from '@/platform/otherApps/links'
import { defaultDownloadPage, packageName, useAppUpdateStore } from './updateStore'

export const downloadPage = (): string => useAppUpdateStore.getState().result?.downloadPageUrl || defaultDownloadPage()

/** Leads to the place where the app came from. Never rejects. */
export async function openUpdate(): Promise<void> {
  if (useAppUpdateStore.getState().source === 'store') {
    try {
      return await openLink(`market://details?id=${packageName()}`)
    } catch {
      // No app opens the store's page; the browser has the download.
    }
  }
  await openLink(downloadPage()).catch(() => {})
}
