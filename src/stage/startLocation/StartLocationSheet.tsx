/*
 * Presents a start location with its straight-line distance and starts driving navigation towards
 * it. Both hooks get the visible flag, so position and installed apps are looked up only while the
 * sheet is open. The main button goes one of three ways: straight to the remembered app, to a
 * chooser inside the sheet, or to a web page when no app was found. A choice is remembered only
 * after that app has really opened. Failures to open an app appear as text in the sheet, while web
 * and settings links fail silently.
 */
import { useEffect, useState } from 'react'
import { StyleSheet, Text, View } from 'react-native'
import type { StartLocation } from '@/events/stageTasks'
import { distanceMeters } from '@/execution/geodesy'
import { now } from '@/platform/clock'
import { copyText } from '@/platform/otherApps/clipboard'
import { openAppSettings, openLink } from '@/platform/otherApps/links'
import { ErrorText } from '@/ui/ErrorText'
import { SmallButton } from '@/ui/formKit'
import { Glyph } from '@/ui/Glyph'
import { SwitchRow } from '@/ui/SwitchRow'
import { ActionRow, PrimaryButton, palette, SecondaryButton } from '@/ui/screenKit'
import { ListGroup, ListRow } from '@/ui/settingsKit'
import { BottomSheet } from '@/ui/sheets/BottomSheet'
import { Tappable } from '@/ui/Tappable'
import { bearingLabel, formatStraightDistance, type NavApp, webNavigationUrl } from './navigationApps'
import { useNavigationApps } from './useNavigationApps'
import { type StartFixState, useStartFix } from './useStartFix'

interface StartLocationSheetProps {
  visible: boolean
  onClose: () => void
  location: StartLocation
  /** The stage or the route that starts here. */
  stageName: string
  /** What the organiser says about the start. */
  notice?: string | null
}

/** An older position is shown with its age. */
const FRESH_MS = 120_000

/** Where the start is, how far away, and the way into a navigation app. */
export function StartLocationSheet({ visible, onClose, location, stageName, notice }: StartLocationSheetProps) {
  // A position found during an earlier opening stays on show while a new one is sought, because
  // the hook keeps its state as long as this component is mounted.
  const { fix, lookAgain } = useStartFix(visible)
  const { offered, preferred, prefer, open } = useNavigationApps(visible)
  const [isChoosing, setChoosing] = useState(false)
  // Not reset on opening, unlike the states around it: the switch keeps its position until the
  // component unmounts.
  const [remembers, setRemembers] = useState(false)
  const [isCopied, setCopied] = useState(false)
  const [error, setError] = useState<string | null>(null)
  // Clears the traces of the last visit on opening, not on closing, so the content doesn't change
  // while the sheet is going away.
  useEffect(() => {
    if (!visible) return
    setChoosing(false)
    setError(null)
    setCopied(false)
  }, [visible])

  // A location without a name goes to the map app under the name of the stage, though the heading
  // of the sheet shows a general title instead.
  const target = { lat: location.lat, lng: location.lng, name: location.name || stageName }
  // The rejection is swallowed here because the handlers that call this don't wait for it;
  // otherwise it would surface as an unhandled rejection.
  const openWeb = () => void openLink(webNavigationUrl(target)).catch(() => {})

  // Shared by the remembered app and the chooser. On failure the chooser stays as it was, so
  // another app can be tapped at once.
  async function openApp(app: NavApp) {
    setError(null)
    try {
      // Must come before prefer: a rejection jumps to the catch, and an app that can't be opened
      // is never stored as the preferred one.
      await open(app, target)
      if (remembers) prefer(app.id)
      setChoosing(false)
    } catch {
      setError(`打不开${app.label}，请换一个试试。`)
    }
  }

  // The button is disabled while offered is null, so the last branch is reached with an empty
  // list: the phone was asked and has none of the apps.
  function navigate() {
    if (preferred) void openApp(preferred)
    else if (offered?.length) setChoosing(true)
    else openWeb()
  }

  // Joins name, address and coordinates on separate lines and leaves out empty parts. The
  // coordinates are the unshifted ones with six decimals, so 39.9 and 116.4 become "39.900000,
  // 116.400000".
  async function copyAddress() {
    const place = `${location.lat.toFixed(6)}, ${location.lng.toFixed(6)}`
    const text = [location.name, location.address, place].filter(Boolean).join('\n')
    // Both outcomes become a boolean, so a failed copy never throws and puts the label back to its
    // normal wording.
    setCopied(
      await copyText(text).then(
        () => true,
        () => false,
      ),
    )
  }

  // Once the system no longer allows asking, another request would show no prompt, so the settings
  // are the only way left. In the other case a new look asks for permission again.
  function enableLocation() {
    if (fix.state === 'denied' && !fix.canAsk) void openAppSettings().catch(() => {})
    else lookAgain()
  }

  const buttons = (
    <>
      <ActionRow>
        <SecondaryButton
          label={isCopied ? '已复制' : '复制地址'}
          icon={isCopied ? 'checkmark' : 'copy-outline'}
          onPress={copyAddress}
        />
        <PrimaryButton
          label={preferred ? `用${preferred.label}导航` : '导航去这里'}
          icon="navigate-outline"
          disabled={offered === null}
          onPress={navigate}
        />
      </ActionRow>
      {preferred && !isChoosing ? (
        <Tappable
          style={styles.link}
          onPress={() => {
            // Forgets the stored choice straight away, even if the user then closes the sheet
            // without picking another. It also makes preferred null, which returns the main button
            // to its general label.
            prefer(null)
            setChoosing(true)
          }}
        >
          <Text style={styles.linkLabel}>换一个导航应用</Text>
        </Tappable>
      ) : null}
    </>
  )

  return (
    <BottomSheet name="发车地点" visible={visible} onClose={onClose} closeLabel="关闭发车地点" buttons={buttons}>
      <View style={styles.head}>
        <Text style={styles.kicker}>发车地点 · {stageName}</Text>
        <Tappable aria-label="关闭" onPress={onClose} style={styles.close}>
          <Glyph name="close" size={20} color={palette.textMuted} />
        </Tappable>
      </View>
      <Text role="heading" style={styles.title}>
        {location.name || '发车地点'}
      </Text>
      {location.address ? <Text style={styles.text}>{location.address}</Text> : null}
      <Distance fix={fix} to={location} onEnable={enableLocation} />
      {notice ? <Text style={styles.notice}>{notice}</Text> : null}
      {isChoosing ? (
        <ListGroup title="用哪个地图导航？（驾车）">
          {offered?.map((app) => (
            <ListRow key={app.id} label={app.label} onPress={() => openApp(app)} />
          ))}
          {offered?.length === 0 ? <ListRow label="用网页导航（高德）" onPress={openWeb} /> : null}
          <SwitchRow label="记住我的选择" value={remembers} onChange={setRemembers} />
        </ListGroup>
      ) : null}
      <ErrorText text={error} />
    </BottomSheet>
  )
}

/**
 * The early returns leave only the 'ready' state for the end, which is the one state that carries
 * lat, lng and at. None of the other states blocks navigation, since the buttons don't depend on
 * the fix.
 */
function Distance({
  fix,
  to,
  onEnable,
}: {
  fix: StartFixState
  to: { lat: number; lng: number }
  onEnable: () => void
}) {
  if (fix.state === 'loading') return <Text style={styles.muted}>定位中…</Text>
  if (fix.state === 'unavailable') return <Text style={styles.muted}>暂时取不到当前位置，导航不受影响</Text>
  if (fix.state === 'denied') {
    return (
      <View style={styles.row}>
        <Text style={styles.muted}>开启定位后显示离你多远</Text>
        <SmallButton label="去开启" tone="accent" onPress={onEnable} />
      </View>
    )
  }
  // Worked out at render time, so it doesn't tick on by itself. A fix 90 seconds old shows no age;
  // one of 300,000 ms is over FRESH_MS and reads as 5 minutes.
  const age = now() - fix.at
  return (
    <Text style={styles.text}>
      直线 <Text style={styles.strong}>{formatStraightDistance(distanceMeters(fix, to))}</Text> · 在你
      {bearingLabel(fix, to)}方向
      {age > FRESH_MS ? <Text style={styles.muted}> · {Math.round(age / 60_000)} 分钟前的位置</Text> : null}
    </Text>
  )
}

const styles = StyleSheet.create({
  head: { flexDirection: 'row', alignItems: 'center', gap: 8, marginTop: -8 },
  kicker: { flex: 1, fontSize: 13, lineHeight: 18, color: palette.textMuted },
  close: { width: 44, height: 44, marginRight: -12, alignItems: 'center', justifyContent: 'center' },
  title: { fontSize: 20, lineHeight: 27, fontWeight: '800', color: palette.text },
  text: { fontSize: 14, lineHeight: 21, color: palette.textSoft },
  strong: { fontWeight: '800', color: palette.text },
  muted: { flexShrink: 1, fontSize: 13, lineHeight: 20, color: palette.textMuted },
  row: { flexDirection: 'row', alignItems: 'center', gap: 8 },
  notice: {
    padding: 12,
    borderRadius: 12,
    borderLeftWidth: 3,
    borderLeftColor: palette.warning,
    backgroundColor: palette.hairlineSoft,
    fontSize: 13.5,
    lineHeight: 20,
    color: palette.textSoft,
  },
  link: { minHeight: 44, alignItems: 'center', justifyContent: 'center' },
  linkLabel: { fontSize: 14, lineHeight: 20, fontWeight: '700', color: palette.accentText },
})
