/*
 * Draws the blocks of a policy document as native views, with the block's type choosing the
 * layout. Inline runs become nested texts, bold or tappable as marked, and a table is first turned
 * into one card per row. Nothing here keeps state, so what is shown follows from the blocks alone.
 */
import { StyleSheet, Text, View } from 'react-native'
import { openInAppBrowser, openLink } from '@/platform/otherApps/links'
import { palette } from '@/ui/theme'
import { type PolicyBlock, type PolicyRun, type PolicyTable, tableCards } from './policyDocument'

// The blocks of a fixed document never move, so their places serve as keys.

function openRun(href: string): void {
  // Web addresses open inside the app, whatever the case of their scheme; others, such as tel: and
  // mailto:, go to openLink.
  const open = /^https?:/i.test(href) ? openInAppBrowser : openLink
  // Nobody awaits a tap, so a failed opening is dropped here and would otherwise be an unhandled
  // rejection.
  open(href).catch(() => {})
}

/**
 * Returns bare texts without a wrapper. Callers place them inside a Text, where they flow on as
 * one paragraph. A run without href gets neither the link role nor a press handler.
 */
function Runs({ runs }: { runs: PolicyRun[] }) {
  return runs.map(({ text, bold, href }, i) => (
    <Text
      // biome-ignore lint/suspicious/noArrayIndexKey: see above
      key={i}
      style={[bold && styles.bold, href !== undefined && styles.link]}
      {...(href !== undefined && { accessibilityRole: 'link', onPress: () => openRun(href) })}
    >
      {text}
    </Text>
  ))
}

/**
 * The first cell of a row becomes the bold title, the others follow under their column's label.
 * Blank cells have already been left out by tableCards.
 */
function Table({ block }: { block: PolicyTable }) {
  return (
    <View style={styles.table}>
      {tableCards(block).map(({ title, fields }, i) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: see above
        <View key={i} style={styles.card}>
          <Text style={[styles.text, styles.bold]}>
            <Runs runs={title} />
          </Text>
          {fields.map(({ label, runs }) => (
            <View key={label}>
              <Text style={styles.label}>{label}</Text>
              <Text style={styles.text}>
                <Runs runs={runs} />
              </Text>
            </View>
          ))}
        </View>
      ))}
    </View>
  )
}

function Block({ block }: { block: PolicyBlock }) {
  switch (block.type) {
    case 'h2':
    case 'h3':
      // The block's type also names the style, so the keys h2 and h3 in the styles must match the
      // types.
      return (
        <Text accessibilityRole="header" aria-level={block.type === 'h2' ? 2 : 3} style={styles[block.type]}>
          {block.text}
        </Text>
      )
    case 'p':
      return (
        <Text style={styles.text}>
          <Runs runs={block.runs} />
        </Text>
      )
    case 'ul':
      return (
        <View style={styles.list}>
          {block.items.map((runs, i) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: see above
            <View key={i} style={styles.item}>
              <Text style={styles.text}>•</Text>
              <Text style={[styles.text, styles.itemText]}>
                <Runs runs={runs} />
              </Text>
            </View>
          ))}
        </View>
      )
    case 'table':
      return <Table block={block} />
    default:
      return null
  }
}

/**
 * The blocks come out as siblings without a container, so the space between them is up to the
 * parent.
 */
export const PolicyBlocks = ({ blocks }: { blocks: PolicyBlock[] }) =>
  // biome-ignore lint/suspicious/noArrayIndexKey: see above
  blocks.map((block, i) => <Block key={i} block={block} />)

/**
 * In a list item, itemText takes the width left beside the bullet, so wrapped lines stay clear of
 * it.
 */
const styles = StyleSheet.create({
  h2: { marginTop: 20, color: palette.text, fontSize: 16.5, lineHeight: 25, fontWeight: '800' },
  h3: { marginTop: 14, color: palette.text, fontSize: 14.5, lineHeight: 22, fontWeight: '800' },
  text: { color: palette.textSoft, fontSize: 14, lineHeight: 23 },
  bold: { color: palette.text, fontWeight: '700' },
  link: { color: palette.accentText, textDecorationLine: 'underline' },
  list: { gap: 6 },
  item: { flexDirection: 'row', gap: 8 },
  itemText: { flex: 1 },
  table: { gap: 10 },
  card: { gap: 8, padding: 14, borderRadius: 14, backgroundColor: palette.surfaceRaised },
  label: { color: palette.textMuted, fontSize: 12, lineHeight: 18 },
})
