/*
 * Shows up to two drawings of a roadbook box on white paper, and puts a text in place of one that
 * fails to load. Each drawing remembers its own failure, so one can be missing while the other is
 * shown. That memory ends when the drawing's key changes, which happens when its local file does.
 */
import { useState } from 'react'
import { StyleSheet, Text, View } from 'react-native'
import { RoadbookPicture } from '@/events/roadbook/RoadbookPicture'
import type { RoadbookItem } from '@/events/roadbook/roadbookDocument'
import { palette } from '@/ui/screenKit'

/** A box's drawings, side by side: where to turn, and what to mind there. */
export function BoxPictures({ item }: { item: RoadbookItem }) {
  const { tulipImageSvgXml, tulipImageLocalUri, tulipImageUrl } = item
  const { notesImageSvgXml, notesImageLocalUri, notesImageUrl } = item
  // The url decides whether a drawing exists at all; SVG text or a local file without one is not
  // drawn. The same test in Picture covers a box that has just one of the two.
  if (!tulipImageUrl && !notesImageUrl) return null
  // A new key forgets that the picture was missing: it may have been downloaded since.
  return (
    <View style={styles.row}>
      <Picture
        key={`tulip ${tulipImageLocalUri}`}
        name="路线图"
        svgXml={tulipImageSvgXml}
        localUri={tulipImageLocalUri}
        url={tulipImageUrl}
      />
      <Picture
        key={`notes ${notesImageLocalUri}`}
        name="备注图"
        svgXml={notesImageSvgXml}
        localUri={notesImageLocalUri}
        url={notesImageUrl}
      />
    </View>
  )
}

/**
 * The name does double duty: it is the accessibility label of the drawing and the first line of
 * the text shown when it is missing.
 */
interface PictureProps {
  name: string
  svgXml?: string | null
  localUri?: string | null
  url: string | null
}

function Picture({ name, svgXml, localUri, url }: PictureProps) {
  // Nothing here sets this back to false. A new local file changes the key in BoxPictures, which
  // mounts a fresh Picture that tries again; a new url alone does not.
  const [missing, setMissing] = useState(false)
  if (!url) return null
  return (
    <View style={styles.paper}>
      {missing ? (
        <Text style={styles.missing}>{`${name}\n不在手机上`}</Text>
      ) : (
        <RoadbookPicture
          svgXml={svgXml}
          localUri={localUri}
          url={url}
          accessibilityLabel={name}
          style={styles.picture}
          onError={() => setMissing(true)}
        />
      )}
    </View>
  )
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', gap: 8 },
  // The drawings are made for white paper, in both themes.
  paper: {
    width: '48%',
    maxWidth: 200,
    aspectRatio: 1.2,
    justifyContent: 'center',
    padding: 6,
    borderRadius: 10,
    borderWidth: 1,
    borderColor: palette.border,
    backgroundColor: '#FFFFFF',
  },
  picture: { flex: 1 },
  missing: { textAlign: 'center', fontSize: 12, lineHeight: 18, color: '#6B665C' },
})
