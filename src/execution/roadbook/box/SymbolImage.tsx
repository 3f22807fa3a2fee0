import { memo, useState } from 'react'
import { StyleSheet, Text, View } from 'react-native'
import { RoadbookPicture } from '@/events/roadbook/RoadbookPicture'
import type { SymbolPlacement } from '../symbols'

interface Props {
  placement: SymbolPlacement
  size: number
}

/** A symbol of the roadbook; one whose picture can't be had shows its letters. */
export const SymbolImage = memo(function SymbolImage({ placement, size }: Props) {
  const { iconUrl, abbreviation, iconCode, name } = placement
  const [failedUrl, setFailedUrl] = useState<string | null>(null)
  const side = Math.round(size)
  if (iconUrl && failedUrl !== iconUrl) {
    return (
      <RoadbookPicture
        localUri={iconUrl}
        style={{ width: side, height: side }}
        accessibilityLabel={name}
        onError={() => setFailedUrl(iconUrl)}
      />
    )
  }
  return (
    <View
      role="img"
      accessibilityLabel={name}
      style={[styles.disc, { width: side, height: side, borderRadius: side / 2 }]}
    >
      <Text
        numberOfLines={1}
        allowFontScaling={false}
        style={[styles.letters, { fontSize: Math.max(7, 0.2 * side), lineHeight: Math.max(7, 0.2 * side) * 1.3 }]}
      >
        {(abbreviation || iconCode).toUpperCase()}
      </Text>
    </View>
  )
})

const styles = StyleSheet.create({
  disc: {
    alignItems: 'center',
    justifyContent: 'center',
    borderWidth: 2,
    borderColor: '#111111',
    backgroundColor: '#FFFFFF',
  },
  letters: { color: '#111111', fontWeight: '800' },
})
