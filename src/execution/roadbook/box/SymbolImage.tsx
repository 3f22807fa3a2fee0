/*
 * Draws one roadbook symbol in a square, with its letters in a disc until useBoxPicture reports
 * the picture as shown. A picture that isn't stored yet is mounted unseen meanwhile, because its
 * own load or error event settles which of the two stays.
 */
import { memo } from 'react'
import { StyleSheet, View } from 'react-native'
import { FixedText } from '@/ui/FixedText'
import type { SymbolPlacement } from '../symbols'
import { useBoxPicture } from './boxPictures'

interface Props {
  placement: SymbolPlacement
  size: number
}

/** A symbol of the roadbook; one whose picture can't be had shows its letters. */
export const SymbolImage = memo(function SymbolImage({ placement, size }: Props) {
  const { iconUrl, abbreviation, iconCode, name } = placement
  const { isShown, draw } = useBoxPicture({ localUri: iconUrl })
  // A size of 32.76 becomes 33; its letters would be 6.6 high and are raised to 7.
  const side = Math.round(size)
  const frame = { width: side, height: side }
  return (
    <View role="img" accessibilityLabel={name} style={frame}>
      {!isShown && (
        <View style={[styles.disc, frame, { borderRadius: side / 2 }]}>
          <FixedText
            numberOfLines={1}
            style={[styles.letters, { fontSize: Math.max(7, 0.2 * side), lineHeight: Math.max(7, 0.2 * side) * 1.3 }]}
          >
            {(abbreviation || iconCode).toUpperCase()}
          </FixedText>
        </View>
      )}
      {draw(frame)}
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
