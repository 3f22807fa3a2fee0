/*
 * Shows one story, either for reading with its actions or for editing with a save button.
 * `state.isEditing` switches between the two, while the text comes from the editor store, which
 * `Blocks` subscribes to by itself. `Actions` offers copying, restoring, exporting, rewriting and
 * handing in. Which sheet is open belongs to the owner, so the buttons here only ask for a change
 * through `onSheet`.
 */
import { router } from 'expo-router'
import { Pressable, StyleSheet, Text, View } from 'react-native'
import { type StoreApi, useStore } from 'zustand'
import { appAlert } from '@/ui/dialogs/dialogs'
import { Glyph } from '@/ui/Glyph'
import { PrimaryButton, palette, SecondaryButton } from '@/ui/screenKit'
import { StoryBlocksView } from './blocks/StoryBlocksView'
import { readingMinutes, storyPlainText } from './blocks/storyEditing'
import { ExportSheet } from './ExportSheet'
import { type MenuRow, StoryMenu } from './StoryMenu'
import type { RestoreTarget } from './storyApi'
import type { AroundTheText, StoryEditor } from './storyEditor'
import type { Story } from './storyRecords'

/** The sheet that is open. */
export type StorySheet = 'menu' | 'export' | null

export interface StoryArticleProps {
  story: Story
  state: AroundTheText
  editor: StoreApi<StoryEditor>
  accessToken: string
  sheet: StorySheet
  onSheet: (sheet: StorySheet) => void
  onRemove: () => void
}

/** Leads to the form for another story of the same journey. */
export function writeAgain({ exploreJourneyId, eventId, stageId }: Story): void {
  // An explore journey wins over an event. Without a stage, the falsy value spreads to nothing, so
  // `dunes` with null gives just { eventId: 'dunes' } and no empty parameter.
  const params = exploreJourneyId ? { exploreJourneyId } : { eventId, ...(stageId && { stageId }) }
  // Replaces the present page, so the way back from the form doesn't lead to this story again.
  router.replace({ pathname: '/story-compose', params })
}

/**
 * The save button at the end repeats what can be done from the head of the page, close to where a
 * long text ends. It needs a change and no running job, just as there.
 */
export function StoryArticle(props: StoryArticleProps) {
  const { story, state, editor, accessToken } = props
  const { isEditing, isDirty, busy } = state
  return (
    <>
      {isEditing ? null : <Actions {...props} />}
      <Text style={styles.meta}>
        {isEditing
          ? '点文字直接改；点 ⊕ 在那里插入图片、段落或小标题。'
          : `${story.style} · 约 ${readingMinutes(story.blocks)} 分钟读完${story.edited ? ' · 已编辑' : ''}`}
      </Text>
      <Blocks story={story} editor={editor} accessToken={accessToken} />
      {isEditing ? (
        <PrimaryButton
          label={busy === 'save' ? '保存中…' : isDirty ? '保存' : '没有修改'}
          icon="checkmark-outline"
          disabled={!isDirty || busy !== null}
          onPress={() => void state.save()}
        />
      ) : null}
    </>
  )
}

/** What can be done with a story that is read. */
function Actions({ story, state, accessToken, sheet, onSheet, onRemove }: StoryArticleProps) {
  // Blocks the three buttons during any job; the menu rows aren't tied to it.
  const disabled = state.busy !== null
  const closeSheet = () => onSheet(null)

  /** The server keeps one version of the user's beside the shown one: a third goes for good. */
  function restore(target: RestoreTarget): void {
    // Only with both flags set is there a shown version of the user's and another one beside it,
    // so only then does a restore cost one for good. With `edited` true and `hasBackup` false it
    // goes ahead without a question.
    if (!story.edited || !story.hasBackup) return void state.restore(target)
    // What gets lost depends on the target: going back to the `ai` text keeps the shown version
    // and drops the older one, while going back to the backup drops the shown one.
    const loss =
      target === 'ai'
        ? '恢复 AI 原稿后，会保留你现在这一版，更早的那一版会永久删除。'
        : '恢复早先那一版后，现在这一版会永久删除。'
    appAlert('有一版修改会永久删除', loss, [
      { text: '先不恢复', style: 'cancel' },
      { text: '恢复', style: 'destructive', onPress: () => void state.restore(target) },
    ])
  }

  // Taken out into a constant so that the check for a text below still holds inside the later
  // `onPress`.
  const { socialCopy } = story
  // Rows that don't apply are null and get filtered out when the menu is drawn, which keeps the
  // order of the rest fixed.
  const rows: (MenuRow | null)[] = [
    {
      icon: 'copy-outline',
      label: '复制全文（纯文字）',
      onPress: () => void state.copy(storyPlainText(story.blocks), '全文已复制。'),
    },
    story.edited ? { icon: 'arrow-undo-outline', label: '恢复 AI 原稿', onPress: () => restore('ai') } : null,
    story.hasBackup
      ? { icon: 'arrow-redo-outline', label: '恢复我修改的那一份', onPress: () => restore('backup') }
      : null,
    socialCopy
      ? {
          icon: 'chatbubble-ellipses-outline',
          label: '复制朋友圈短文',
          onPress: () => void state.copy(socialCopy, '朋友圈短文已复制，打开微信粘贴即可。'),
        }
      : null,
    { icon: 'sparkles-outline', label: '重新写一篇', onPress: () => writeAgain(story) },
    { icon: 'trash-outline', label: '删除这篇故事', danger: true, onPress: onRemove },
  ]

  // The export button toggles its sheet, and since `sheet` holds one value, opening it closes the
  // menu.
  return (
    <>
      {sheet === 'menu' ? <StoryMenu rows={rows.filter((row) => row !== null)} onClose={closeSheet} /> : null}
      {story.stale ? (
        <View style={styles.stale}>
          <Glyph name="alert-circle-outline" size={18} color={palette.warningText} />
          <Text style={styles.staleText}>成绩有更新，故事里的数字可能过时了。</Text>
          <Pressable role="link" hitSlop={12} onPress={() => writeAgain(story)}>
            <Text style={styles.link}>按新成绩重写</Text>
          </Pressable>
        </View>
      ) : null}
      <View style={styles.actions}>
        <SecondaryButton
          size="compact"
          label="编辑"
          icon="create-outline"
          disabled={disabled}
          onPress={() => {
            // The sheet state belongs to the owner and would outlast `Actions`, which isn't drawn
            // while editing; an open sheet would then be back afterwards.
            closeSheet()
            state.begin()
          }}
        />
        <PrimaryButton
          size="compact"
          label="投稿到官网"
          icon="paper-plane-outline"
          disabled={disabled}
          onPress={() => {
            // Pushed and not replaced, so the way back returns to this story, with no sheet open.
            closeSheet()
            router.push({ pathname: '/story-submit', params: { id: story.id } })
          }}
        />
        <SecondaryButton
          size="compact"
          label="导出"
          icon="share-outline"
          disabled={disabled}
          onPress={() => onSheet(sheet === 'export' ? null : 'export')}
        />
      </View>
      {sheet === 'export' ? (
        <ExportSheet storyId={story.id} state={state} accessToken={accessToken} onClose={closeSheet} />
      ) : null}
    </>
  )
}

/**
 * Subscribes to the whole store, so each change to the edited blocks is drawn even though the
 * props stay the same.
 */
function Blocks({ story, editor, accessToken }: Pick<StoryArticleProps, 'story' | 'editor' | 'accessToken'>) {
  const { edit, change, insertPhotos } = useStore(editor)
  // While editing, the blocks of `edit` take the place of the saved ones. Without an `edit`,
  // `editing` is falsy too, so the view gets no handlers. The map lets a block find its photo by
  // id.
  return (
    <StoryBlocksView
      blocks={edit?.blocks ?? story.blocks}
      photos={new Map(story.photos.map((photo) => [photo.id, photo]))}
      accessToken={accessToken}
      editing={edit && { onChange: change, onInsertPhotos: (anchorId) => void insertPhotos(anchorId) }}
    />
  )
}

/**
 * `staleText` may shrink, and the row wraps, so the link beside it moves to the next line on a
 * narrow screen.
 */
const styles = StyleSheet.create({
  stale: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'center',
    gap: 8,
    padding: 12,
    borderRadius: 14,
    backgroundColor: palette.surfaceRaised,
  },
  staleText: { flexShrink: 1, fontSize: 13.5, lineHeight: 20, color: palette.textSoft },
  link: { fontSize: 13.5, lineHeight: 20, fontWeight: '700', color: palette.accentText },
  actions: { flexDirection: 'row', flexWrap: 'wrap', gap: 8 },
  meta: { flexShrink: 1, fontSize: 13, lineHeight: 19, color: palette.textMuted },
})
