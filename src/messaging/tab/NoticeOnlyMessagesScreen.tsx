/*
 * Draws the messages tab as a plain list of notices, with the actions for them in the header.
 * useNoticeList supplies pulling to refresh and marking as read, the store supplies the unread
 * count, and NotificationFeed gets just the access token and draws the list.
 */
import { router } from 'expo-router'
import { StyleSheet, View } from 'react-native'
import type { SignedInUser } from '@/session/authSession'
import { ScreenHeader } from '@/ui/covers'
import { Glyph } from '@/ui/Glyph'
import { AppScreen, palette } from '@/ui/screenKit'
import { Tappable } from '@/ui/Tappable'
import { NotificationFeed } from '../notifications/NotificationFeed'
import { BarAction } from '../notifications/noticeKit'
import { useNotificationStore } from '../notifications/notificationStore'
import { useNoticeList } from '../notifications/useNoticeList'

/** The tab of a build without group chat. */
export function NoticeOnlyMessagesScreen({ user }: { user: SignedInUser }) {
  // Only decides whether the button for marking all as read is there: at 0 it goes, and the
  // settings button stays.
  const unread = useNotificationStore((state) => state.unread)
  // The pull props must be spread onto AppScreen, or pulling does nothing.
  const { pull, readAll } = useNoticeList(user)
  return (
    <AppScreen compactTop compactBottom hideAuthButton {...pull}>
      <ScreenHeader
        title="消息"
        right={
          <View style={styles.actions}>
            {unread > 0 ? <BarAction label="全部已读" onPress={readAll} /> : null}
            <Tappable
              aria-label="通知设置"
              onPress={() => router.push('/notification-settings')}
              style={styles.settings}
            >
              <Glyph name="settings-outline" size={21} color={palette.textSoft} />
            </Tappable>
          </View>
        }
      />
      <NotificationFeed accessToken={user.accessToken} />
    </AppScreen>
  )
}

/**
 * The 21-point glyph sits in a box of 44 by 44, which is easier to hit with a finger.
 */
const styles = StyleSheet.create({
  actions: { flexDirection: 'row', alignItems: 'center' },
  settings: { width: 44, height: 44, alignItems: 'center', justifyContent: 'center' },
})
