/*
 * Turns a story into a file on the phone and hands it to the share sheet. The chosen format goes
 * to the server, whose answer tells where the file lies and what it is called; the file is then
 * downloaded into the cache and shared from there. Failures on the way reject, while an ending
 * that the page should tell comes back as a notice.
 */
import { canShareFiles, shareFile } from '@/platform/otherApps/sharing'
import { cachePlace } from '@/platform/storage/byteFiles'
import { downloadFromServer } from '@/server/downloadFromServer'
import type { GlyphName } from '@/ui/Glyph'
import { exportStory } from './storyApi'
import type { EditorNotice } from './storyEditor'
import type { StoryExport, StoryFormat } from './storyRecords'

/**
 * `type` describes the file that arrives, not the format's name: `markdown` comes as a zip, so the
 * share sheet is told `application/zip`.
 */
interface ExportFormat {
  format: StoryFormat
  label: string
  hint: string
  type: string
  icon: GlyphName
}

export const EXPORT_FORMATS: ExportFormat[] = [
  {
    format: 'pdf',
    label: 'PDF',
    hint: '每页带品牌版头页脚，适合发微信、存档、打印',
    type: 'application/pdf',
    icon: 'document-text-outline',
  },
  {
    format: 'html',
    label: '网页文件',
    hint: '一个文件，手机浏览器里直接打开',
    type: 'text/html',
    icon: 'globe-outline',
  },
  {
    format: 'markdown',
    label: 'Markdown',
    hint: '文章加图片的压缩包，适合公众号、笔记软件',
    type: 'application/zip',
    icon: 'logo-markdown',
  },
]

const DOWNLOAD_TIMEOUT_MS = 120_000

/** A name that every phone takes. */
// biome-ignore lint/suspicious/noControlCharactersInRegex: titles may hold line breaks.
const storyFileName = (name: string): string => name.replace(/[\\/:*?"<>|\u0000-\u001f]/g, ' ')

async function download({ url, requiresAuth, fileName }: StoryExport, accessToken: string): Promise<string> {
  // The server's name is cleaned first, since a slash in it would read as a folder: `A/B:C.pdf`
  // becomes `A B C.pdf`.
  const place = cachePlace(storyFileName(fileName))
  // The user's token goes along only when the export asks for it.
  const token = requiresAuth ? accessToken : null
  // A rejected download counts as status 0, so it ends in the same error as a 404.
  const status = await downloadFromServer(url, place, { timeoutMs: DOWNLOAD_TIMEOUT_MS, token }).catch(() => 0)
  if (status !== 200) throw new Error('文件下载失败，请稍后再试。')
  return place
}

interface Wishes {
  storyId: string
  format: ExportFormat
  showName: boolean
  accessToken: string
  /** The file is there, the share sheet comes next. */
  onReady: () => void
}

/** Gives what is left to say, if anything. Rejects with words to show. */
export async function shareStoryFile(wishes: Wishes): Promise<EditorNotice | null> {
  const { storyId, format, showName, accessToken, onReady } = wishes
  const place = await download(await exportStory(accessToken, storyId, format.format, showName), accessToken)
  if (!(await canShareFiles())) return { tone: 'warn', text: '这台设备不支持系统分享。' }
  // Not reached when the download fails or the device can't share, so a caller can't count on it
  // to end a waiting state.
  onReady()
  const outcome = await shareFile(place, { type: format.type, title: '分享旅程故事' })
  return outcome === 'downloaded' ? { tone: 'ok', text: '文件已下载，可以从下载的文件里分享。' } : null
}
