import { useRouter } from 'expo-router'
import { Pressable, StyleSheet, Text, View } from 'react-native'
import { now } from '@/platform/clock'
import { useAuthStore } from '@/session/authStore'
import { Glyph } from '@/ui/Glyph'
import { palette } from '@/ui/theme'
import { isFor, isNewUser } from './seenMarks'
import { useTutorialStore } from './tutorialStore'
import { useTutorials } from './useTutorials'

/** For accounts of the last days, until it was answered once. */
export function NewUserBanner() {
  const router = useRouter()
  const { list } = useTutorials()
  const createdAt = useAuthStore((state) => state.session?.user.createdAt)
  const isOpen = useTutorialStore(({ flags }) => flags?.bannerDismissed === false)
  const { dismissBanner } = useTutorialStore.getState()
  const items = list?.items.filter(isFor('new_user_banner')) ?? []
  if (!isOpen || items.length === 0 || !isNewUser(createdAt, now())) return null
  const what = items.every(({ kind }) => kind === 'video') ? '个短视频' : '个小教程'

  return (
    <View style={styles.banner}>
      <Pressable
        role="button"
        style={({ pressed }) => [styles.main, pressed && styles.pressed]}
        onPress={() => {
          dismissBanner()
          router.push('/tutorials')
        }}
      >
        <View style={styles.tile}>
          <Glyph name="play" size={16} color={palette.onAccent} />
        </View>
        <Text numberOfLines={2} style={styles.text}>{`新手上路：${items.length} ${what}带你用会Ranvik`}</Text>
        <Glyph name="chevron-forward" size={16} color={palette.textMuted} />
      </Pressable>
      <Pressable role="button" aria-label="关掉新手横幅" onPress={dismissBanner} style={styles.close}>
        <Glyph name="close" size={18} color={palette.textMuted} />
      </Pressable>
    </View>
  )
}

const styles = StyleSheet.create({
  banner: {
    flexDirection: 'row',
    alignItems: 'center',
    borderRadius: 14,
    borderWidth: 1,
    borderColor: palette.border,
    backgroundColor: palette.surface,
  },
  main: { flex: 1, flexDirection: 'row', alignItems: 'center', gap: 10, paddingLeft: 10, paddingVertical: 10 },
  pressed: { opacity: 0.7 },
  tile: {
    width: 32,
    height: 32,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: 10,
    backgroundColor: palette.accent,
  },
  text: { flex: 1, fontSize: 13.5, lineHeight: 19, fontWeight: '700', color: palette.text },
  close: { width: 44, height: 48, alignItems: 'center', justifyContent: 'center' },
})
