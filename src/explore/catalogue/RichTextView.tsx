/*
 * Draws a ProseMirror document, received as unknown JSON, with native views. Block nodes are
 * chosen by type, and quotes and list items lead back into the same block step, so they can nest
 * as deep as the document does; inline nodes end the path as text. Pictures are not in the
 * document itself: their nodes carry an id that is looked up in the image map, which is why the
 * map is handed down through every block step.
 */
import { Fragment, type ReactNode } from 'react'
import { Image, StyleSheet, Text, View } from 'react-native'
import { type Fields, fieldsOf, listOf, numberOrNull, plainText, recordsOf } from '@/server/readers'
import { palette } from '@/ui/screenKit'
import type { RouteImage } from './routeRecords'

interface RichTextViewProps {
  /** A ProseMirror document, as the server sent it. */
  doc: unknown
  /**
   * Keyed by the mediaId in the attrs of an image node. An id with no entry here draws nothing.
   */
  images: Readonly<Record<string, RouteImage>>
}

/** The children of a node; whatever else stands among them is left out. */
const nodesOf = (node: unknown): Fields[] => recordsOf(fieldsOf(node).content)

/**
 * Lets a caller leave out the heading around an empty document. It counts nodes, not words, so a
 * document with a single empty paragraph still gives true.
 */
export const hasRichText = (doc: unknown): boolean => nodesOf(doc).length > 0

export const RichTextView = ({ doc, images }: RichTextViewProps) =>
  hasRichText(doc) ? <View style={styles.blocks}>{blocks(nodesOf(doc), images)}</View> : null

type Images = RichTextViewProps['images']

/**
 * The key sits on a Fragment because a block may turn out to be one view, an array of list rows or
 * null.
 */
const blocks = (nodes: readonly Fields[], images: Images): ReactNode[] =>
  // biome-ignore lint/suspicious/noArrayIndexKey: the document never changes, and its nodes have no names.
  nodes.map((node, index) => <Fragment key={index}>{block(node, images)}</Fragment>)

function block(node: Fields, images: Images): ReactNode {
  const attrs = fieldsOf(node.attrs)
  switch (node.type) {
    case 'paragraph':
      return <Text style={styles.paragraph}>{inline(node)}</Text>
    // Only the number 3 as level gets the small style; any other level, or none, gets the larger
    // one. Screen readers hear level 3 in both cases.
    case 'heading':
      return (
        <Text role="heading" aria-level={3} style={attrs.level === 3 ? styles.smallHeading : styles.heading}>
          {inline(node)}
        </Text>
      )
    case 'blockquote':
      return <View style={styles.quote}>{blocks(nodesOf(node), images)}</View>
    case 'bulletList':
      return list(node, images, () => '•')
    case 'orderedList':
      // The index starts at zero, so the first item is marked "1." and the third "3.". A nested
      // list counts from 1 again.
      return list(node, images, (index) => `${index + 1}.`)
    // Object keys are strings, so a numeric mediaId of 42 has to become "42" to be found. Without
    // a match, Picture gets undefined and draws nothing.
    case 'image':
      return <Picture image={images[String(attrs.mediaId)]} />
    // An unknown block is dropped together with all its children.
    default:
      return null
  }
}

/**
 * Each child counts as an item, whatever its type. Its content goes through the block step again,
 * so a nested list lands inside the item body and is indented by it.
 */
const list = (node: Fields, images: Images, markOf: (index: number) => string) =>
  nodesOf(node).map((item, index) => (
    // biome-ignore lint/suspicious/noArrayIndexKey: as above.
    <View key={index} style={styles.item}>
      <Text style={styles.mark}>{markOf(index)}</Text>
      <View style={styles.itemBody}>{blocks(nodesOf(item), images)}</View>
    </View>
  ))

/**
 * The parts are meant to sit inside an outer Text, where they flow as one paragraph and inherit
 * its style.
 */
const inline = (node: Fields): ReactNode[] =>
  nodesOf(node).map((part, index) => {
    if (part.type === 'hardBreak') return '\n'
    const text = plainText(part.text)
    // Bold is the one mark that changes the look. Text with other marks is kept and drawn plain.
    const isBold = listOf(part.marks).some((mark) => fieldsOf(mark).type === 'bold')
    return (
      // biome-ignore lint/suspicious/noArrayIndexKey: as above.
      <Text key={index} style={isBold && styles.bold}>
        {text}
      </Text>
    )
  })

function Picture({ image }: { image: RouteImage | undefined }) {
  if (!image?.largeUrl) return null
  // Both sizes must be present and not zero to give the ratio, so 1600 by 900 gives about 1.78.
  // Otherwise 4:3 reserves the space, since a remote image has no height of its own before it
  // loads.
  const [width, height] = [numberOrNull(image.width), numberOrNull(image.height)]
  return (
    <View style={styles.figure}>
      <Image
        aria-label={image.caption ?? undefined}
        source={{ uri: image.largeUrl }}
        resizeMode="cover"
        style={[styles.picture, { aspectRatio: width && height ? width / height : 4 / 3 }]}
      />
      {image.caption ? <Text style={styles.caption}>{image.caption}</Text> : null}
    </View>
  )
}

const styles = StyleSheet.create({
  blocks: { gap: 10 },
  paragraph: { fontSize: 14.5, lineHeight: 24, color: palette.textSoft },
  heading: { marginTop: 4, fontSize: 16.5, lineHeight: 24, fontWeight: '800', color: palette.text },
  smallHeading: { marginTop: 2, fontSize: 15, lineHeight: 22, fontWeight: '800', color: palette.text },
  quote: { gap: 8, paddingLeft: 14, borderLeftWidth: 3, borderLeftColor: palette.accent },
  item: { flexDirection: 'row', gap: 8 },
  mark: { minWidth: 18, fontSize: 14.5, lineHeight: 24, fontWeight: '700', color: palette.accentText },
  itemBody: { flex: 1, gap: 6 },
  bold: { fontWeight: '800', color: palette.text },
  figure: { gap: 6 },
  picture: { width: '100%', borderRadius: 14, backgroundColor: palette.surfaceRaised },
  caption: { textAlign: 'center', fontSize: 12.5, lineHeight: 18, color: palette.textMuted },
})
