import { useState } from 'react'
import { requestAlbumWriteWithRationale } from '@/consent/permissions/permissions'
import { canShareFiles, shareFile } from '@/platform/otherApps/sharing'
import { saveToAlbum } from '@/platform/pictures/album'
import type { FilePlace } from '@/platform/storage/byteFiles'

/** Saving and sharing, one at a time, with the words for what became of it. */
export function useCardActions(title: string) {
  const [busy, setBusy] = useState<'save' | 'share' | null>(null)
  const [notice, setNotice] = useState<string | null>(null)

  async function act(kind: 'save' | 'share', fallback: string, action: () => Promise<string | null>) {
    if (busy) return
    setBusy(kind)
    setNotice(null)
    setNotice(await action().catch(() => fallback))
    setBusy(null)
  }

  const save = (card: FilePlace) =>
    void act('save', '保存失败，请重试。', async () => {
      if (!(await requestAlbumWriteWithRationale())) return '没有相册权限，请在系统设置里允许Ranvik保存图片。'
      await saveToAlbum(card)
      return '已保存到相册。'
    })

  const share = (card: FilePlace) =>
    void act('share', '分享没成功，可以先保存图片。', async () => {
      if (!(await canShareFiles())) return '这台设备不支持系统分享，请先保存到相册。'
      const outcome = await shareFile(card, { type: 'image/png', title })
      return outcome === 'downloaded' ? '图片已下载，可以从下载的文件里分享。' : null
    })

  return { busy, notice, save, share, clearNotice: () => setNotice(null) }
}
