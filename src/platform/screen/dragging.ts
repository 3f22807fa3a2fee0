import type { Ref } from 'react'
import { useEffectEvent, useMemo } from 'react'
import { type GestureResponderHandlers, PanResponder, type View } from 'react-native'
import { DRAG_BEGINS_PX } from './dragBegins'

export interface Dragging {
  onStart: () => void
  /** In pixels since the start. */
  onMove: (dx: number, dy: number) => void
  /** With the speed at the end, in pixels per ms. */
  onEnd: (vx: number, vy: number) => void
}

export type DragProps = Partial<GestureResponderHandlers> & { ref?: Ref<View> }

/** What a view has to be given so that it can be dragged. Taps go on to what lies in it. */
export function useDragging(isOn: boolean, dragging: Dragging): DragProps {
  const onStart = useEffectEvent(dragging.onStart)
  const onMove = useEffectEvent(dragging.onMove)
  const onEnd = useEffectEvent(dragging.onEnd)
  return useMemo(() => {
    if (!isOn) return {}
    return PanResponder.create({
      onMoveShouldSetPanResponder: (_, { dx, dy }) => Math.hypot(dx, dy) > DRAG_BEGINS_PX,
      onPanResponderGrant: () => onStart(),
      onPanResponderMove: (_, { dx, dy }) => onMove(dx, dy),
      onPanResponderRelease: (_, { vx, vy }) => onEnd(vx, vy),
      onPanResponderTerminate: () => onEnd(0, 0),
      onPanResponderTerminationRequest: () => false,
    }).panHandlers
  }, [isOn])
}
