import { StyleSheet } from 'react-native'
import { RoadbookPicture } from '@/events/roadbook/RoadbookPicture'
import type { RoadbookItem } from '@/events/roadbook/roadbookDocument'
import { buildTulipSvg, resolveTurnAngle } from './tulipDrawing'
import { useBoxPicture } from './useBoxPicture'

/** The way through a box: the organiser's drawing, or one made from the turn. */
export function Tulip({ item }: { item: RoadbookItem }) {
  const { tulipImageSvgXml: svgXml, tulipImageLocalUri, tulipImageUrl } = item
  const addresses = svgXml ? { svgXml } : { localUri: tulipImageLocalUri, url: tulipImageUrl }
  const { isShown, isTried, ...events } = useBoxPicture(addresses)
  return (
    <>
      {!isShown && <RoadbookPicture svgXml={buildTulipSvg(resolveTurnAngle(item))} style={styles.tulip} />}
      {isTried && <RoadbookPicture {...addresses} {...events} style={[styles.tulip, !isShown && styles.onItsWay]} />}
    </>
  )
}

/** What the organiser drew beside a box. Its words stand there until this one can be shown. */
export function useNotesPicture(item: RoadbookItem) {
  const { notesImageSvgXml: svgXml, notesImageLocalUri, notesImageUrl } = item
  const addresses = svgXml ? { svgXml } : { localUri: notesImageLocalUri, url: notesImageUrl }
  const { isShown, isTried, ...events } = useBoxPicture(addresses)
  const draw = (height: number) =>
    isTried && (
      <RoadbookPicture {...addresses} {...events} style={[{ width: '100%', height }, !isShown && styles.onItsWay]} />
    )
  return { isShown, draw }
}

const styles = StyleSheet.create({
  tulip: { width: '92%', height: '92%' },
  onItsWay: { position: 'absolute', opacity: 0 },
})
