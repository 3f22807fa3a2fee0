/*
 * Builds the items of the menu on the driving page: the waypoint list, a photo where a handler is
 * given, and the one way to end the stage that fits its status. The parent's anchor opens and
 * closes it. Opening changes the anchor, so the handlers of that moment come in even after draws
 * were skipped.
 */
import { router } from 'expo-router'
import { memo } from 'react'
import type { LayoutRectangle } from 'react-native'
import type { ExecutionStatus } from '../executionState'
import { useExecutionStore } from '../executionStore'
import { MoreMenu, type MoreMenuItem } from '../finish/MoreMenu'
import type { FinishQuestion } from '../finish/useStageEnd'

interface ModeMenuProps {
  anchor: LayoutRectangle | null
  finishIsPending: boolean
  onClose: () => void
  onAsk: (question: FinishQuestion) => void
  /** Left out where no photos are taken. */
  onPhoto?: () => void
}

/** While the menu is closed, a fix doesn't draw it anew. */
export const ModeMenu = memo(OpenMenu, (before, now) => before.anchor === null && now.anchor === null)

/**
 * The key is narrowed to a question, so an item's key can be passed to onAsk as it is.
 */
type End = Omit<MoreMenuItem, 'onPress'> & { key: FinishQuestion }

/** How a stage can be ended while it is driven. */
const ENDS: Partial<Record<ExecutionStatus, End>> = {
  finish_armed: { key: 'finish', label: '结束赛段', icon: 'flag-outline', tone: 'success' },
  running: { key: 'early', label: '提前结束本赛段…', icon: 'stop-circle-outline', tone: 'danger' },
}

function OpenMenu({ anchor, finishIsPending, onClose, onAsk, onPhoto }: ModeMenuProps) {
  // A status without an entry gives undefined, and the menu then offers no end.
  const end = useExecutionStore((state) => ENDS[state.execution.status])
  const openWaypoints = () => router.push('/waypoints-list')
  const items: MoreMenuItem[] = [{ key: 'waypoints', label: '航点清单', icon: 'list-outline', onPress: openWaypoints }]
  if (onPhoto) items.push({ key: 'photo', label: '途中拍照', icon: 'camera-outline', onPress: onPhoto })
  if (end && !finishIsPending) items.push({ ...end, onPress: () => onAsk(end.key) })
  return <MoreMenu anchor={anchor} items={items} onClose={onClose} />
}
