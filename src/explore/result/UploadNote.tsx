import { StyleSheet, Text, View } from 'react-native'
import { useSessionHasEnded } from '@/session/signedInUser'
import { Glyph } from '@/ui/Glyph'
import { SIGN_IN_TO_SEND } from '@/ui/screen/SignInAgainButton'
import { useSignInFrom } from '@/ui/screen/signInFrom'
import { palette, SecondaryButton } from '@/ui/screenKit'
import { useExploreTripStore } from '../tripStore'
import { type FinishedJourney, pendingText } from './journeyResult'

/** What of the journey hasn't reached the server, and why; nothing when all of it has. */
export function UploadNote({ journey: { isPrivate, pending, issue, refusal } }: { journey: FinishedJourney }) {
  const isSyncing = useExploreTripStore((state) => state.syncing)
  const needsSignIn = useSessionHasEnded() && issue === 'server'
  const signInFrom = useSignInFrom()
  if (isPrivate) {
    return (
      <View style={styles.note}>
        <Glyph name="phone-portrait-outline" size={20} color={palette.textSoft} />
        <Text style={styles.text}>这段旅程选了都不上传，成绩只在这台手机上，没有名次和探索值。</Text>
      </View>
    )
  }
  if (pending.total === 0) return null
  const text = pendingText(pending)
  const isOffline = issue === 'offline'
  function retry() {
    const { retryRejected, flush } = useExploreTripStore.getState()
    // A journey that was refused as a whole waits longer each time, unless somebody asks for it.
    if (refusal !== null) retryRejected()
    void flush()
  }
  const titles = { offline: '现在没有网络', server: `${text}还没传上去` }
  const details = {
    offline: `${text}在手机上，联网后自动上传。`,
    server: needsSignIn
      ? SIGN_IN_TO_SEND
      : `${refusal?.replace(/。?$/, '。') ?? '是服务器的问题，不是你的网络。'}数据在手机上，不会丢。`,
  }
  return (
    <View style={[styles.note, issue === 'server' && styles.trouble]}>
      <Glyph name={isOffline ? 'cloud-offline-outline' : 'cloud-upload-outline'} size={20} color={palette.textSoft} />
      <View style={styles.texts}>
        <Text style={styles.title}>{isSyncing ? '正在上传…' : issue ? titles[issue] : `还有 ${text}等待上传`}</Text>
        {issue && !isSyncing ? <Text style={styles.text}>{details[issue]}</Text> : null}
      </View>
      {issue && !isSyncing ? (
        <SecondaryButton
          size="compact"
          label={needsSignIn ? '重新登录' : '重试'}
          onPress={needsSignIn ? () => signInFrom() : retry}
        />
      ) : null}
    </View>
  )
}

const styles = StyleSheet.create({
  note: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12,
    padding: 14,
    borderRadius: 16,
    borderWidth: 1,
    borderColor: palette.border,
    backgroundColor: palette.surfaceDeep,
  },
  trouble: { borderColor: palette.warning },
  texts: { flex: 1, gap: 2 },
  title: { fontSize: 14.5, lineHeight: 21, fontWeight: '700', color: palette.text },
  text: { flexShrink: 1, fontSize: 13, lineHeight: 19, color: palette.textSoft },
})
