import { useRef, useState } from 'react'
import type { StoryPhoto } from '../storyRecords'
import { type BlockEdits, StorySection } from './StorySection'
import type { StoryBlock } from './storyBlocks'
import { canMove, isEditableBlock } from './storyEditing'

interface StoryBlocksViewProps {
  blocks: StoryBlock[]
  photos: ReadonlyMap<string, StoryPhoto>
  accessToken: string
  /** With these it can be edited. */
  editing?: { onChange: (blocks: StoryBlock[]) => void; onInsertPhotos: (anchorId: string) => void } | null
}

/** Where the fixed blocks at the beginning end; the empty text without any block. @public */
export function lastFixedId(blocks: readonly StoryBlock[]): string {
  const end = blocks.findIndex(({ type }) => type !== 'cover' && type !== 'stats' && type !== 'route')
  return (end < 0 ? blocks.at(-1) : blocks[Math.max(0, end - 1)])?.id ?? ''
}

/** A story as an article, or as a form in the article's shape. It keeps nothing: each change is a new list. */
export function StoryBlocksView({ blocks, photos, accessToken, editing = null }: StoryBlocksViewProps) {
  const latest = useRef({ blocks, editing })
  latest.current = { blocks, editing }
  const [edits] = useState<BlockEdits>(() => ({
    change: (next) => {
      const { blocks, editing } = latest.current
      latest.current.blocks = next(blocks)
      editing?.onChange(latest.current.blocks)
    },
    insertPhotos: (anchorId) => latest.current.editing?.onInsertPhotos(anchorId),
  }))
  const route = blocks.find((block) => block.type === 'route')
  const leading = lastFixedId(blocks)

  return blocks.map((block) => {
    const { id, type } = block
    const isEmpty = !editing && (type === 'route' || (type === 'stats' && (block.hidden || block.items.length === 0)))
    if (isEmpty) return null
    return (
      <StorySection
        key={id}
        block={block}
        route={type === 'cover' ? route : undefined}
        photo={type === 'photo' ? photos.get(block.photoId) : undefined}
        accessToken={accessToken}
        edits={editing && edits}
        canMoveUp={canMove(blocks, id, -1)}
        canMoveDown={canMove(blocks, id, 1)}
        hasInsertBar={isEditableBlock(block) || (id === leading && type !== 'brand_end')}
      />
    )
  })
}
