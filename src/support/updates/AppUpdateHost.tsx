/*
 * Checks for an app update on mount and on each return to the foreground, and shows a dialog for
 * it once nobody is driving. The host takes the verdict from the update store, holds it back until
 * the session, the run and the journey have been read for the current user and none is under way,
 * and tells the store when a version has come into view. Checking and showing are independent, so
 * an offer found during a drive stays pending and appears afterwards. The dialog's buttons lead
 * back to the store or on to openUpdate.
 */
import { usePathname } from 'expo-router'
import { useEffect, useRef } from 'react'
import { StyleSheet, Text, View } from 'react-native'
import type { ExecutionStatus } from '@/execution/executionState'
import { useExecutionStore } from '@/execution/executionStore'
import { useLiveJourney } from '@/explore/liveJourney'
import { onAppStateChange } from '@/platform/appState'
import { useAuthStore } from '@/session/authStore'
import { Glyph } from '@/ui/Glyph'
import { PrimaryButton, palette, SecondaryButton } from '@/ui/screenKit'
import { Card, CardButtons, CardModal } from '@/ui/sheets/CardModal'
import { downloadPage, openUpdate } from './openUpdate'
import { type LatestVersion, sizeText } from './updateRules'
import { useAppUpdateStore } from './updateStore'

/**
 * 'syncing' belongs here too, so the dialog stays away until the run has left that status as well.
 */
const RUN_STATUSES: ExecutionStatus[] = ['waiting_start', 'running', 'finish_armed', 'syncing']

/**
 * Compared as prefixes, so an entry also covers longer paths that begin with it.
 */
const UPDATE_HIDDEN_ROUTES = [
  '/roadbook-mode',
  '/stage-start',
  '/stage-complete',
  '/explore-trip',
  '/explore-start',
  '/explore-approach',
]

/** After a start the run or the journey that is under way has yet to be read. */
function useIsKnown(): boolean {
  const isSessionRead = useAuthStore(({ isHydrated }) => isHydrated)
  const userId = useAuthStore(({ session }) => session?.user.id ?? null)
  // Being hydrated is not enough: the data must belong to the user signed in now, or after a
  // switch of accounts the previous user's idle run would answer for the new one.
  const isRunRead = useExecutionStore((state) => state.isHydrated && state.nodePassQueueUserId === userId)
  const isJourneyRead = useLiveJourney(({ readFor }) => readFor === userId)
  // Signed out, there is no user whose run or journey could still be waiting to be read, so the
  // session alone decides.
  return isSessionRead && (userId === null || (isRunRead && isJourneyRead))
}

/** Nobody is asked anything while they drive, nor on the way to it. */
function useMayAsk(): boolean {
  const isKnown = useIsKnown()
  const path = usePathname()
  const isRun = useExecutionStore((state) => RUN_STATUSES.includes(state.execution.status))
  const isJourney = useLiveJourney((state) => state.live !== null)
  return isKnown && !isRun && !isJourney && !UPDATE_HIDDEN_ROUTES.some((route) => path.startsWith(route))
}

/** Looks for a new version when the app comes to the front, and offers it when nobody is on the way. */
export function AppUpdateHost() {
  const { pending, result, markShown } = useAppUpdateStore()
  const latest = result?.latest ?? null
  // useMayAsk() has to stand first: it calls hooks, and behind an && it would be skipped in some
  // renders and break their order.
  const isVisible = useMayAsk() && pending && latest !== null && result?.update !== 'none'
  const counted = useRef<number | null>(null)

  useEffect(() => {
    // Goes through getState(), so the effect needs no dependencies and the listener is set up once
    // per mount.
    const check = () => void useAppUpdateStore.getState().check()
    check()
    return onAppStateChange((state) => state === 'active' && check())
  }, [])

  useEffect(() => {
    // A later check brings a new `latest` object and runs this effect again even for the same
    // version. The ref keeps that, and a dialog that hides and returns, from being counted twice
    // in one mount.
    if (!isVisible || !latest || counted.current === latest.versionCode) return
    counted.current = latest.versionCode
    markShown()
  }, [isVisible, latest, markShown])

  // Stays mounted but invisible while an offer waits; nothing is rendered until a check has
  // brought a version.
  return latest && <UpdateDialog visible={isVisible} latest={latest} />
}

function UpdateDialog({ visible, latest }: { visible: boolean; latest: LatestVersion }) {
  const { result, source, currentName, dismiss } = useAppUpdateStore()
  const isForced = result?.update === 'force'
  const isStore = source === 'store'
  const size = isStore ? '' : sizeText(latest.sizeBytes)
  // Either name may be missing: '1.18' and '1.19' give '1.18 → 1.19', while without a current name
  // '1.19' stands alone, with no arrow.
  const versions = [currentName, latest.versionName].filter(Boolean).join(' → ')

  return (
    <CardModal name="新版本" visible={visible} onBack={dismiss}>
      <Card
        title={isForced ? '需要更新后才能继续使用' : isStore ? '应用商店有新版本' : '发现新版本'}
        buttons={
          <CardButtons>
            {isForced ? null : <SecondaryButton label="以后再说" onPress={dismiss} />}
            <PrimaryButton
              label={isStore ? '去应用商店' : '去更新'}
              onPress={() => {
                // Not awaited, since openUpdate never rejects. The dismiss() after it has no
                // effect on a forced update, so that dialog is still there when the user comes
                // back.
                void openUpdate()
                dismiss()
              }}
            />
          </CardButtons>
        }
      >
        <View style={[styles.tile, isForced && styles.forcedTile]}>
          <Glyph name={isForced ? 'alert' : 'arrow-up'} size={22} color={isForced ? palette.danger : palette.accent} />
        </View>
        <Text style={styles.versions}>{[versions, size].filter(Boolean).join(' · ')}</Text>
        {isForced ? <Text style={styles.note}>· 当前版本太旧，部分功能已经不能正常使用</Text> : null}
        {latest.notes.map((note) => (
          <Text key={note} style={styles.note}>{`· ${note}`}</Text>
        ))}
        <Text style={styles.hint}>{hintFor(isForced, isStore)}</Text>
      </Card>
    </CardModal>
  )
}

/**
 * The store's text wins even when the update is forced; the address for a computer appears only
 * for a forced update of an app from elsewhere.
 */
function hintFor(isForced: boolean, isStore: boolean): string {
  if (isStore) return '你是从应用商店安装的，请在应用商店里更新。'
  if (!isForced) {
    return '点「去更新」会用浏览器打开官网下载页，下载后点安装包覆盖安装，路书和记录都会保留。'
  }
  // The scheme is dropped because the address is there to be typed by hand; the path stays.
  const address = downloadPage().replace(/^https?:\/\//, '')
  return `更新不会丢失已下载的路书和轨迹记录。如果下载不了，可以在电脑上打开 ${address}。`
}

const styles = StyleSheet.create({
  tile: {
    width: 44,
    height: 44,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: 14,
    backgroundColor: palette.accentSoft,
  },
  forcedTile: { backgroundColor: 'rgba(230, 83, 75, 0.14)' },
  versions: { fontSize: 14, lineHeight: 21, fontWeight: '700', color: palette.textSoft },
  note: { fontSize: 14, lineHeight: 22, color: palette.text },
  hint: { fontSize: 12.5, lineHeight: 19, color: palette.textMuted },
})
