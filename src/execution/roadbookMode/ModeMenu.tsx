import { router } from 'expo-router'
import { memo } from 'react'
import { useExecutionStore } from '../executionStore'
import type { FinishQuestion } from '../finish/FinishQuestions'
import { MoreMenu, type MoreMenuItem } from '../finish/MoreMenu'
import type { ButtonPlace } from './instruments/ExecutionStatusBar'

interface ModeMenuProps {
  anchor: ButtonPlace | null
  finishIsPending: boolean
  onClose: () => void
  onAsk: (question: FinishQuestion) => void
  /** Left out where no photos are taken. */
  onPhoto?: () => void
}

/** While the menu is closed, a fix doesn't draw it anew. */
export const ModeMenu = memo(OpenMenu, (before, now) => before.anchor === null && now.anchor === null)

function OpenMenu({ anchor, finishIsPending, onClose, onAsk, onPhoto }: ModeMenuProps) {
  const status = useExecutionStore((state) => state.execution.status)
  const items: MoreMenuItem[] = [
    {
      key: 'waypoints',
      label: '航点清单',
      icon: 'list-outline',
      onPress: () => router.push('/waypoints-list'),
    },
  ]
  if (onPhoto) items.push({ key: 'photo', label: '途中拍照', icon: 'camera-outline', onPress: onPhoto })
  if (!finishIsPending && status === 'finish_armed') {
    items.push({
      key: 'finish',
      label: '结束赛段',
      icon: 'flag-outline',
      tone: 'success',
      onPress: () => onAsk('finish'),
    })
  }
  if (!finishIsPending && status === 'running') {
    items.push({
      key: 'early',
      label: '提前结束本赛段…',
      icon: 'stop-circle-outline',
      tone: 'danger',
      onPress: () => onAsk('early'),
    })
  }
  return <MoreMenu anchor={anchor} items={items} onClose={onClose} />
}
