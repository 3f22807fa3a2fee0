import { StyleSheet, Text, View } from 'react-native'
import { Glyph } from '@/ui/Glyph'
import { palette } from '@/ui/theme'
import { ServerPicture } from '../../ServerPicture'
import type { StoryPhoto } from '../storyRecords'
import { BlockButton, HiddenSwitch, InsertBar } from './blockTools'
import { GrowingInput } from './GrowingInput'
import { StatTiles } from './StatTiles'
import { StoryCover } from './StoryCover'
import type { StoryBlock } from './storyBlocks'
import {
  canMove,
  insertAfter,
  isEditableBlock,
  moveBlock,
  newBlockId,
  removeBlock,
  TEXT_LIMITS,
  toggleHidden,
  updateBlock,
} from './storyEditing'

interface StoryBlocksViewProps {
  blocks: StoryBlock[]
  photos: ReadonlyMap<string, StoryPhoto>
  accessToken: string
  /** With these it can be edited. */
  editing?: { onChange: (blocks: StoryBlock[]) => void; onInsertPhotos: (anchorId: string) => void } | null
}

/** Where the fixed blocks at the beginning end; the empty text without any block. */
export function lastFixedId(blocks: readonly StoryBlock[]): string {
  const end = blocks.findIndex(({ type }) => type !== 'cover' && type !== 'stats' && type !== 'route')
  return (end < 0 ? blocks.at(-1) : blocks[Math.max(0, end - 1)])?.id ?? ''
}

/** A story as an article, or as a form in the article's shape. It keeps nothing: each change is a new list. */
export function StoryBlocksView({ blocks, photos, accessToken, editing = null }: StoryBlocksViewProps) {
  const route = blocks.find((block) => block.type === 'route')
  const leading = lastFixedId(blocks)
  const change = (next: StoryBlock[]) => editing?.onChange(next)

  function contentOf(block: StoryBlock) {
    const { id, type } = block
    const write = editing && ((texts: Parameters<typeof updateBlock>[2]) => change(updateBlock(blocks, id, texts)))
    const toggle = () => change(toggleHidden(blocks, id))
    switch (type) {
      case 'cover':
        return <StoryCover cover={block} route={route} onChange={write} />
      case 'stats':
        return (
          <>
            {editing ? <HiddenSwitch label="显示成绩数字" hidden={block.hidden} onToggle={toggle} /> : null}
            {!block.hidden && block.items.length > 0 ? <StatTiles items={block.items} /> : null}
          </>
        )
      case 'route':
        return editing ? <HiddenSwitch label="封面显示路线剪影" hidden={block.hidden} onToggle={toggle} /> : null
      case 'photo':
        return (
          <>
            <StoryImage photo={photos.get(block.photoId)} accessToken={accessToken} />
            {write ? (
              <GrowingInput
                oneLine
                label="图片说明"
                value={block.caption}
                maxLength={TEXT_LIMITS.caption}
                placeholder="写一句说明（可以不写）"
                onChange={(caption) => write({ caption })}
                style={styles.captionInput}
              />
            ) : block.caption ? (
              <Text style={styles.caption}>{block.caption}</Text>
            ) : null}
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
      default:
        return write ? (
          <GrowingInput
            {...INPUTS[type]}
            oneLine={type === 'heading'}
            value={block.text}
            maxLength={TEXT_LIMITS[type]}
            onChange={(text) => write({ text })}
            style={[styles[type], type === 'paragraph' && styles.paragraphInput]}
          />
        ) : type === 'heading' ? (
          <View style={styles.headingRow}>
            <View style={styles.bar} />
            <Text role="heading" aria-level={2} style={styles.heading}>
              {block.text}
            </Text>
          </View>
        ) : (
          <Text selectable style={styles[type]}>
            {type === 'quote' ? `“${block.text}”` : block.text}
          </Text>
        )
    }
  }

  return blocks.map((block) => {
    const { id, type } = block
    const content = contentOf(block)
    const isOwn = isEditableBlock(block)
    const isEmpty = !editing && (type === 'route' || (type === 'stats' && (block.hidden || block.items.length === 0)))
    if (isEmpty) return null
    return (
      <View key={id} style={styles.section}>
        {content}
        {editing && isOwn ? (
          <View style={styles.tools}>
            <BlockButton
              icon="arrow-up"
              label="上移"
              disabled={!canMove(blocks, id, -1)}
              onPress={() => change(moveBlock(blocks, id, -1))}
            />
            <BlockButton
              icon="arrow-down"
              label="下移"
              disabled={!canMove(blocks, id, 1)}
              onPress={() => change(moveBlock(blocks, id, 1))}
            />
            <BlockButton icon="trash-outline" label="删除" danger onPress={() => change(removeBlock(blocks, id))} />
          </View>
        ) : null}
        {editing && (isOwn || (id === leading && type !== 'brand_end')) ? (
          <InsertBar
            onPhoto={() => editing.onInsertPhotos(id)}
            onText={(kind) => change(insertAfter(blocks, id, [{ id: newBlockId(), type: kind, text: '' }]))}
          />
        ) : null}
      </View>
    )
  })
}

const INPUTS = {
  heading: { label: '小标题', placeholder: '小标题' },
  paragraph: { label: '段落', placeholder: '写点什么…' },
  quote: { label: '收尾', placeholder: '收尾的一句话' },
}

const PLAIN_RATIO = 16 / 9

export function StoryImage({ photo, accessToken }: { photo: StoryPhoto | undefined; accessToken: string }) {
  const aspectRatio = photo?.width && photo.height ? photo.width / photo.height : PLAIN_RATIO
  const missing = (
    <View style={styles.missing}>
      <Glyph name="image-outline" size={26} color={palette.textMuted} />
      <Text style={styles.small}>图片暂时打不开</Text>
    </View>
  )
  return (
    <View style={[styles.image, { aspectRatio }]}>
      {photo ? <ServerPicture {...photo} accessToken={accessToken} missing={missing} /> : missing}
    </View>
  )
}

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
  captionInput: { minHeight: 44, fontSize: 14, color: palette.text },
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
