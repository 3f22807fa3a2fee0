/*
 * Tells the user how a check-in or a task came out, on a card that leaves by itself. The verdict
 * sorts it into three states, which the title and the closing line follow: held back, confirmed,
 * or recorded and not yet judged. A verdict that comes in while the card is up changes its texts
 * without starting its time anew. The timer, a tap and the back action all end in the same
 * `onDone`.
 */
import { useEffect, useEffectEvent } from 'react'
import { Image, Pressable, StyleSheet, Text, View } from 'react-native'
import { usePictureUri } from '@/platform/pictures/pictureFiles'
import type { FilePlace } from '@/platform/storage/byteFiles'
import { Glyph } from '@/ui/Glyph'
import { useCarStyles, useCarTimes } from '@/ui/screen/inCar'
import { palette } from '@/ui/screenKit'
import { FullModal } from '@/ui/sheets/FullModal'
import { PointSymbol } from '../../points/PointSymbol'
import type { TripPoint } from '../../trip/exploreTrip'
import { useFate } from './sheetParts'

const SHOWN_MS = 2200

interface CheckinSuccessProps {
  point: TripPoint
  /** The server's word on the check-in; null until it has judged. */
  verdict: string | null
  /**
   * Read only while the check-in is held back; null then gives a general sentence in its place.
   */
  verdictNote: string | null
  /** Points earned just now. */
  gained: { checkin: number; task: number }
  /** How many of the route's stamps the user has, this one included. */
  stamp: { count: number; total: number }
  /**
   * Shown only once the check-in is confirmed, as until then the progress may not count it.
   */
  progressText: string
  photoUri: FilePlace | null
  /**
   * A tap doesn't stop the timer, only unmounting does. A caller that leaves the card mounted is
   * called again when the time is up.
   */
  onDone: () => void
}

/** A check-in or a task is done: for two seconds, or until a tap. */
export function CheckinSuccess(props: CheckinSuccessProps) {
  const { point, verdict, verdictNote, gained, stamp, progressText, photoUri, onDone } = props
  const styles = useCarStyles(STYLES)
  const times = useCarTimes()
  const fate = useFate()
  // Gives the timer the newest `onDone` without making it a dependency. As one, each new function
  // from the parent would start the 2.2 seconds again.
  const finish = useEffectEvent(onDone)
  useEffect(() => {
    const timer = setTimeout(() => finish(), SHOWN_MS)
    // Without this the timer would still call `onDone` after a tap has closed the card, and might
    // close what came next.
    return () => clearTimeout(timer)
  }, [])
  // The picture and its line appear only when there is an address to load it from.
  const photo = usePictureUri(photoUri)
  // `pending` is a verdict here, given by the server; a check-in that it hasn't judged has null
  // and isn't held.
  const isHeld = verdict === 'invalid' || verdict === 'pending'
  const isConfirmed = verdict === 'valid'
  // With 10 for the check-in and 5 for the task the card says +15 and names both parts; with 0 for
  // the task it says +10 alone. A held check-in gives 0, which hides the line. One not yet judged
  // shows its points already.
  const gain = isHeld ? 0 : gained.checkin + gained.task
  // Held goes first, then confirmed; what remains is null or a verdict unknown here, and both read
  // as recorded on the phone.
  const progress = isHeld
    ? (verdictNote ?? '这次打卡尚未通过核对，暂不计分')
    : isConfirmed
      ? progressText
      : fate('已记在手机上，联网后核对打卡与得分')
  return (
    <FullModal name={point.name} visible onBack={onDone}>
      <Pressable role="button" aria-label="回到路书" onPress={onDone} style={styles.mask}>
        <View style={styles.card} accessibilityLiveRegion="polite">
          <View style={styles.badge}>
            <Glyph name={isHeld ? 'alert' : 'checkmark'} size={30 * times} color="#FFFFFF" />
          </View>
          <Text style={styles.title}>
            {point.name} {isHeld ? '待核对' : isConfirmed ? '已打卡' : '已记录'}
          </Text>
          {gain > 0 ? (
            <Text style={styles.gain}>
              +{gain} 分{gained.task === 0 ? '' : `（打卡 ${gained.checkin} · 任务 ${gained.task}）`}
            </Text>
          ) : null}
          {isConfirmed && point.symbol?.shape === 'stamp' ? (
            <View style={styles.stamp}>
              <PointSymbol size={40 * times} symbol={point.symbol} />
              <View style={styles.stampTexts}>
                <Text style={styles.stampTitle}>收集到邮戳 {point.name}</Text>
                <Text style={styles.muted}>
                  这条路线的邮戳 {stamp.count} / {stamp.total}
                </Text>
              </View>
            </View>
          ) : null}
          <Text style={styles.muted}>{progress}</Text>
          {photo ? (
            <>
              <Image source={{ uri: photo }} resizeMode="cover" style={styles.photo} />
              <Text style={styles.muted}>任务照片已存，{fate('联网后上传')}</Text>
            </>
          ) : null}
        </View>
      </Pressable>
    </FullModal>
  )
}

const STYLES = StyleSheet.create({
  mask: { flex: 1, alignItems: 'center', justifyContent: 'center', padding: 24, backgroundColor: 'rgba(0, 0, 0, 0.6)' },
  card: {
    width: '100%',
    maxWidth: 360,
    alignItems: 'center',
    gap: 10,
    padding: 22,
    borderRadius: 22,
    backgroundColor: palette.dialog,
  },
  badge: {
    width: 56,
    height: 56,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: 28,
    backgroundColor: '#177245',
  },
  title: { textAlign: 'center', fontSize: 19, lineHeight: 27, fontWeight: '800', color: palette.text },
  gain: { fontSize: 16, lineHeight: 23, fontWeight: '800', color: palette.accentText },
  stamp: { flexDirection: 'row', alignItems: 'center', gap: 12 },
  stampTexts: { flexShrink: 1 },
  stampTitle: { fontSize: 14.5, lineHeight: 21, fontWeight: '700', color: palette.text },
  muted: { textAlign: 'center', fontSize: 13, lineHeight: 19, color: palette.textSoft },
  photo: { width: '100%', height: 150, borderRadius: 14, backgroundColor: palette.surfaceRaised },
})
