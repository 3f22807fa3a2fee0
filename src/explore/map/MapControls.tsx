import { StyleSheet, View } from 'react-native'
import { Glyph, type GlyphName } from '@/ui/Glyph'
import { CARD, palette } from '@/ui/screenKit'
import { Tappable } from '@/ui/Tappable'

interface MapControlsProps {
  isNorthUp: boolean
  /** A map that has to keep certain places in view doesn't follow the user, and always points north. */
  isFitted: boolean
  mayFollow: boolean
  turnNorth: () => void
  zoomIn: () => void
  zoomOut: () => void
  followAgain: () => void
  /** How high the column may become. */
  height: number
}

const KEY = 44
const GAP = 8
const BELOW = 12

export const MapControls = (props: MapControlsProps) => {
  const { isNorthUp, isFitted, mayFollow, turnNorth, zoomIn, zoomOut, followAgain, height } = props
  // A low map has only the keys that fit: both for zooming or, where there is room for one, that back to the user, to whom
  // the map returns by itself as well.
  const places = Math.floor((height - BELOW + GAP) / (KEY + GAP))
  const mayZoom = places >= 2
  const hasRoomToReturn = places >= 3 || !mayZoom
  return (
    <View style={styles.column}>
      {isFitted || places < 4 ? null : (
        <Control
          label={isNorthUp ? '切换成前进方向朝上' : '切换成北朝上'}
          icon={isNorthUp ? 'navigate-outline' : 'compass-outline'}
          onPress={turnNorth}
        />
      )}
      {mayZoom ? (
        <>
          <Control label="放大" icon="add" onPress={zoomIn} />
          <Control label="缩小" icon="remove" onPress={zoomOut} />
        </>
      ) : null}
      {mayFollow && hasRoomToReturn ? (
        <Control label="回到我" icon="locate" color={palette.accent} onPress={followAgain} />
      ) : null}
      {/* The other buttons stay where they are when this one comes. */}
      {mayFollow || isFitted || !hasRoomToReturn ? null : <View style={styles.free} />}
    </View>
  )
}

interface ControlProps {
  label: string
  icon: GlyphName
  color?: string
  onPress: () => void
}

const Control = ({ label, icon, color = palette.text, onPress }: ControlProps) => (
  <Tappable aria-label={label} onPress={onPress} style={styles.button}>
    <Glyph name={icon} size={20} color={color} />
  </Tappable>
)

const styles = StyleSheet.create({
  column: { position: 'absolute', right: 12, bottom: BELOW, gap: GAP, pointerEvents: 'box-none' },
  free: { width: KEY, height: KEY },
  button: { width: KEY, height: KEY, alignItems: 'center', justifyContent: 'center', borderRadius: 14, ...CARD },
})
