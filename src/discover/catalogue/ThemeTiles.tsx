/*
 * Draws a wrapping grid of picture tiles, one for each card passed in, and hands the pressed
 * card's activity type back to the caller. It holds no state and filters nothing. The activity
 * type is also the React key, so the caller must pass at most one card of a type.
 */
import { Image, StyleSheet, Text, View } from 'react-native'
import type { ExploreActivityCard } from '@/explore/catalogue/activityRecords'
import { Tappable } from '@/ui/Tappable'
import { palette } from '@/ui/theme'

interface ThemeTilesProps {
  themes: ExploreActivityCard[]
  onPress: (activityType: string) => void
}

/**
 * Later children lie on top: the shade darkens the picture, and the white label stands above both.
 * Without a picture the shade covers the tile's raised surface colour.
 */
export const ThemeTiles = ({ themes, onPress }: ThemeTilesProps) => (
  <View style={styles.tiles}>
    {themes.map(({ activityType, activityTypeLabel, coverThumbUrl }) => (
      <Tappable key={activityType} onPress={() => onPress(activityType)} style={styles.tile} dim={0.85}>
        {coverThumbUrl ? (
          <Image aria-hidden source={{ uri: coverThumbUrl }} resizeMode="cover" style={styles.picture} />
        ) : null}
        <View style={styles.shade} />
        <Text style={styles.label}>{activityTypeLabel}</Text>
      </Tappable>
    ))}
  </View>
)

/**
 * Two tiles of 47% and the gap fit in a row but three do not; growth lets an odd last tile fill
 * its row.
 */
const styles = StyleSheet.create({
  tiles: { flexDirection: 'row', flexWrap: 'wrap', gap: 10 },
  tile: {
    flexBasis: '47%',
    flexGrow: 1,
    height: 84,
    justifyContent: 'flex-end',
    padding: 12,
    overflow: 'hidden',
    borderRadius: 16,
    backgroundColor: palette.surfaceRaised,
  },
  picture: { ...StyleSheet.absoluteFill, width: '100%', height: '100%' },
  shade: { ...StyleSheet.absoluteFill, backgroundColor: 'rgba(11, 11, 11, 0.42)' },
  label: { fontSize: 15, lineHeight: 21, fontWeight: '800', color: '#FFFFFF' },
})
