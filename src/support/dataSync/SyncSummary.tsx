/*
 * Turns the verdict on the user's data into a headline, a colour and, where sending can help, a
 * button. lookOf and titleOf both put what was refused and what is waiting before any word of
 * success. The time of the last upload and the upload switch come from the ingestion store. Once
 * the session has ended, SendNow offers the sign-in in place of the sending.
 */
import { StyleSheet, Text, View } from 'react-native'
import { useIngestionStore } from '@/capture/ingestionStore'
import { useSessionHasEnded } from '@/session/signedInUser'
import { Glyph } from '@/ui/Glyph'
import { SIGN_IN_TO_SEND, SignInAgainButton } from '@/ui/screen/SignInAgainButton'
import { CARD, palette, SecondaryButton } from '@/ui/screenKit'
import { formatLastUpload } from './lastUpload'
import type { SyncVerdict } from './syncVerdict'

/**
 * `as const` keeps the icon names as literals, and lets lookOf be typed by the keys. A null card
 * leaves the basic card style as it is.
 */
const LOOKS = {
  reading: { icon: 'ellipsis-horizontal', color: palette.textMuted, card: null },
  done: {
    icon: 'checkmark',
    color: palette.success,
    card: { borderColor: 'rgba(63, 191, 127, 0.45)', backgroundColor: 'rgba(63, 191, 127, 0.10)' },
  },
  pending: {
    icon: 'cloud-upload-outline',
    color: palette.warning,
    card: { borderColor: 'rgba(242, 181, 68, 0.50)', backgroundColor: 'rgba(242, 181, 68, 0.10)' },
  },
} as const

function lookOf(verdict: SyncVerdict | null): keyof typeof LOOKS {
  if (verdict === null) return 'reading'
  // `done` needs both: nothing refused and nothing waiting. Refused data alone keeps the card at
  // `pending`, even if there is nothing left to send.
  return verdict.refused === 0 && verdict.waiting === null ? 'done' : 'pending'
}

/**
 * Refused data takes the headline: with 2 refused it reads "2 条需处理", and whatever is still waiting
 * moves to a line of its own below.
 */
function titleOf({ refused, isExploreOnly, waiting }: SyncVerdict): string {
  if (refused > 0) return `${refused} 条${isExploreOnly ? '探索记录' : ''}需处理`
  return waiting ? `还有 ${waiting}` : '数据全部已同步'
}

interface SyncSummaryProps {
  /** Null while the phone's own data is still being read. */
  verdict: SyncVerdict | null
  isSending: boolean
  onSend: () => void
}

/** The answer to the question of every evening, and the button that helps. */
export function SyncSummary({ verdict, isSending, onSend }: SyncSummaryProps) {
  const lastUploadAt = useIngestionStore((state) => state.lastUploadAt)
  // The switch governs event data only. With it off, waiting event data brings up no button, but
  // an open explore journey still does.
  const uploadEnabled = useIngestionStore((state) => state.uploadEnabled)
  // What an event's server has refused isn't sent again: a button would do nothing.
  const canSend = verdict !== null && (verdict.isExploreOpen || (uploadEnabled && verdict.waiting !== null))
  const { icon, color, card } = LOOKS[lookOf(verdict)]
  // Without a known upload time the first entry is falsy, and the filter below drops it together
  // with its separator.
  const facts = [
    // What another phone has sent, or an earlier start, nobody knows the time of.
    lastUploadAt && `上次同步 ${formatLastUpload(lastUploadAt)}`,
    `赛事自动上传已${uploadEnabled ? '开启' : '关闭'}`,
    '探索数据联网后自动补传',
  ]
  // The look's card style comes second, so its border and background win over the basic ones. The
  // title is a polite live region, so a screen reader announces a new verdict without
  // interrupting.
  return (
    <View style={[styles.card, card]}>
      <View style={styles.top}>
        <Glyph name={icon} size={22} color={color} />
        <View style={styles.texts}>
          <Text role="heading" aria-level={2} aria-live="polite" style={styles.title}>
            {verdict ? titleOf(verdict) : '正在核对手机里的数据…'}
          </Text>
          {verdict && verdict.refused > 0 && verdict.waiting ? (
            <Text style={styles.also}>{`另有 ${verdict.waiting}`}</Text>
          ) : null}
          <Text style={styles.detail}>{facts.filter(Boolean).join(' · ')}</Text>
        </View>
      </View>
      {canSend ? <SendNow isSending={isSending} onSend={onSend} /> : null}
    </View>
  )
}

function SendNow({ isSending, onSend }: Pick<SyncSummaryProps, 'isSending' | 'onSend'>) {
  // Sending needs a live session, so both the hint and the button change together when it has
  // ended.
  const sessionHasEnded = useSessionHasEnded()
  return (
    <View style={styles.send}>
      <Text style={styles.hint}>{sessionHasEnded ? SIGN_IN_TO_SEND : '连上网络会自动补传，也可以手动'}</Text>
      {sessionHasEnded ? (
        <SignInAgainButton />
      ) : (
        <SecondaryButton
          size="compact"
          icon="cloud-upload-outline"
          label={isSending ? '补传中…' : '立即补传'}
          disabled={isSending}
          onPress={onSend}
        />
      )}
    </View>
  )
}

/**
 * The send row wraps, so on a narrow screen the button moves below its hint.
 */
const styles = StyleSheet.create({
  card: { gap: 12, padding: 16, borderRadius: 18, ...CARD },
  top: { flexDirection: 'row', gap: 12 },
  texts: { flex: 1, gap: 4 },
  title: { fontSize: 18, lineHeight: 24, fontWeight: '800', color: palette.text },
  also: { fontSize: 14, lineHeight: 20, fontWeight: '600', color: palette.warningText },
  detail: { fontSize: 12.5, lineHeight: 19, color: palette.textSoft },
  send: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', justifyContent: 'space-between', gap: 10 },
  hint: { flexShrink: 1, fontSize: 12.5, lineHeight: 18, color: palette.textSoft },
})
