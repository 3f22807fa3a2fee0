import { useEffect, useEffectEvent, useMemo, useRef } from 'react'
import type { View } from 'react-native'
import { DRAG_BEGINS_PX } from './dragBegins'
import type { Dragging, DragProps } from './dragging'

interface Step {
  x: number
  y: number
  /** In ms. */
  at: number
}

const SPEED_OVER_MS = 80

/** The speed at the end of a drag is that of its last moments, in pixels per ms. */
function speedAt(end: number, trail: Step[]): [vx: number, vy: number] {
  const first = trail.find(({ at }) => end - at < SPEED_OVER_MS)
  const last = trail.at(-1)
  if (!first || !last || first.at >= end) return [0, 0]
  return [(last.x - first.x) / (end - first.at), (last.y - first.y) / (end - first.at)]
}

/**
 * The browser's own pointer, which goes on beyond the window's edge. Nobody else hears of its moves during a drag: the
 * frameworks would take longer over them than the map takes to follow.
 */
export function useDragging(isOn: boolean, dragging: Dragging): DragProps {
  const view = useRef<View>(null)
  const onStart = useEffectEvent(dragging.onStart)
  const onMove = useEffectEvent(dragging.onMove)
  const onEnd = useEffectEvent(dragging.onEnd)

  useEffect(() => {
    const element = view.current as unknown as HTMLElement | null
    if (!isOn || !element) return
    let stop = () => {}

    function begin(down: PointerEvent) {
      if (!down.isPrimary || down.button !== 0) return
      stop()
      let start: { x: number; y: number } | null = null
      let trail: Step[] = []

      const move = (event: PointerEvent) => {
        if (event.pointerId !== down.pointerId) return
        const { clientX: x, clientY: y, timeStamp: at } = event
        if (!start) {
          if (Math.hypot(x - down.clientX, y - down.clientY) <= DRAG_BEGINS_PX) return
          start = { x, y }
          onStart()
        }
        event.stopImmediatePropagation()
        trail = [...trail.filter((step) => at - step.at < SPEED_OVER_MS), { x, y, at }]
        onMove(x - start.x, y - start.y)
      }
      const end = (event: PointerEvent) => {
        if (event.pointerId !== down.pointerId) return
        stop()
        if (!start) return
        const [vx, vy] = event.type === 'pointerup' ? speedAt(event.timeStamp, trail) : [0, 0]
        onEnd(vx, vy)
        // The drag ends with a click on whatever lies under the pointer, which wasn't meant.
        const swallow = (click: Event) => click.stopImmediatePropagation()
        window.addEventListener('click', swallow, { capture: true, once: true })
        setTimeout(() => window.removeEventListener('click', swallow, { capture: true }), 0)
      }
      const silence = (event: Event) => start && event.stopImmediatePropagation()
      const during = new AbortController()
      const options = { capture: true, signal: during.signal }
      window.addEventListener('pointermove', move, options)
      window.addEventListener('pointerup', end, options)
      window.addEventListener('pointercancel', end, options)
      for (const other of ['mousemove', 'touchmove']) window.addEventListener(other, silence, options)
      stop = () => during.abort()
    }

    element.style.touchAction = 'none'
    element.addEventListener('pointerdown', begin)
    return () => {
      element.removeEventListener('pointerdown', begin)
      stop()
    }
  }, [isOn])
  return useMemo(() => ({ ref: view }), [])
}
