/*
 * Draws one block of a story by its type and, while editing, the tools to move, delete, hide or
 * insert around it. A section holds no text of its own: every tool hands a function from old list
 * to new list to the shared edits object, and the changed block comes back as a prop. Passing null
 * for edits turns the same code into the read view. Memoizing the section keeps typing cheap,
 * which works only while the props of untouched blocks stay identical.
 */
import { memo } from 'react'
import { StyleSheet, Text, View } from 'react-native'
import { Glyph } from '@/ui/Glyph'
import { palette } from '@/ui/theme'
import { ServerPicture } from '../../ServerPicture'
import type { StoryPhoto } from '../storyRecords'
import { BlockButton, HiddenSwitch, InsertBar } from './blockTools'
import { StatTiles } from './StatTiles'
import { StoryCover } from './StoryCover'
import type { StoryBlock } from './storyBlocks'
import {
  insertAfter,
  isEditableBlock,
  moveBlock,
  newBlockId,
  removeBlock,
  TEXT_LIMITS,
  toggleHidden,
  updateBlock,
} from './storyEditing'
import { WritableText } from './WritableText'

/** What the tools of a block do. The same for as long as the story is shown. */
export interface BlockEdits {
  /**
   * Takes a function and not a finished list, since a section that was not redrawn would hold an
   * old one. StoryBlocksView applies it to the latest list and stores the result at once, so two
   * changes before the next render build on each other.
   */
  change(next: (blocks: StoryBlock[]) => StoryBlock[]): void
  /**
   * The anchor is the block whose insert bar was pressed.
   */
  insertPhotos(anchorId: string): void
}

interface StorySectionProps {
  block: StoryBlock
  /** The cover shows its outline. */
  route: Extract<StoryBlock, { type: 'route' }> | undefined
  /** The picture of a photo block. */
  photo: StoryPhoto | undefined
  accessToken: string
  /** Null while the story is read. */
  edits: BlockEdits | null
  /**
   * Worked out by the parent, because a section does not know its neighbours. As plain booleans
   * they let the memo skip sections whose position limits did not change.
   */
  canMoveUp: boolean
  canMoveDown: boolean
  hasInsertBar: boolean
}

/** A block with its tools. In a long story each key draws only the block that is typed into. */
export const StorySection = memo(function StorySection(props: StorySectionProps) {
  const { block, edits, canMoveUp, canMoveDown, hasInsertBar } = props
  // The tools below carry the id and not an index, so they still hit the right block after others
  // have moved.
  const { id } = block
  return (
    <View style={styles.section}>
      <Content {...props} />
      {edits && isEditableBlock(block) ? (
        <View style={styles.tools}>
          <BlockButton
            icon="arrow-up"
            label="上移"
            disabled={!canMoveUp}
            onPress={() => edits.change((blocks) => moveBlock(blocks, id, -1))}
          />
          <BlockButton
            icon="arrow-down"
            label="下移"
            disabled={!canMoveDown}
            onPress={() => edits.change((blocks) => moveBlock(blocks, id, 1))}
          />
          <BlockButton
            icon="trash-outline"
            label="删除"
            danger
            onPress={() => edits.change((blocks) => removeBlock(blocks, id))}
          />
        </View>
      ) : null}
      {edits && hasInsertBar ? (
        <InsertBar
          onPhoto={() => edits.insertPhotos(id)}
          onText={(kind) =>
            edits.change((blocks) => insertAfter(blocks, id, [{ id: newBlockId(), type: kind, text: '' }]))
          }
        />
      ) : null}
    </View>
  )
})

/**
 * Gets all props of the section, but route is set for the cover alone and photo for photo blocks
 * alone.
 */
function Content({ block, route, photo, accessToken, edits }: StorySectionProps) {
  const { id, type } = block
  // Gives null while reading, which is how the texts below know to draw themselves as plain text.
  // Otherwise it returns a handler that changes just the named field of this block.
  const write = (text: keyof Parameters<typeof updateBlock>[2]) =>
    edits && ((typed: string) => edits.change((blocks) => updateBlock(blocks, id, { [text]: typed })))
  const toggle = () => edits?.change((blocks) => toggleHidden(blocks, id))
  switch (type) {
    case 'cover':
      return <StoryCover cover={block} route={route} write={write} />
    // While editing, the switch stays even when the numbers are hidden; without it they could not
    // be brought back.
    case 'stats':
      return (
        <>
          {edits ? <HiddenSwitch label="显示成绩数字" hidden={block.hidden} onToggle={toggle} /> : null}
          {!block.hidden && block.items.length > 0 ? <StatTiles items={block.items} /> : null}
        </>
      )
    case 'route':
      // The outline itself is drawn by the cover, so in the read view this block has nothing to
      // show.
      return edits ? <HiddenSwitch label="封面显示路线剪影" hidden={block.hidden} onToggle={toggle} /> : null
    // The caption differs only in style between the two views; an empty one takes no space when
    // read.
    case 'photo':
      return (
        <>
          <StoryImage photo={photo} accessToken={accessToken} />
          <WritableText
            oneLine
            label="图片说明"
            value={block.caption}
            maxLength={TEXT_LIMITS.caption}
            placeholder="写一句说明（可以不写）"
            onChange={write('caption')}
            style={edits ? styles.captionInput : styles.caption}
          />
        </>
      )
    case 'brand_end':
      return (
        <View style={styles.brand}>
          <Text style={styles.brandLine}>{block.line}</Text>
          <Text style={styles.small}>{block.slogan}</Text>
          <Text style={styles.small}>{block.aiMark}</Text>
        </View>
      )
    // Heading, paragraph and quote are left here. Their type is the key into INPUTS, TEXT_LIMITS
    // and the styles, so a new kind of text needs an entry in each. The quotation marks are added
    // for reading only; in the input they would be saved as part of the text.
    default:
      return (
        <WritableText
          {...INPUTS[type]}
          oneLine={type === 'heading'}
          value={type === 'quote' && !edits ? `“${block.text}”` : block.text}
          maxLength={TEXT_LIMITS[type]}
          onChange={write('text')}
          style={[styles[type], edits && type === 'paragraph' && styles.paragraphInput]}
        >
          {type === 'heading' ? <Heading text={block.text} /> : null}
        </WritableText>
      )
  }
}

/**
 * The placeholders and accessible labels of the inputs, keyed by block type.
 */
const INPUTS = {
  heading: { label: '小标题', placeholder: '小标题' },
  paragraph: { label: '段落', placeholder: '写点什么…' },
  quote: { label: '收尾', placeholder: '收尾的一句话' },
}

/**
 * Replaces the plain text of a heading in the read view. For the other types null is passed, and
 * WritableText falls back to its own text.
 */
const Heading = ({ text }: { text: string }) => (
  <View style={styles.headingRow}>
    <View style={styles.bar} />
    <Text role="heading" aria-level={2} style={styles.heading}>
      {text}
    </Text>
  </View>
)

/**
 * Used when the size of a picture is unknown or zero, so the frame never gets an invalid ratio.
 */
const PLAIN_RATIO = 16 / 9

/** @public */
export function StoryImage({ photo, accessToken }: { photo: StoryPhoto | undefined; accessToken: string }) {
  // A picture of 1200 by 800 gives 1.5. The frame has its height from this ratio, so the text
  // below does not jump when the picture arrives.
  const aspectRatio = photo?.width && photo.height ? photo.width / photo.height : PLAIN_RATIO
  const missing = (
    <View style={styles.missing}>
      <Glyph name="image-outline" size={26} color={palette.textMuted} />
      <Text style={styles.small}>图片暂时打不开</Text>
    </View>
  )
  // The same placeholder serves both cases: drawn directly without a photo record, and handed to
  // ServerPicture with one.
  return (
    <View style={[styles.image, { aspectRatio }]}>
      {photo ? <ServerPicture {...photo} accessToken={accessToken} missing={missing} /> : missing}
    </View>
  )
}

/**
 * The names heading, paragraph and quote must match the block types, as they are looked up by
 * type.
 */
const styles = StyleSheet.create({
  section: { gap: 10 },
  tools: { flexDirection: 'row', marginTop: -6 },
  headingRow: { flexDirection: 'row', alignItems: 'center', gap: 9, marginTop: 8 },
  bar: { width: 4, height: 18, borderRadius: 2, backgroundColor: palette.accent },
  heading: { flexShrink: 1, fontSize: 19, lineHeight: 27, fontWeight: '800', color: palette.text },
  paragraph: { fontSize: 16.5, lineHeight: 30, color: palette.text },
  paragraphInput: { minHeight: 88 },
  quote: {
    paddingVertical: 10,
    textAlign: 'center',
    fontSize: 18,
    lineHeight: 30,
    fontWeight: '600',
    color: palette.accentText,
  },
  image: { width: '100%', overflow: 'hidden', borderRadius: 16, backgroundColor: palette.surfaceRaised },
  missing: { flex: 1, alignItems: 'center', justifyContent: 'center', gap: 6 },
  caption: { textAlign: 'center', fontSize: 13, lineHeight: 19, color: palette.textMuted },
  captionInput: { fontSize: 14, color: palette.text },
  brand: {
    alignItems: 'center',
    gap: 3,
    marginTop: 12,
    paddingTop: 18,
    borderTopWidth: 1,
    borderTopColor: palette.border,
  },
  brandLine: { textAlign: 'center', fontSize: 14, lineHeight: 20, fontWeight: '700', color: palette.textSoft },
  small: { textAlign: 'center', fontSize: 12.5, lineHeight: 18, color: palette.textMuted },
})
