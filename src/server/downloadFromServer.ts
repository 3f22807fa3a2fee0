import { type DownloadWishes, downloadFile, type FilePlace } from '@/platform/storage/byteFiles'
import { withLatestToken } from './apiRequest'
import { isOwnServer } from './appConfig'

interface ServerDownloadWishes extends Omit<DownloadWishes, 'headers'> {
  /** Null for what the server gives to anybody. */
  token: string | null
}

/** As `downloadFile`, in the name of the user; a token that has ended is renewed. No other server gets it. */
export async function downloadFromServer(url: string, to: FilePlace, wishes: ServerDownloadWishes): Promise<number> {
  const { token: held, ...rest } = wishes
  if (held === null || !isOwnServer(url)) return downloadFile(url, to, rest)
  const { status } = await withLatestToken(held, async (token) => ({
    status: await downloadFile(url, to, { ...rest, headers: { authorization: `Bearer ${token}` } }),
  }))
  return status
}
