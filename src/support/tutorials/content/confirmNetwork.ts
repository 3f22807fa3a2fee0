/*
 * Decides by the saved consent first, then by the connection, and asks the user when that is
 * cellular.
 */
import { connectionType } from '@/platform/network'
import { appAlert } from '@/ui/dialogs/dialogs'
import { useTutorialStore } from '../tutorialStore'
import { sizeLabel } from '../tutorialTexts'

/** Whether a piece may be played now; over a mobile network that is the user's choice. */
export async function confirmNetwork(sizeBytes: number | null, label: '视频' | '音频'): Promise<boolean> {
  const { flags, allowCellular } = useTutorialStore.getState()
  if (flags?.cellularOk) return true
  // A failed lookup counts as 'unknown', which passes both tests below and plays without a
  // question.
  const connection = await connectionType().catch(() => 'unknown' as const)
  if (connection === 'none') {
    appAlert('没连上网', `${label}要联网才能播放。`)
    return false
  }
  if (connection !== 'cellular') return true
  return new Promise((resolve) => {
    appAlert('当前不是 Wi-Fi', `这个${label}${sizeLabel(sizeBytes)}，会用掉手机流量。继续播放？`, [
      { text: '取消', style: 'cancel', onPress: () => resolve(false) },
      {
        text: '不再提示',
        onPress: () => {
          // Sets cellularOk in the store, so later calls return before they look at the
          // connection.
          allowCellular()
          resolve(true)
        },
      },
      { text: '继续播放', onPress: () => resolve(true) },
    ])
  })
}
