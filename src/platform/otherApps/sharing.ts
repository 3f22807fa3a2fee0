import { Share } from 'react-native'
import { addressOf, type FilePlace } from '../storage/filePlace'

/** How it reached the user: by the system's share sheet, or, where there is none, as a download or on the clipboard. */
export type ShareOutcome = 'shared' | 'downloaded' | 'copied'

export interface SharedFile {
  /** "image/png" */
  type: string
  /** Above the apps to choose from. */
  title: string
}

export const canShareFiles = async (): Promise<boolean> => (await import('expo-sharing')).isAvailableAsync()

/** Resolves when the share sheet closes, whatever was chosen there. */
export async function shareFile(file: FilePlace, { type, title }: SharedFile): Promise<ShareOutcome> {
  const { shareAsync } = await import('expo-sharing')
  await shareAsync(addressOf(file), { mimeType: type, dialogTitle: title })
  return 'shared'
}

export async function shareText(text: string): Promise<ShareOutcome> {
  await Share.share({ message: text })
  return 'shared'
}
