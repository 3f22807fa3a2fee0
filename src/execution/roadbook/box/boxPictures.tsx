import { useState } from 'react'
import { StyleSheet } from 'react-native'
import { RoadbookPicture } from '@/events/roadbook/RoadbookPicture'
import type { RoadbookItem } from '@/events/roadbook/roadbookDocument'
import { buildTulipSvg, resolveTurnAngle } from './tulipDrawing'

/** The way through a box: the organiser's drawing, or one made from the turn. */
export function Tulip({ item }: { item: RoadbookItem }) {
  const { tulipImageSvgXml: svgXml, tulipImageLocalUri, tulipImageUrl } = item
  const [hasFailed, setFailed] = useState(false)
  const hasPicture = svgXml || tulipImageLocalUri || tulipImageUrl
  if (!hasPicture || hasFailed) {
    return <RoadbookPicture svgXml={buildTulipSvg(resolveTurnAngle(item))} style={styles.tulip} />
  }
  const addresses = svgXml ? null : { localUri: tulipImageLocalUri, url: tulipImageUrl }
  return <RoadbookPicture svgXml={svgXml} {...addresses} style={styles.tulip} onError={() => setFailed(true)} />
}

/** Stays empty when it can't be shown. */
export function NotesImage({ item, size }: { item: RoadbookItem; size: number }) {
  const { notesImageSvgXml: svgXml, notesImageLocalUri, notesImageUrl } = item
  const addresses = svgXml ? null : { localUri: notesImageLocalUri, url: notesImageUrl }
  return <RoadbookPicture svgXml={svgXml} {...addresses} style={{ width: '100%', height: size }} />
}

const styles = StyleSheet.create({ tulip: { width: '92%', height: '92%' } })
