/*
 * Shows one picture over the whole screen and lets touches move and enlarge it. The state holds
 * scale and offset, while a ref holds where the fingers were at the last event. On each move,
 * follow reads the fingers with gripOf, and moved turns the difference between the two grips into
 * the next view. The grip has to be set when a touch starts, or its first step would be measured
 * from the touch before.
 */
import { useRef, useState } from 'react'
import { type GestureResponderEvent, Image, Pressable, StyleSheet, useWindowDimensions, View } from 'react-native'
import { Glyph } from '@/ui/Glyph'
import { useInsets } from '@/ui/screen/insets'
import { FullModal } from '@/ui/sheets/FullModal'

const MOST = 4

/**
 * The offset counts from the centred position. The transform lists it before the scale, so it
 * isn't multiplied by it.
 */
interface View2D {
  scale: number
  x: number
  y: number
}

const WHOLE: View2D = { scale: 1, x: 0, y: 0 }

interface Grip {
  /** Between two fingers; 0 with one. */
  distance: number
  x: number
  y: number
}

function gripOf({ nativeEvent: { touches, pageX, pageY } }: GestureResponderEvent): Grip {
  const [a, b] = touches
  // A distance of 0 tells moved not to scale. Without any touch in the list, the event's own
  // position is used.
  if (!a || !b) return { distance: 0, x: a?.pageX ?? pageX, y: a?.pageY ?? pageY }
  return {
    distance: Math.hypot(a.pageX - b.pageX, a.pageY - b.pageY),
    x: (a.pageX + b.pageX) / 2,
    y: (a.pageY + b.pageY) / 2,
  }
}

/** The picture follows the fingers, and never leaves the screen. */
function moved(view: View2D, from: Grip, to: Grip, { width, height }: { width: number; height: number }): View2D {
  // Fingers going from 100 to 150 apart give 1.5, so a view at scale 3 would reach 4.5 and is held
  // at 4. One finger gives 1 and only drags.
  const pinch = from.distance > 0 && to.distance > 0 ? to.distance / from.distance : 1
  const scale = Math.min(MOST, Math.max(1, view.scale * pinch))
  // The share of the room to move, from -1 to 1. A side of 400 at scale 2 has 200 either way, so
  // 250 becomes 1 and is placed at 200. At scale 1 there is no room: `|| 1` avoids dividing by 0,
  // and place returns to the centre.
  const within = (value: number, side: number) => Math.max(-1, Math.min(1, value / ((side * (scale - 1)) / 2 || 1)))
  const place = (value: number, side: number) => within(value, side) * ((side * (scale - 1)) / 2)
  return { scale, x: place(view.x + to.x - from.x, width), y: place(view.y + to.y - from.y, height) }
}

/** One picture over the whole screen; two fingers make it up to four times as large. */
export function PictureZoom({ url, ratio, onClose }: { url: string; ratio: number; onClose: () => void }) {
  const screen = useWindowDimensions()
  const { top, right } = useInsets()
  const [view, setView] = useState(WHOLE)
  const grip = useRef<Grip | null>(null)

  function follow(event: GestureResponderEvent) {
    const next = gripOf(event)
    const from = grip.current
    // Stored even when the number of fingers changed, so the next step is measured from the new
    // grip.
    grip.current = next
    // Another finger came or went: from here on it is another grip.
    if (from && from.distance > 0 === next.distance > 0) setView((before) => moved(before, from, next, screen))
  }

  // The largest width that fits: on a screen of 400 by 800, a ratio of 0.25 gives 200 and a ratio
  // of 2 gives 400.
  const width = Math.min(screen.width, screen.height * ratio)
  return (
    <FullModal name="图片" visible onBack={onClose}>
      <View
        style={styles.screen}
        onStartShouldSetResponder={() => true}
        onResponderGrant={(event) => {
          grip.current = gripOf(event)
        }}
        onResponderMove={follow}
      >
        <Image
          source={{ uri: url }}
          resizeMode="contain"
          style={{
            width,
            aspectRatio: ratio,
            transform: [{ translateX: view.x }, { translateY: view.y }, { scale: view.scale }],
          }}
        />
      </View>
      <Pressable
        role="button"
        aria-label="关闭"
        onPress={onClose}
        style={[styles.close, { top: top + 8, right: right + 8 }]}
      >
        <Glyph name="close" size={26} color="#FFFFFF" />
      </Pressable>
    </FullModal>
  )
}

const styles = StyleSheet.create({
  screen: { flex: 1, alignItems: 'center', justifyContent: 'center', backgroundColor: '#000000' },
  close: {
    position: 'absolute',
    width: 48,
    height: 48,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: 24,
    backgroundColor: 'rgba(255, 255, 255, 0.16)',
  },
})
