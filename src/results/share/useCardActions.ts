/*
 * Gives a page two actions for one picture, both built by the same wrapper. It marks the action as
 * busy, clears the last outcome, runs the action and turns a rejection into that action's failure
 * text.
 */
import { useState } from 'react'
import { requestAlbumWriteWithRationale } from '@/consent/permissions/permissions'
import { canShareFiles, shareFile } from '@/platform/otherApps/sharing'
import { saveToAlbum } from '@/platform/pictures/album'
import type { FilePlace } from '@/platform/storage/byteFiles'
import type { Outcome } from '@/ui/screen/PageOutcome'

/** Saving and sharing a picture, one at a time. What became of it is told for as long as the page shows that picture. */
export function useCardActions(title: string, card: FilePlace | null) {
  const [busy, setBusy] = useState<'save' | 'share' | null>(null)
  // Kept together with its picture: if the page changes to another one during a save, the late
  // outcome belongs to the old picture and stays hidden.
  const [told, setTold] = useState<{ card: FilePlace; outcome: Outcome } | null>(null)

  const act = (kind: 'save' | 'share', failed: string, action: (card: FilePlace) => Promise<Outcome>) => async () => {
    if (busy || !card) return
    setBusy(kind)
    setTold(null)
    // The catch also makes sure that the next line is reached; otherwise `busy` would stay set and
    // block both actions.
    setTold({ card, outcome: await action(card).catch(() => ({ error: failed })) })
    setBusy(null)
  }

  return {
    busy,
    isReady: card !== null && busy === null,
    outcome: told?.card === card ? told.outcome : undefined,

    save: act('save', '保存失败，请重试。', async (picture) => {
      if (!(await requestAlbumWriteWithRationale())) {
        return { error: '没有相册权限，请在系统设置里允许Ranvik保存图片。' }
      }
      await saveToAlbum(picture)
      return { done: '已保存到相册。' }
    }),

    share: act('share', '分享没成功，可以先保存图片。', async (picture) => {
      if (!(await canShareFiles())) return { error: '这台设备不支持系统分享，请先保存到相册。' }
      const outcome = await shareFile(picture, { type: 'image/png', title })
      // Any other outcome of the share sheet gives an empty result, so the page tells neither
      // success nor failure.
      return outcome === 'downloaded' ? { done: '图片已下载，可以从下载的文件里分享。' } : {}
    }),
  }
}
