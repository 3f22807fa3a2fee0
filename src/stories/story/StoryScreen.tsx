/*
 * Shows one story to a signed-in user and picks what to draw from its state: progress, article,
 * failure or not found. The page takes an editor store for the story, loads through it, and asks
 * again on a timer while the server writes. Unsaved edits, photo uploads and notices come out of
 * that store, while deletion and its error live in a separate hook. Every way out with unsaved
 * changes passes through the same question, whose answers decide what happens to the changes
 * before the page is left.
 */
import { useEffect, useEffectEvent, useState } from 'react'
import { ActivityIndicator, Pressable, StyleSheet, Text, View } from 'react-native'
import { useStore } from 'zustand'
import { useShallow } from 'zustand/react/shallow'
import { now } from '@/platform/clock'
import type { SignedInUser } from '@/session/authSession'
import { appAlert } from '@/ui/dialogs/dialogs'
import { Glyph } from '@/ui/Glyph'
import { NotLoaded } from '@/ui/loading/NotLoaded'
import { type Loaded, useLoaded } from '@/ui/loading/useLoaded'
import { SignedInOnly } from '@/ui/SignedInOnly'
import { useGoBack } from '@/ui/screen/goBack'
import { PageTopBar } from '@/ui/screen/PageTopBar'
import { AppScreen, EmptyState, PrimaryButton, palette, SecondaryButton } from '@/ui/screenKit'
import { useLeaveGuard } from '@/ui/useLeaveGuard'
import { useSaveAndLeave } from '@/ui/useSaveAndLeave'
import { DeletedStory } from './DeletedStory'
import { EditBar } from './EditBar'
import { StoryArticle, type StoryArticleProps, type StorySheet, writeAgain } from './StoryArticle'
import { StoryProgress } from './StoryProgress'
import { deleteStory } from './storyApi'
import { aroundTheText, storyEditorOf } from './storyEditor'
import type { Story } from './storyRecords'

const TITLE = '旅程故事'

/** One story: followed while it is written, then read, changed, given away. */
export const StoryScreen = ({ id }: { id?: string }) => (
  <SignedInOnly notice="登录后可以查看你的旅程故事。" header={<PageTopBar title={TITLE} />}>
    {(user) =>
      id ? (
        <StoryPage key={id} id={id} user={user} />
      ) : (
        <AppScreen compactTop hideAuthButton>
          <PageTopBar title={TITLE} />
          <EmptyState icon="book-outline" title="打不开" body="没有指定故事。" />
        </AppScreen>
      )
    }
  </SignedInOnly>
)

const LOAD_FAILED = '这篇故事打不开，请稍后再试。'

/**
 * A story that is not there yet counts as not being written, so nothing is polled for it.
 */
const isBeingWritten = (story: Story | null) => story?.status === 'queued' || story?.status === 'generating'

/** Asks again and again until the story is written. */
const POLL_MS = 3000

/**
 * Mounted with the story id as its key, so another id starts with fresh state instead of
 * inheriting the sheet, the editor or the deletion error of the last one.
 */
function StoryPage({ id, user }: { id: string; user: SignedInUser }) {
  // The initializer runs once per mount, which keeps one editor through all renders.
  const [editor] = useState(() => storyEditorOf(user, id))
  // The picked fields are compared one by one, so a store change that leaves them all as they were
  // does not redraw the page.
  const state = useStore(editor, useShallow(aroundTheText))
  const { story, isEditing, isDirty, busy, notice } = state
  const loaded = useLoaded(`story ${id}`, state.load, LOAD_FAILED, {
    answer: isEditing ? 'held' : 'own',
    // An answer that is still being written names one moment, 3000 ms from now, for the next
    // request. Each such answer names the next one; a story that is ready or has failed gives an
    // empty list, which ends the asking.
    moments: (answer) => (isBeingWritten(answer) ? [now() + POLL_MS] : []),
  })
  const goBack = useGoBack()
  const [sheet, setSheet] = useState<StorySheet>(null)
  const deletion = useSaveAndLeave('删除失败，请稍后再试。', goBack)

  // Once the user goes on with the story, a deletion that turns out to be made must not close the page.
  const forgetDeletion = useEffectEvent(deletion.clearError)
  // The effect event keeps clearError out of the dependencies, so this runs when one of the three
  // values changes and not on every render. Without it an old deletion error would go on covering
  // newer notices, as the footer outcome shows that error first.
  useEffect(() => {
    if (isEditing || busy || notice) forgetDeletion()
  }, [isEditing, busy, notice])

  // Reads the store at the moment of unmounting, so leave() is called on the current state and not
  // on that of an earlier render.
  useEffect(() => () => editor.getState().leave(), [editor])

  // Work in progress holds the user back too, even without a changed text. Both answers get the
  // same go, since either way the user was already on the way out.
  const leave = useLeaveGuard(isEditing && (isDirty || busy !== null), (go) => askToLeave(go, go))

  /** `givenUp` and `kept` are what follows when the changes are given up, or kept on the phone. */
  function askToLeave(givenUp: () => void, kept: () => void): void {
    // The cancel button has no action, so neither callback runs and editing goes on. The edit bar
    // passes an empty givenUp: giving up there stays on the page, while keeping the changes goes
    // back.
    appAlert('放弃修改？', '还没保存的修改会丢掉。', [
      { text: '继续编辑', style: 'cancel' },
      {
        text: '先留在手机上',
        // Uploads are stopped before the changes are kept, and kept runs only after keep() has
        // resolved, so the page is not left while that is still under way.
        onPress: () => {
          state.stopPhotos()
          void state.keep().then(kept)
        },
      },
      {
        text: '放弃',
        style: 'destructive',
        // The changes are dropped first, because givenUp may navigate away.
        onPress: () => {
          state.drop()
          givenUp()
        },
      },
    ])
  }

  const remove = () =>
    appAlert('删除这篇故事？', '文章和插入的照片会一起删除，不能恢复。投到官网的那一份也会一起撤回。', [
      { text: '取消', style: 'cancel' },
      {
        text: '删除',
        style: 'destructive',
        // The hook wraps the request, so its saving flag disables the delete button of a failed
        // story and its error reaches the outcome above the page.
        onPress: () => void deletion.saveAndLeave(() => deleteStory(user.accessToken, id)),
      },
    ])

  return (
    <AppScreen
      compactTop
      compactBottom={isEditing}
      hideAuthButton
      footer={
        busy === 'photo' ? (
          <View style={styles.uploading}>
            <ActivityIndicator size="small" color={palette.accent} />
            <Text style={styles.uploadingText}>正在上传图片…</Text>
            <SecondaryButton size="compact" label="停止" onPress={state.stopPhotos} />
          </View>
        ) : null
      }
      outcome={
        deletion.error
          ? { error: deletion.error }
          : { [notice?.tone === 'ok' ? 'done' : 'error']: notice?.text, told: notice }
      }
    >
      {isEditing ? (
        <EditBar
          isDirty={isDirty}
          busy={busy}
          onLeave={() =>
            isDirty
              ? askToLeave(
                  () => {},
                  () => leave(goBack),
                )
              : state.drop()
          }
          onSave={() => void state.save()}
        />
      ) : (
        <PageTopBar title={TITLE}>
          {story?.status === 'ready' && !state.isGone ? (
            <Pressable
              role="button"
              aria-label="更多"
              hitSlop={12}
              onPress={() => setSheet(sheet === 'menu' ? null : 'menu')}
            >
              <Glyph name="ellipsis-horizontal" size={22} color={palette.textSoft} />
            </Pressable>
          ) : null}
        </PageTopBar>
      )}
      <Content
        loaded={loaded}
        isDeleting={deletion.saving}
        state={state}
        editor={editor}
        accessToken={user.accessToken}
        sheet={sheet}
        onSheet={setSheet}
        onRemove={remove}
        onDropLost={() => {
          // Drops what the editor holds before going back; there is no story left on this page to
          // return to.
          state.drop()
          goBack()
        }}
      />
    </AppScreen>
  )
}

/**
 * The story is left out because Content takes it from the state and passes it on only once it is
 * known to be there and ready.
 */
interface ContentProps extends Omit<StoryArticleProps, 'story'> {
  loaded: Loaded<Story>
  isDeleting: boolean
  onDropLost: () => void
}

/**
 * The order of the checks matters: lost blocks come before the missing story, and that before any
 * look at the status.
 */
function Content({ loaded, isDeleting, onDropLost, ...article }: ContentProps) {
  // The function itself is handed over, so React calls it once at mount. Calling it on each render
  // would set the progress back to the first step with every poll.
  const [openedAt] = useState(now)
  const { state, onRemove } = article
  const { story, lost } = state
  // Checked first, since these blocks can exist when the story itself is gone, and the user must
  // still be able to copy the text.
  if (lost) {
    return <DeletedStory blocks={lost} onCopy={(text) => void state.copy(text, '全文已复制。')} onDrop={onDropLost} />
  }
  // The editor still holds a story that was deleted elsewhere.
  if (!story || state.isGone) return <NotLoaded {...loaded} title="打不开" />
  if (isBeingWritten(story)) return <StoryProgress openedAt={openedAt} />
  if (story.status === 'ready') return <StoryArticle story={story} {...article} />
  // Whatever is neither being written nor ready ends here, with the server's error if it gave one.
  return (
    <>
      <EmptyState
        icon="alert-circle-outline"
        title="这次没写成"
        body={story.error ?? '这次没写好，请再试一次。'}
        action={<PrimaryButton label="重新写一篇" icon="refresh-outline" onPress={() => writeAgain(story)} />}
      />
      <SecondaryButton label="删除这条记录" icon="trash-outline" disabled={isDeleting} onPress={onRemove} />
    </>
  )
}

const styles = StyleSheet.create({
  uploading: { flexDirection: 'row', alignItems: 'center', gap: 10 },
  uploadingText: { flex: 1, fontSize: 14, lineHeight: 20, color: palette.text },
})
