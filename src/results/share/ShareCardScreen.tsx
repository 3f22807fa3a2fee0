import { useRouter } from 'expo-router'
import { useState } from 'react'
import { ActivityIndicator, Image, Pressable, StyleSheet, Text, View } from 'react-native'
import { usePictureUri } from '@/platform/pictures/pictureFiles'
import type { FilePlace } from '@/platform/storage/byteFiles'
import type { SignedInUser } from '@/session/authSession'
import { Glyph } from '@/ui/Glyph'
import { SignedInOnly } from '@/ui/SignedInOnly'
import { useGoBack } from '@/ui/screen/goBack'
import { AppScreen, PrimaryButton, palette, SecondaryButton } from '@/ui/screenKit'
import { Toggle } from '@/ui/Toggle'
import { type Loaded, useLoaded } from '@/ui/useLoaded'
import { NothingChosen } from '../NothingChosen'
import { ResultsTopBar } from '../resultsKit'
import { ShareCaptionPanel } from './ShareCaptionPanel'
import { makeShareCard, SHARE_CARD_SIZES, type ShareCardSize } from './shareCard'
import { useCardActions } from './useCardActions'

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

function SharePage({ user: { userId, accessToken }, eventId, stageId }: Shared & { user: SignedInUser }) {
  const router = useRouter()
  const goBack = useGoBack()
  const [size, setSize] = useState<ShareCardSize>('portrait')
  const [showName, setShowName] = useState(true)
  const card = useLoaded(
    JSON.stringify([userId, eventId, stageId, size, showName]),
    () => makeShareCard(accessToken, eventId, { stageId, size, showName }),
    '分享图生成失败，请稍后再试。',
  )
  const { busy, notice, save, share, clearNotice } = useCardActions('分享成绩')
  const isReady = card.data !== null && busy === null

  return (
    <AppScreen compactTop hideAuthButton>
      <ResultsTopBar onBack={goBack} />
      <Text role="heading" aria-level={1} style={styles.title}>
        分享成绩
      </Text>
      <View style={styles.toolbar}>
        <Text style={styles.label}>尺寸</Text>
        <View role="radiogroup" aria-label="尺寸" style={styles.sizes}>
          {SHARE_CARD_SIZES.map(({ value, label, hint }) => (
            <Pressable
              key={value}
              role="radio"
              aria-checked={value === size}
              accessibilityHint={hint}
              onPress={() => {
                clearNotice()
                setSize(value)
              }}
              style={[styles.size, value === size && styles.chosenSize]}
            >
              <Text style={[styles.sizeLabel, value === size && styles.chosenLabel]}>{label}</Text>
            </Pressable>
          ))}
        </View>
        <View style={styles.divider} />
        <Text style={styles.label}>显示昵称</Text>
        <Toggle
          label="显示昵称"
          value={showName}
          onChange={(value) => {
            clearNotice()
            setShowName(value)
          }}
        />
      </View>
      <Preview card={card} size={size} />
      {notice ? (
        <Text role="status" style={styles.notice}>
          {notice}
        </Text>
      ) : null}
      <PrimaryButton
        label={busy === 'save' ? '保存中…' : '保存到相册'}
        icon="download-outline"
        disabled={!isReady}
        onPress={() => card.data && save(card.data)}
      />
      <SecondaryButton
        label="分享到…"
        icon="share-social-outline"
        disabled={!isReady}
        onPress={() => card.data && share(card.data)}
      />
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

function Preview({ card, size }: { card: Loaded<FilePlace>; size: ShareCardSize }) {
  const uri = usePictureUri(card.data)
  const aspectRatio = SHARE_CARD_SIZES.find(({ value }) => value === size)?.aspectRatio
  return (
    <View style={[styles.preview, { aspectRatio }]}>
      {uri ? (
        <Image aria-label="成绩分享图" source={{ uri }} resizeMode="contain" style={styles.picture} />
      ) : card.error && !card.data ? (
        <>
          <Glyph name="alert-circle-outline" size={28} color={palette.warningText} />
          <Text role="alert" style={styles.state}>
            {card.error}
          </Text>
          <SecondaryButton
            size="compact"
            label={card.isLoading ? '正在重试…' : '重试'}
            disabled={card.isLoading}
            onPress={card.reload}
          />
        </>
      ) : (
        <>
          <ActivityIndicator color={palette.accent} />
          <Text style={styles.state}>正在生成分享图…</Text>
        </>
      )}
    </View>
  )
}

const styles = StyleSheet.create({
  title: { fontSize: 24, lineHeight: 32, fontWeight: '800', color: palette.text },
  toolbar: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: 10 },
  label: { fontSize: 13, lineHeight: 19, color: palette.textSoft },
  sizes: {
    flexDirection: 'row',
    padding: 3,
    borderRadius: 12,
    borderWidth: 1,
    borderColor: palette.border,
    backgroundColor: palette.surfaceRaised,
  },
  size: { minWidth: 52, minHeight: 40, alignItems: 'center', justifyContent: 'center', borderRadius: 9 },
  chosenSize: { backgroundColor: palette.accent },
  sizeLabel: { fontSize: 13, lineHeight: 18, fontWeight: '700', color: palette.textSoft },
  chosenLabel: { color: palette.onAccent },
  divider: { width: 1, height: 22, backgroundColor: palette.border },
  preview: {
    alignSelf: 'center',
    width: '100%',
    maxWidth: 420,
    alignItems: 'center',
    justifyContent: 'center',
    gap: 12,
    padding: 1,
    overflow: 'hidden',
    borderRadius: 18,
    borderWidth: 1,
    borderColor: palette.border,
    backgroundColor: palette.surfaceDeep,
  },
  picture: { width: '100%', height: '100%', borderRadius: 17 },
  state: { paddingHorizontal: 24, textAlign: 'center', fontSize: 13, lineHeight: 20, color: palette.textSoft },
  notice: { textAlign: 'center', fontSize: 13, lineHeight: 20, color: palette.accentText },
  footnote: { textAlign: 'center', fontSize: 12, lineHeight: 18, color: palette.textMuted },
})
