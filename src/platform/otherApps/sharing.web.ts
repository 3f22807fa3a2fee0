import { readBlob } from '../storage/byteFiles.web'
import type { FilePlace } from '../storage/filePlace'
import { copyText } from './clipboard.web'
import { fileName, offerDownload } from './offerDownload.web'
import type { SharedFile, ShareOutcome } from './sharing'

/** Phones' browsers have a share sheet. False when there is none, or when it is too late after the press. */
async function byShareSheet(data: ShareData): Promise<boolean> {
  if (!navigator.canShare?.(data)) return false
  try {
    await navigator.share(data)
    return true
  } catch (error) {
    // The user closed it.
    return (error as Error).name === 'AbortError'
  }
}

export const canShareFiles = async (): Promise<boolean> => true

export async function shareFile(file: FilePlace, { type, title }: SharedFile): Promise<ShareOutcome> {
  const files = [new File([await readBlob(file)], fileName(file), { type })]
  if (await byShareSheet({ files, title })) return 'shared'
  await offerDownload(file)
  return 'downloaded'
}

export async function shareText(text: string): Promise<ShareOutcome> {
  if (await byShareSheet({ text })) return 'shared'
  await copyText(text)
  return 'copied'
}
