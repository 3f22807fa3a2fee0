/*
 * Explains in a single note why a journey's data is still on the phone, and offers the action that
 * fits the cause. The causes are tested in a fixed order and the first match wins, so moving a
 * branch changes what people are told. Retrying goes through the trip store, whose `syncing` flag
 * then turns the note into a progress message.
 */
import { router } from 'expo-router'
import type { ReactNode } from 'react'
import { StyleSheet, Text, View } from 'react-native'
import { useSessionHasEnded } from '@/session/signedInUser'
import { Glyph, type GlyphName } from '@/ui/Glyph'
import { SIGN_IN_TO_SEND, SignInAgainButton } from '@/ui/screen/SignInAgainButton'
import { palette, SecondaryButton } from '@/ui/screenKit'
import { useOpenElsewhere } from '../openTrips'
import { useExploreTripStore } from '../tripStore'
import { type FinishedJourney, pendingText } from './journeyResult'

/** What of the journey hasn't reached the server, and why; nothing when all of it has. */
export function UploadNote({ journey }: { journey: FinishedJourney }) {
  const { isPrivate, pending, issue, refusal } = journey
  // These hooks stand before the first return because React needs the same hooks in the same order
  // on every render.
  const openElsewhere = useOpenElsewhere(journey.isKeptOut)
  const isSyncing = useExploreTripStore((state) => state.syncing)
  const hasSessionEnded = useSessionHasEnded()
  // Comes before the pending count, since a private journey isn't waiting for an upload, whatever
  // the count says.
  if (isPrivate) {
    const text = '这段旅程选了都不上传，成绩只在这台手机上，没有名次和探索值。'
    return <Note icon="phone-portrait-outline" text={text} />
  }
  if (pending.total === 0) return null
  const what = pendingText(pending)
  // Tested before `issue`, so a retry shows progress instead of the trouble left from the last
  // attempt.
  if (isSyncing) return <Note title="正在上传…" />
  if (issue === null) return <Note title={`还有 ${what}等待上传`} />
  // Shared by the offline note and the last one. The two cases between them offer a different
  // action, because sending again wouldn't remove their cause.
  const again = <SecondaryButton size="compact" label="重试" onPress={() => sendAgain(refusal !== null)} />
  // Precedes the sign-in case: without a network, signing in couldn't succeed either.
  if (issue === 'offline') {
    const text = `${what}在手机上，联网后自动上传。`
    return <Note icon="cloud-offline-outline" title="现在没有网络" text={text} action={again} />
  }
  const title = `${what}还没传上去`
  if (hasSessionEnded) {
    return <Note isTrouble title={title} text={SIGN_IN_TO_SEND} action={<SignInAgainButton size="compact" />} />
  }
  if (openElsewhere) {
    const { routeId, routeName } = openElsewhere
    const look = () => router.push({ pathname: '/explore-start', params: { routeId } })
    const text = `「${routeName}」还没结束，可能正在另一台手机上进行。它结束以后，这一趟才有成绩。数据在手机上，不会丢。`
    return (
      <Note
        isTrouble
        title={title}
        text={text}
        action={<SecondaryButton size="compact" label="去看看" onPress={look} />}
      />
    )
  }
  // The pattern matches a closing 。 or the bare end of the text, so '不收' and '不收。' both become
  // '不收。' and the next sentence can follow directly. Without a refusal the blame goes to the
  // server, as the offline case has already returned.
  const reason = refusal?.replace(/。?$/, '。') ?? '是服务器的问题，不是你的网络。'
  return <Note isTrouble title={title} text={`${reason}数据在手机上，不会丢。`} action={again} />
}

/** A journey that was refused as a whole waits longer each time, unless somebody asks for it. */
function sendAgain(isRefused: boolean): void {
  // `retryRejected` has to come before `flush`, so that the flush already works with the refused
  // journey released. The flush isn't awaited; its outcome reaches the note through the store and
  // the journey.
  const { retryRejected, flush } = useExploreTripStore.getState()
  if (isRefused) retryRejected()
  void flush()
}

interface NoteProps {
  icon?: GlyphName
  title?: string
  text?: string
  isTrouble?: boolean
  action?: ReactNode
}

/**
 * `isTrouble` changes only the border colour; the icon has to be chosen separately.
 */
const Note = ({ icon = 'cloud-upload-outline', title, text, isTrouble = false, action }: NoteProps) => (
  <View style={[styles.note, isTrouble && styles.trouble]}>
    <Glyph name={icon} size={20} color={palette.textSoft} />
    <View style={styles.texts}>
      {title ? <Text style={styles.title}>{title}</Text> : null}
      {text ? <Text style={styles.text}>{text}</Text> : null}
    </View>
    {action}
  </View>
)

/**
 * `texts` asks for a width of 180. If icon, texts and action don't fit in one row with that, the
 * wrap moves the action down.
 */
const styles = StyleSheet.create({
  // Where the words would fall apart beside the button, the button stands below them.
  note: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'center',
    gap: 12,
    padding: 14,
    borderRadius: 16,
    borderWidth: 1,
    borderColor: palette.border,
    backgroundColor: palette.surfaceDeep,
  },
  trouble: { borderColor: palette.warning },
  texts: { flexGrow: 1, flexShrink: 1, flexBasis: 180, gap: 2 },
  title: { fontSize: 14.5, lineHeight: 21, fontWeight: '700', color: palette.text },
  text: { flexShrink: 1, fontSize: 13, lineHeight: 19, color: palette.textSoft },
})
