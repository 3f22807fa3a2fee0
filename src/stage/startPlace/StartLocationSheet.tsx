/*
 * Shows where a stage begins and how far away that is, and leads there with a map app or a web
 * page. One hook supplies the apps on offer and the preferred id, the other the user's position
 * and a counter of looks. That counter, together with the visible flag, decides when the chooser,
 * the copied mark and the error are cleared. Opening an app runs through one function, whether the
 * app was remembered or just picked, so errors and remembering work alike for both.
 */
import { useState } from 'react'
import { Pressable, StyleSheet, Text, View } from 'react-native'
import type { StartLocation } from '@/events/stageTasks'
import { distanceMeters } from '@/execution/geodesy'
import { copyText } from '@/platform/clipboard'
import { now } from '@/platform/clock'
import { openAppSettings, openLink } from '@/platform/links'
import { BottomSheet } from '@/ui/BottomSheet'
import { ErrorText } from '@/ui/ErrorText'
import { Glyph } from '@/ui/Glyph'
import { PrimaryButton, SecondaryButton } from '@/ui/screenKit'
import { Toggle } from '@/ui/Toggle'
import { palette } from '@/ui/theme'
import { bearingLabel, formatStraightDistance, type NavApp, savePreferredNavApp, webNavigationUrl } from './navApps'
import { type FixState, PLATFORM, useNavApps, useOwnPlace } from './useStartPlace'

interface StartLocationSheetProps {
  visible: boolean
  onClose: () => void
  location: StartLocation
  /** Or the name of the route that begins there. */
  stageName: string
  /** The organiser's word on the start. */
  notice: string | null
}

/** A position older than this says how old it is. */
const SHOW_AGE_AFTER_MS = 120_000

/** Where a stage begins, how far it is, and the way there. */
export function StartLocationSheet({ visible, onClose, location, stageName, notice }: StartLocationSheetProps) {
  const { offered, preferredId, setPreferredId } = useNavApps(visible)
  const { fix, lookAgain, tries } = useOwnPlace(visible)
  const [isChoosing, setIsChoosing] = useState(false)
  const [remembers, setRemembers] = useState(false)
  const [isCopied, setIsCopied] = useState(false)
  const [error, setError] = useState<string | null>(null)

  // Each opening, and each new look, begins clean.
  const look = visible ? tries : null
  // Starts out equal to look, so the first render resets nothing.
  const [lastLook, setLastLook] = useState(look)
  // Sets state during render, which makes React run the component again before its children are
  // drawn, so an old error never flashes up. Closing turns look into null, so opening again counts
  // as a change even if tries is the same as before. Storing look first is what ends the
  // repetition; without it every render would set state again.
  if (look !== lastLook) {
    setLastLook(look)
    setIsChoosing(false)
    setIsCopied(false)
    setError(null)
  }

  // The map app needs some label for the pin, so a nameless location borrows the name of the
  // stage.
  const target = { lat: location.lat, lng: location.lng, name: location.name || stageName }
  // Searched among the apps on offer, so a remembered app that is no longer offered gives
  // undefined, and the button goes back to its general label.
  const preferred = offered?.find(({ id }) => id === preferredId)
  // Runs without anyone waiting for it, so a failure ends here and leaves the sheet as it was.
  const openWeb = () => void openLink(webNavigationUrl(target)).catch(() => {})

  // Never rejects, as the link is the only thing awaited and its failure is caught. That is why
  // callers can drop the promise with void.
  async function open(app: NavApp) {
    setError(null)
    try {
      await openLink(app.url(target, PLATFORM))
    } catch {
      setError(`打不开${app.label}，请换一个试试。`)
      // Leaves before the remembering below, so an app that failed to open is not stored, and an
      // open chooser stays open for another try.
      return
    }
    if (remembers) {
      // Storage and the state on screen are separate: the first serves later openings, the second
      // changes the button now. Both must be given the same id.
      void savePreferredNavApp(app.id)
      setPreferredId(app.id)
    }
    setIsChoosing(false)
  }

  // A remembered app skips the chooser. An empty list leads to the web page; a list that is still
  // null can't get here, because the button is disabled until it arrives.
  function navigate() {
    if (preferred) void open(preferred)
    else if (offered?.length) setIsChoosing(true)
    else openWeb()
  }

  // Copies up to three lines and skips a missing name or address. The coordinates are always
  // there, so the text is never empty. The label changes only once the copy has succeeded, and a
  // failure sets it back.
  const copy = () => {
    const place = `${location.lat.toFixed(6)}, ${location.lng.toFixed(6)}`
    copyText([location.name, location.address, place].filter(Boolean).join('\n')).then(
      () => setIsCopied(true),
      () => setIsCopied(false),
    )
  }

  return (
    <BottomSheet
      visible={visible}
      onClose={onClose}
      closeLabel="关闭发车地点"
      buttons={
        <View style={styles.buttons}>
          <View style={styles.button}>
            <SecondaryButton
              label={isCopied ? '已复制' : '复制地址'}
              icon={isCopied ? 'checkmark' : 'copy-outline'}
              onPress={copy}
            />
          </View>
          <View style={[styles.button, styles.mainButton]}>
            <PrimaryButton
              label={preferred ? `用${preferred.label}导航` : '导航去这里'}
              icon="navigate"
              disabled={offered === null}
              onPress={navigate}
            />
          </View>
        </View>
      }
    >
      <View style={styles.head}>
        <Text numberOfLines={1} style={styles.eyebrow}>{`发车地点 · ${stageName}`}</Text>
        <Pressable role="button" aria-label="关闭" hitSlop={12} onPress={onClose}>
          <Glyph name="close" size={22} color={palette.textMuted} />
        </Pressable>
      </View>
      <Text role="heading" style={styles.title}>
        {location.name || '发车地点'}
      </Text>
      {location.address ? <Text style={styles.line}>{location.address}</Text> : null}
      <DistanceLine fix={fix} location={location} lookAgain={lookAgain} />
      {notice ? <Text style={styles.notice}>{notice}</Text> : null}
      {isChoosing ? (
        <View style={styles.chooser}>
          <Text style={styles.question}>用哪个地图导航？（驾车）</Text>
          {offered?.map((app) => (
            <AppRow key={app.id} label={app.label} onPress={() => void open(app)} />
          ))}
          {offered?.length ? null : <AppRow label="用网页导航（高德）" onPress={openWeb} />}
          <View style={styles.remember}>
            <Text style={styles.line}>记住我的选择</Text>
            <Toggle label="记住我的选择" value={remembers} onChange={setRemembers} />
          </View>
        </View>
      ) : null}
      <ErrorText text={error} />
      {preferred && !isChoosing ? (
        <Pressable
          role="button"
          style={styles.change}
          onPress={() => {
            // The order of these calls doesn't matter to the screen, but all three are needed: the
            // first forgets the choice for later, the second frees the main button now, and the
            // third shows the list. The choice is gone even if the user picks nothing afterwards.
            void savePreferredNavApp(null)
            setPreferredId(null)
            setIsChoosing(true)
          }}
        >
          <Text style={styles.link}>换一个导航应用</Text>
        </Pressable>
      ) : null}
    </BottomSheet>
  )
}

/**
 * Used for map apps and for the web page alike, so it knows only a label and what to do when
 * pressed.
 */
const AppRow = ({ label, onPress }: { label: string; onPress: () => void }) => (
  <Pressable role="button" onPress={onPress} style={({ pressed }) => [styles.app, pressed && styles.pressed]}>
    <Text style={styles.appLabel}>{label}</Text>
    <Glyph name="chevron-forward" size={18} color={palette.textMuted} />
  </Pressable>
)

/**
 * Handles the three states without a position first, which leaves a fix with coordinates and a
 * time for the sentence at the end. A missing position costs only this line; the navigation
 * buttons work without it.
 */
function DistanceLine({ fix, location, lookAgain }: { fix: FixState; location: StartLocation; lookAgain: () => void }) {
  if (fix.kind === 'loading') return <Text style={styles.muted}>定位中…</Text>
  if (fix.kind === 'unavailable') return <Text style={styles.muted}>暂时取不到当前位置，导航不受影响</Text>
  if (fix.kind === 'denied') {
    // A fresh look can bring up the permission prompt only while the system still allows asking.
    // After that the way leads through the app settings, and a failure to open them is ignored.
    const enable = () => (fix.canAsk ? lookAgain() : void openAppSettings().catch(() => {}))
    return (
      <View style={styles.denied}>
        <Text style={[styles.muted, styles.shrinks]}>开启定位后显示离你多远</Text>
        <Pressable role="button" hitSlop={12} onPress={enable}>
          <Text style={styles.link}>去开启</Text>
        </Pressable>
      </View>
    )
  }
  // Measured when the line is drawn, against the time the position was taken. At exactly 120,000
  // ms no age is shown; at 200,000 ms the quotient is 3.33 and the text says 3 minutes.
  const ageMs = now() - fix.at
  return (
    <Text style={styles.line}>
      {'直线 '}
      <Text style={styles.strong}>{formatStraightDistance(distanceMeters(fix, location))}</Text>
      {` · 在你${bearingLabel(fix, location)}方向`}
      {ageMs > SHOW_AGE_AFTER_MS ? (
        <Text style={styles.muted}>{` · ${Math.round(ageMs / 60_000)} 分钟前的位置`}</Text>
      ) : null}
    </Text>
  )
}

const styles = StyleSheet.create({
  head: { flexDirection: 'row', alignItems: 'center', gap: 12 },
  eyebrow: { flex: 1, fontSize: 13, lineHeight: 19, color: palette.textMuted },
  title: { fontSize: 21, lineHeight: 28, fontWeight: '800', color: palette.text },
  line: { fontSize: 15, lineHeight: 22, color: palette.textSoft },
  strong: { fontWeight: '800', color: palette.text },
  muted: { fontSize: 14, lineHeight: 22, color: palette.textMuted },
  denied: { flexDirection: 'row', alignItems: 'center', gap: 12 },
  shrinks: { flexShrink: 1 },
  link: { fontSize: 14, lineHeight: 22, fontWeight: '700', color: palette.accentText },
  notice: {
    padding: 12,
    borderLeftWidth: 3,
    borderLeftColor: palette.warning,
    borderRadius: 8,
    backgroundColor: palette.hairlineSoft,
    fontSize: 14,
    lineHeight: 21,
    color: palette.textSoft,
  },
  chooser: { gap: 6, marginTop: 4 },
  question: { fontSize: 14, lineHeight: 21, fontWeight: '700', color: palette.text },
  app: {
    minHeight: 52,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'space-between',
    paddingHorizontal: 14,
    borderRadius: 12,
    backgroundColor: palette.surfaceRaised,
  },
  pressed: { opacity: 0.6 },
  appLabel: { fontSize: 16, fontWeight: '600', color: palette.text },
  remember: { minHeight: 48, flexDirection: 'row', alignItems: 'center', justifyContent: 'space-between' },
  change: { minHeight: 44, justifyContent: 'center', alignSelf: 'flex-start' },
  buttons: { flexDirection: 'row', gap: 10 },
  button: { flex: 1 },
  mainButton: { flex: 1.5 },
})
