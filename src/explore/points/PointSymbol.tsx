/*
 * Draws a point's round marker in layers: a coloured disc with optional rings, the symbol's
 * picture on it, and a star at the corner for a compulsory check-in. When there is no symbol, or
 * its picture reports an error, a neutral disc with a location pin takes its place. All measures
 * derive from one size, so the marker can be used at different scales.
 */
import { memo, useState } from 'react'
import { StyleSheet, Text, View } from 'react-native'
import { SvgPicture } from '@/platform/pictures/SvgPicture'
import { Glyph } from '@/ui/Glyph'
import { palette } from '@/ui/screenKit'
import type { PointSymbolArt } from './pointRecords'
import { symbolLook, symbolXml } from './pointTexts'

interface PointSymbolProps {
  size: number
  symbol: PointSymbolArt | null
  required?: boolean
}

/** The round marker of a point, with a star where a check-in is compulsory. */
export const PointSymbol = memo(function PointSymbol({ size, symbol, required = false }: PointSymbolProps) {
  // Holds the symbol that failed and not just a yes or no: when the marker gets a different symbol
  // object, that one is tried without a reset.
  const [failed, setFailed] = useState<PointSymbolArt | null>(null)
  return (
    <View style={{ width: size, height: size }}>
      {symbol && symbol !== failed ? (
        <Art size={size} symbol={symbol} required={required} onError={() => setFailed(symbol)} />
      ) : (
        <Unknown size={size} required={required} />
      )}
      {required ? <Star size={size} /> : null}
    </View>
  )
})

const disc = (size: number) => ({ width: size, height: size, borderRadius: size / 2 })

interface ArtProps {
  size: number
  symbol: PointSymbolArt
  required: boolean
  /** It can't be drawn. */
  onError: () => void
}

function Art({ size, symbol, required, onError }: ArtProps) {
  // A border has to be a six-digit hex colour, since the inner ring appends AA to it for about two
  // thirds opacity. Without a border both rings are left out.
  const { background, border, glyphColor, glyphScale } = symbolLook(symbol)
  const side = Math.round(size * glyphScale)
  // Distance of the dashed ring from the disc's edge: 2.25 at size 30.
  const inset = size * 0.075
  return (
    <View style={[styles.disc, disc(size), { backgroundColor: background }, required && styles.required]}>
      {border ? (
        <>
          <View style={[styles.ring, { borderRadius: size / 2, borderColor: border }]} />
          <View
            style={[
              styles.innerRing,
              { top: inset, right: inset, bottom: inset, left: inset },
              { borderRadius: size / 2, borderColor: `${border}AA` },
            ]}
          />
        </>
      ) : null}
      <SvgPicture xml={symbolXml(symbol, glyphColor)} size={side} onError={onError} />
    </View>
  )
}

/**
 * The white border of a required point comes last in the list and so replaces the thin grey one.
 */
const Unknown = ({ size, required }: { size: number; required: boolean }) => (
  <View style={[styles.disc, styles.unknown, disc(size), required && styles.required]}>
    <Glyph name="location-sharp" size={size * 0.55} color={palette.textMuted} />
  </View>
)

function Star({ size }: { size: number }) {
  // Lower limits keep the star legible on small markers. At size 30 it is 13.2 wide with 8.1 type;
  // at size 20 the shares would be 8.8 and 5.4, so 13 and 8 apply.
  const side = Math.max(13, size * 0.44)
  const fontSize = Math.max(8, size * 0.27)
  return (
    <View style={[styles.star, disc(side)]}>
      <Text aria-hidden style={{ fontSize, lineHeight: fontSize * 1.2, fontWeight: '900', color: '#FFFFFF' }}>
        ★
      </Text>
    </View>
  )
}

/**
 * The negative offsets let the star hang 4 over the marker's corner, outside its box; a parent
 * that clips would cut it off.
 */
const styles = StyleSheet.create({
  disc: { alignItems: 'center', justifyContent: 'center' },
  required: { borderWidth: 2, borderColor: '#FFFFFF' },
  unknown: { borderWidth: 1, borderColor: palette.border, backgroundColor: palette.surfaceRaised },
  ring: { ...StyleSheet.absoluteFill, borderWidth: 1.5 },
  innerRing: { position: 'absolute', borderWidth: 1, borderStyle: 'dashed' },
  star: {
    position: 'absolute',
    right: -4,
    bottom: -4,
    alignItems: 'center',
    justifyContent: 'center',
    borderWidth: 1.5,
    borderColor: palette.bg,
    backgroundColor: '#F2A900',
  },
})
