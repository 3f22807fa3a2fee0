/*
 * Lets a signed-in user put together an avatar from parts or pick one from the library, look at
 * it, and save it. The unsaved picks live in the save-and-leave helper; the editor hook takes them
 * and returns what the preview and the pickers show. A press in a picker goes back through `type`
 * as a partial pick, so preview, pickers and buttons are drawn again from the same state. Saving
 * hands one choice to the avatar store and takes its progress and error text from that helper.
 */
import { useState } from 'react'
import { ScrollView, StyleSheet, useWindowDimensions, View } from 'react-native'
import type { SignedInUser } from '@/session/authSession'
import { useAuthStore } from '@/session/authStore'
import { FormError } from '@/ui/form/FormError'
import { Locked } from '@/ui/form/Locked'
import { NotLoaded } from '@/ui/loading/NotLoaded'
import { Segments } from '@/ui/Segments'
import { SignedInOnly } from '@/ui/SignedInOnly'
import { useGoBack } from '@/ui/screen/goBack'
import { PageTopBar } from '@/ui/screen/PageTopBar'
import { READABLE_WIDTH } from '@/ui/screen/readableWidth'
import { AppScreen, PrimaryButton, SecondaryButton } from '@/ui/screenKit'
import { useSaveAndLeave } from '@/ui/useSaveAndLeave'
import { ComposedPreview, CurrentAvatar, LibraryPreview } from './AvatarPreview'
import type { AvatarChoice, AvatarComposition } from './avatarComposition'
import type { LibraryAvatar } from './avatarOptions'
import { useAvatarStore, useMyAvatar } from './avatarStore'
import type { AvatarView } from './avatarView'
import { ComposedPicker } from './ComposedPicker'
import { LibraryPicker, LockedNotice } from './LibraryPicker'
import { type AvatarPicks, useAvatarEditor } from './useAvatarEditor'

/** Below this height of the window the preview scrolls with the rest: held in place, it would leave no room. */
const ROOM_FOR_PREVIEW = 560

/**
 * The editor gets its user as an argument of the render function, so neither it nor its hooks need
 * a case for a signed-out visitor.
 */
export const AvatarScreen = () => (
  <SignedInOnly notice="登录后才能设置头像。" header={<PageTopBar title="换头像" />}>
    {(user) => <AvatarEditor user={user} />}
  </SignedInOnly>
)

function AvatarEditor({ user }: { user: SignedInUser }) {
  const current = useMyAvatar(user.userId)
  // The locked avatar that was pressed last. It feeds the notice below the pickers and is no part
  // of what gets saved.
  const [locked, setLocked] = useState<LibraryAvatar | null>(null)
  const { typed, type, saving, error, saveAndLeave } = useSaveAndLeave<AvatarPicks>(
    '头像保存失败，请稍后再试。',
    useGoBack(),
    'avatar',
  )
  // Needs `typed` from the helper above, so the two hooks have to stay in this order.
  const editor = useAvatarEditor(user, typed)
  const { options, tab, composition, composed, picked } = editor
  // The hook renders again when the window changes, so turning the device can switch the layout:
  // at a height of 560 the pickers scroll under a fixed preview, at 559 the whole page scrolls.
  const holdsPreview = useWindowDimensions().height >= ROOM_FOR_PREVIEW

  // `getState` reads the store at the moment of the press, so this component needs no subscription
  // just to save.
  const save = (choice: AvatarChoice) => saveAndLeave(() => useAvatarStore.getState().save({ ...user, choice }))
  // A library pick goes before the composition here. With neither of them nothing is sent, and the
  // button is disabled as long as both `composed` and `picked` are empty.
  const saveChosen = () => {
    if (picked) return save({ kind: 'library', avatarId: picked.id })
    if (composition) return save({ kind: 'composed', composition })
  }
  // A locked avatar brings up its notice and leaves the picks as they were; an unlocked one clears
  // the notice and becomes the pick.
  const pressLibraryAvatar = (avatar: LibraryAvatar) => {
    setLocked(avatar.unlocked ? null : avatar)
    if (avatar.unlocked) type({ pickedId: avatar.id })
  }

  // Built once for both layouts below, so that the pickers behave the same whether they get a
  // ScrollView of their own or sit straight in the page.
  const pickers = (
    <Locked isLocked={saving}>
      <Pickers
        {...editor}
        current={current}
        onCompose={(next) => type({ composition: next })}
        onPress={pressLibraryAvatar}
      />
    </Locked>
  )
  // `scroll` and `fill` follow `holdsPreview` in opposite ways: the page scrolls or the pickers
  // do, so that no vertical scroll area lies inside another. The button for going without an
  // avatar is there only for a user who has one.
  return (
    <AppScreen compactTop compactBottom hideAuthButton scroll={!holdsPreview}>
      <View style={[styles.content, holdsPreview && styles.fill]}>
        <PageTopBar title="换头像" />
        <View style={[styles.preview, tab === 'library' && styles.libraryPreview]}>
          <Preview {...editor} current={current} userId={user.userId} />
        </View>
        <Segments
          options={[
            { key: 'composed', label: '拼一个' },
            { key: 'library', label: options ? `图鉴 ${options.collected} / ${options.total}` : '图鉴' },
          ]}
          value={tab}
          onChange={editor.setTab}
        />
        {holdsPreview ? (
          <ScrollView
            showsVerticalScrollIndicator={false}
            style={styles.scroll}
            contentContainerStyle={styles.scrolled}
          >
            {pickers}
          </ScrollView>
        ) : (
          pickers
        )}
        {/* Below the pickers, so that they stay under the finger. */}
        {tab === 'library' && locked ? <LockedNotice avatar={locked} /> : null}
        <FormError text={error} />
        <View style={styles.buttons}>
          <PrimaryButton
            icon="checkmark-circle-outline"
            label={saving ? '保存中…' : '使用这个头像'}
            disabled={saving || !(composed || picked)}
            onPress={saveChosen}
          />
          {current ? (
            <SecondaryButton
              icon="text-outline"
              size="compact"
              label="不用头像，显示名字首字"
              disabled={saving}
              onPress={() => save({ kind: 'none' })}
            />
          ) : null}
        </View>
      </View>
    </AppScreen>
  )
}

type Editor = ReturnType<typeof useAvatarEditor> & { current: AvatarView | null }

/**
 * Goes from the newest to the oldest: what is being composed, then the library pick, then the
 * avatar that the user has now.
 */
function Preview({ tab, options, composed, picked, current, userId }: Editor & { userId: string }) {
  const name = useAuthStore((state) => state.session?.user.displayName ?? null)
  if (composed) return <ComposedPreview avatar={composed} />
  if (picked) return <LibraryPreview avatar={picked} />
  // Where nothing can be composed the initial letter stands in, but not while the parts are still on their way.
  return <CurrentAvatar avatar={tab === 'composed' && options ? null : current} name={name} userId={userId} />
}

interface PickersProps extends Editor {
  /**
   * Gets the whole composition, with the unchanged layers in it, and not just the part that was
   * pressed.
   */
  onCompose: (composition: AvatarComposition) => void
  onPress: (avatar: LibraryAvatar) => void
}

function Pickers({ options, loaded, tab, composition, picked, current, onCompose, onPress }: PickersProps) {
  // Both tabs draw on the options, so without them this one state stands in for either picker.
  if (!options) return <NotLoaded title="头像素材没加载出来" {...loaded} />
  if (tab === 'composed') return <ComposedPicker composition={composition} parts={options.parts} onChange={onCompose} />
  // Only a library avatar can be marked as the current one; for a composed avatar, or none, the id
  // is null and no cell gets the mark.
  return (
    <LibraryPicker
      {...options}
      currentId={current?.kind === 'library' ? current.library.id : null}
      pickedId={picked?.id ?? null}
      onPress={onPress}
    />
  )
}

/**
 * The padding of 16 in `scrolled` gives back what the margin of -16 takes, so the pickers stay in
 * line with the rest of the page while their scroll area reaches further out.
 */
const styles = StyleSheet.create({
  content: { width: '100%', maxWidth: READABLE_WIDTH, alignSelf: 'center', gap: 12 },
  fill: { flex: 1 },
  preview: { alignItems: 'center' },
  // Room for the title, so that the tabs and the library stay in place when an avatar is picked.
  libraryPreview: { minHeight: 168 },
  // To the edges of the screen, so that the rows of parts can run there.
  scroll: { flex: 1, marginHorizontal: -16 },
  scrolled: { paddingHorizontal: 16, paddingBottom: 4 },
  buttons: { gap: 8 },
})
