import { useState } from 'react'
import { type StyleProp, StyleSheet, type ViewStyle } from 'react-native'
import { RoadbookPicture } from '@/events/roadbook/RoadbookPicture'
import type { RoadbookItem } from '@/events/roadbook/roadbookDocument'
import { isStoredPicture } from '@/events/roadbook/roadbookPaths'
import { buildTulipSvg, resolveTurnAngle } from './tulipDrawing'

interface Addresses {
  svgXml?: string | null
  localUri?: string | null
  url?: string | null
}

/**
 * Whether a picture of a box stands there. One that has to come over the air counts as missing until it has come: in
 * weak signal that takes minutes, and the driver needs what stands in for it now.
 */
export function useBoxPicture(addresses: Addresses) {
  const { svgXml, localUri, url } = addresses
  const address = svgXml || localUri || url || null
  const [seen, setSeen] = useState<{ address: string | null; isHere: boolean } | null>(null)
  const isHere = seen?.address === address ? seen.isHere : null
  const isShown = address !== null && (isHere ?? (!!svgXml || isStoredPicture(localUri ?? '')))
  const draw = (style: StyleProp<ViewStyle>) =>
    address !== null &&
    isHere !== false && (
      <RoadbookPicture
        {...addresses}
        style={[style, !isShown && styles.onItsWay]}
        onLoad={() => setSeen({ address, isHere: true })}
        onError={() => setSeen({ address, isHere: false })}
      />
    )
  return { isShown, draw }
}

/** The way through a box: the organiser's drawing, or one made from the turn. */
export function Tulip({ item }: { item: RoadbookItem }) {
  const { tulipImageSvgXml: svgXml, tulipImageLocalUri: localUri, tulipImageUrl: url } = item
  const { isShown, draw } = useBoxPicture(svgXml ? { svgXml } : { localUri, url })
  return (
    <>
      {!isShown && <RoadbookPicture svgXml={buildTulipSvg(resolveTurnAngle(item))} style={styles.tulip} />}
      {draw(styles.tulip)}
    </>
  )
}

const styles = StyleSheet.create({
  tulip: { width: '92%', height: '92%' },
  onItsWay: { position: 'absolute', opacity: 0 },
})
