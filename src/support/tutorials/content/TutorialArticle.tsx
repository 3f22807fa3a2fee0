/*
 * Renders a tutorial's Markdown text as native views. parseMaterialMarkdown splits the body into
 * blocks, and each is drawn by its type, with lists as what remains after the other checks. Runs
 * draws paragraphs and list items with their bold parts, while a heading shows its text as it is.
 */
import { useMemo, useState } from 'react'
import { Image, StyleSheet, Text, View } from 'react-native'
import { palette } from '@/ui/theme'
import { parseMaterialMarkdown, splitBold } from './articleBlocks'

/**
 * For levels 1 to 3; a deeper one gets 15.5 as well.
 */
const HEADING_SIZES = [20, 17, 15.5]

export function TutorialArticle({ body }: { body: string }) {
  const blocks = useMemo(() => parseMaterialMarkdown(body), [body])
  // Object.entries gives positions as strings, which do as keys, but the list numbers need Number
  // first: '0' + 1 would be '01'.
  return (
    <View style={styles.article}>
      {Object.entries(blocks).map(([key, block]) => {
        if (block.type === 'image') return <Picture key={key} {...block} />
        if (block.type === 'paragraph') return <Runs key={key} text={block.text} />
        if (block.type === 'heading') {
          // Level 2 gives 17 and a line height of 23.8. It is announced one level lower, as 3,
          // which leaves level 1 to what stands above the article.
          const fontSize = HEADING_SIZES[block.level - 1] ?? 15.5
          return (
            <Text
              key={key}
              role="heading"
              aria-level={block.level + 1}
              style={[styles.heading, { fontSize, lineHeight: fontSize * 1.4 }]}
            >
              {block.text}
            </Text>
          )
        }
        return (
          <View key={key} role="list" style={styles.list}>
            {Object.entries(block.items).map(([place, item]) => (
              <View key={place} role="listitem" style={styles.item}>
                <Text style={styles.marker}>{block.ordered ? `${Number(place) + 1}.` : '•'}</Text>
                <View style={styles.itemText}>
                  <Runs text={item} />
                </View>
              </View>
            ))}
          </View>
        )
      })}
    </View>
  )
}

/**
 * The inner texts flow within the outer one and inherit its size, so bold sets only weight and
 * colour.
 */
const Runs = ({ text }: { text: string }) => (
  <Text style={styles.text}>
    {Object.entries(splitBold(text)).map(([place, run]) => (
      <Text key={place} style={run.bold && styles.bold}>
        {run.text}
      </Text>
    ))}
  </Text>
)

/** Takes the picture's own shape once that is known. */
function Picture({ alt, url }: { alt: string; url: string }) {
  // Holds the place until the picture has loaded, as a full width without a ratio would leave it
  // no height. A picture of 1200 by 600 then sets 2; where the size can't be read or a side is 0,
  // 4 / 3 stays.
  const [aspectRatio, setRatio] = useState(4 / 3)
  return (
    <Image
      source={{ uri: url }}
      role="img"
      aria-label={alt || '图片'}
      resizeMode="contain"
      onLoad={() =>
        Image.getSize(
          url,
          (width, height) => width > 0 && height > 0 && setRatio(width / height),
          () => {},
        )
      }
      style={[styles.picture, { aspectRatio }]}
    />
  )
}

const styles = StyleSheet.create({
  article: { gap: 12 },
  heading: { marginTop: 6, fontWeight: '800', color: palette.text },
  text: { fontSize: 15, lineHeight: 25, color: palette.textSoft },
  bold: { fontWeight: '700', color: palette.text },
  list: { gap: 6 },
  item: { flexDirection: 'row', gap: 8 },
  marker: { minWidth: 18, fontSize: 15, lineHeight: 25, color: palette.accentText },
  itemText: { flex: 1 },
  picture: { width: '100%', borderRadius: 12, backgroundColor: palette.surfaceRaised },
})
