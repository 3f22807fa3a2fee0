/*
 * Draws the walked part of the climb as a stroke with a dot at its end, replayed from the first
 * point after mounting. `useClimb` supplies a fraction that grows to 1; the component turns it
 * into a position along the points and has `altitudeWalked` build the path for each frame. Once
 * the fraction is 1, the real level and progress are used directly.
 */
import { useEffect, useState } from 'react'
import { AccessibilityInfo } from 'react-native'
import { Circle, Path } from 'react-native-svg'
import { palette } from '@/ui/theme'
import { type AltitudePoint, altitudeWalked } from './altitude'

interface WalkedRouteProps {
  points: AltitudePoint[]
  level: number
  progress: number
}

/** The user's way up so far, walked once more when it comes into view. */
export function WalkedRoute({ points, level, progress }: WalkedRouteProps) {
  const climbed = useClimb()
  const own = points.findIndex((point) => point.level === level)
  // Counted in points: index 3 with progress 0.5 at half the climb gives 1.75, three quarters of
  // the way from the second point to the third.
  const position = (own + progress) * climbed
  const passed = points[Math.floor(position)]
  const walk =
    climbed < 1 && passed ? altitudeWalked(points, passed.level, position % 1) : altitudeWalked(points, level, progress)
  if (!walk) return null
  return (
    <>
      <Path
        d={walk.d}
        fill="none"
        stroke={palette.accent}
        strokeWidth={4}
        strokeLinecap="round"
        strokeLinejoin="round"
      />
      <Circle cx={walk.end.x} cy={walk.end.y} r={3.5} fill={palette.accent} />
    </>
  )
}

const CLIMB_MS = 1100

/** From 0 to 1, slower toward the end; at once for people who want no motion. */
function useClimb(): number {
  const [climbed, setClimbed] = useState(0)
  useEffect(() => {
    let frame = 0
    let startedAt: number | null = null
    const step = (time: number) => {
      startedAt ??= time
      // After 550 ms `left` is 0.5, so the climb is already at 1 - 0.125 = 0.875.
      const left = Math.max(0, 1 - (time - startedAt) / CLIMB_MS)
      setClimbed(1 - left ** 3)
      if (left > 0) frame = requestAnimationFrame(step)
    }
    // The answer about motion may arrive after unmounting, when there was no frame yet to cancel;
    // this flag keeps the loop from starting then.
    let mounted = true
    AccessibilityInfo.isReduceMotionEnabled()
      .catch(() => true)
      .then((still) => {
        if (!mounted) return
        if (still) setClimbed(1)
        else frame = requestAnimationFrame(step)
      })
    return () => {
      mounted = false
      cancelAnimationFrame(frame)
    }
  }, [])
  return climbed
}
