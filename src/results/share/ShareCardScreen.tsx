/*
 * Lets a signed-in user make a picture of a result and save it, share it, or go on to the captions
 * and the stories page. The event and stage, the chosen size and the nickname switch together
 * decide which picture is loaded. The place of the loaded file feeds both the preview and the save
 * and share actions, so the two buttons stay disabled until there is a file.
 */
import { router } from 'expo-router'
import { useState } from 'react'
import { Image, StyleSheet, Text, View } from 'react-native'
import { usePictureUri } from '@/platform/pictures/pictureFiles'
import type { FilePlace } from '@/platform/storage/byteFiles'
import type { SignedInUser } from '@/session/authSession'
import { ScreenHeader } from '@/ui/covers'
import { NotLoaded } from '@/ui/loading/NotLoaded'
import { type Loaded, useLoaded } from '@/ui/loading/useLoaded'
import { Segments } from '@/ui/Segments'
import { SignedInOnly } from '@/ui/SignedInOnly'
import { AppScreen, PrimaryButton, palette, SecondaryButton } from '@/ui/screenKit'
import { Toggle } from '@/ui/Toggle'
import { NothingChosen } from '../NothingChosen'
import { ResultsTopBar } from '../resultsKit'
import { cardFrame } from './cardFrame'
import { ShareCaptionPanel } from './ShareCaptionPanel'
import { makeShareCard, SHARE_CARD_SIZES, type ShareCardSize } from './shareCard'
import { useCardActions } from './useCardActions'

/**
 * The screen turns a missing or empty stage into null before it gets here, so the parts below have
 * just one value that means the whole event.
 */
interface Shared {
  eventId: string
  /** Null for the total of the event. */
  stageId: string | null
}

/** The user's result as a picture: saved, shared, with captions to copy. */
export const ShareCardScreen = ({ eventId, stageId }: { eventId?: string; stageId?: string }) => (
  <SignedInOnly notice="登录后可以分享你的成绩。">
    {(user) =>
      eventId ? <SharePage user={user} eventId={eventId} stageId={stageId || null} /> : <NothingChosen what="活动" />
    }
  </SignedInOnly>
)

/**
 * Rendered only with a user and an event id, so the loader needs no check for either.
 */
function SharePage({ user: { accessToken }, eventId, stageId }: Shared & { user: SignedInUser }) {
  const [size, setSize] = useState<ShareCardSize>('portrait')
  const [showName, setShowName] = useState(true)
  // The key names everything that changes the picture, for example `share-card e1 null portrait
  // true`. A new option for the picture must join the key as well as the wishes, or two different
  // pictures would share one key.
  const card = useLoaded(
    `share-card ${eventId} ${stageId} ${size} ${showName}`,
    () => makeShareCard(accessToken, eventId, { stageId, size, showName }),
    '分享图生成失败，请稍后再试。',
    { answer: 'held' },
  )
  // Takes the file place rather than the whole loading state: with no data both actions are off,
  // whether the picture is still being made or has failed.
  const { busy, isReady, outcome, save, share } = useCardActions('分享成绩', card.data)

  return (
    <AppScreen compactTop hideAuthButton outcome={outcome}>
      <ResultsTopBar />
      <ScreenHeader title="分享成绩" />
      <View style={styles.toolbar}>
        <Text style={styles.label}>尺寸</Text>
        <Segments setting="尺寸" options={SHARE_CARD_SIZES} value={size} onChange={setSize} />
        <View style={styles.divider} />
        <View style={styles.name}>
          <Text style={styles.label}>显示昵称</Text>
          <Toggle label="显示昵称" value={showName} onChange={setShowName} />
        </View>
      </View>
      <Preview card={card} size={size} />
      <PrimaryButton
        label={busy === 'save' ? '保存中…' : '保存到相册'}
        icon="download-outline"
        disabled={!isReady}
        onPress={save}
      />
      <SecondaryButton label="分享到…" icon="share-social-outline" disabled={!isReady} onPress={share} />
      {card.error && !card.data ? null : (
        <>
          <ShareCaptionPanel accessToken={accessToken} eventId={eventId} stageId={stageId} />
          <SecondaryButton
            label="把这一程写成旅程故事"
            icon="book-outline"
            onPress={() => router.push({ pathname: '/stories', params: { eventId, ...(stageId && { stageId }) } })}
          />
        </>
      )}
      <Text style={styles.footnote}>图片按正式发布的成绩生成，不含手机号、证件号。</Text>
    </AppScreen>
  )
}

/**
 * The box takes its shape from the chosen size, not from the file, so it holds its place before
 * the picture arrives. At the full width of 420, `portrait` is 420 / 0.75 = 560 high and `story`
 * is 420 / 0.5625, about 747.
 */
function Preview({ card, size }: { card: Loaded<FilePlace>; size: ShareCardSize }) {
  const uri = usePictureUri(card.data)
  const aspectRatio = SHARE_CARD_SIZES.find(({ key }) => key === size)?.aspectRatio
  return (
    <View style={[styles.preview, { aspectRatio }]}>
      {uri ? (
        <Image aria-label="成绩分享图" source={{ uri }} resizeMode="contain" style={styles.picture} />
      ) : (
        <NotLoaded {...card} waiting="正在生成分享图…" />
      )}
    </View>
  )
}

/**
 * The picture's radius of 17 is one less than the 18 of the frame, which leaves room for the
 * border of 1 around the corners.
 */
const styles = StyleSheet.create({
  toolbar: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: 10 },
  name: { flexDirection: 'row', alignItems: 'center', gap: 10 },
  label: { fontSize: 13, lineHeight: 19, color: palette.textSoft },
  divider: { width: 1, height: 22, backgroundColor: palette.border },
  preview: {
    ...cardFrame,
    alignSelf: 'center',
    width: '100%',
    maxWidth: 420,
    alignItems: 'center',
    justifyContent: 'center',
  },
  picture: { width: '100%', height: '100%', borderRadius: 17 },
  footnote: { textAlign: 'center', fontSize: 12, lineHeight: 18, color: palette.textMuted },
})
