import type { ErrorBoundaryProps } from 'expo-router'
import { Component, type ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import { myEventsOf, stageTasksOf } from '@/events/workbench/lists'
import { useWorkbenchStore } from '@/events/workbenchStore'
import { reloadApp } from '@/platform/appControl'
import { lostByReload } from '@/platform/withoutReload'
import { ask, forgetUnseen } from '@/server/answers'
import { currentAccessToken } from '@/session/signedInUser'
import { appAlert } from '@/ui/dialogs/dialogs'
import { EmptyState } from '@/ui/screen/notices'
import { openTab } from '@/ui/screen/openTab'
import { PrimaryButton, palette, SecondaryButton } from '@/ui/screenKit'

/** Keeps a screen that breaks to itself: the rest of the app, a running recording included, goes on. */
export class ScreenBoundary extends Component<{ children: ReactNode }, { error: Error | null }> {
  override state = { error: null }

  static getDerivedStateFromError = (error: Error) => ({ error })

  retry = () => new Promise<void>((resolve) => this.setState({ error: null }, resolve))

  override render() {
    const { error } = this.state
    return error ? <BrokenScreen error={error} retry={this.retry} /> : this.props.children
  }
}

/** A browser fetches the code of a screen when it is opened, and remembers for good when it couldn't. */
const isCodeMissing = (error: Error) => error.name === 'AsyncRequireError'

const reload = () => reloadApp('重新加载页面').catch(() => appAlert('还是没有连上', '请检查网络，联网后再试一次。'))

function startAfresh() {
  const lost = lostByReload()
  if (lost === '') return reload()
  appAlert('重新加载？', `要重新加载才能打开这个页面。${lost}`, [
    { text: '取消', style: 'cancel' },
    { text: '重新加载', onPress: reload },
  ])
}

/** Asks for what the screen may have broken over. Resolves when the server has answered. */
async function askAnew(): Promise<void> {
  forgetUnseen()
  const token = currentAccessToken()
  const { mayEventsCome, selectedEventId } = useWorkbenchStore.getState()
  if (!token || !mayEventsCome) return
  await Promise.allSettled([ask(myEventsOf(token)), selectedEventId && ask(stageTasksOf(token, selectedEventId))])
}

/** Stands in place of a screen that broke or whose code didn't arrive. */
export function BrokenScreen({ error, retry }: ErrorBoundaryProps) {
  const toFirstTab = async () => {
    await retry()
    openTab('discover')
  }
  const tryAgain = async () => {
    const asked = askAnew()
    await retry()
    await asked
    await retry()
  }
  const missing = isCodeMissing(error)
  return (
    <View style={styles.page}>
      <View style={styles.notice}>
        <EmptyState
          icon={missing ? 'cloud-offline-outline' : 'construct-outline'}
          title={missing ? '页面没有加载出来' : '这个页面出了点问题'}
          body={missing ? '请检查网络，然后再试一次。' : '可以再试一次，或者先回到首页。'}
          action={
            <View style={styles.actions}>
              <PrimaryButton label="再试一次" onPress={missing ? startAfresh : tryAgain} />
              <SecondaryButton label="回到首页" onPress={toFirstTab} />
            </View>
          }
        />
      </View>
    </View>
  )
}

const styles = StyleSheet.create({
  page: { flex: 1, justifyContent: 'center', alignItems: 'center', padding: 16, backgroundColor: palette.bg },
  notice: { width: '100%', maxWidth: 420 },
  actions: { gap: 10 },
})
