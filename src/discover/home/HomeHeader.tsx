/*
 * Draws the top of the home pages in three forms, chosen by session state. A signed-in user gets
 * the brand bar with their avatar and, under it, a greeting and the date; a guest gets the bar
 * with a login button; in between, the bar stands alone. HomeTopBar and HomeGreeting keep no state
 * and draw what they are given, while HomeHeader and Greeted read the stores and clock and pass
 * the results down.
 */
import type { ReactNode } from 'react'
import { Pressable, StyleSheet, Text, View } from 'react-native'
import { UserAvatar } from '@/accounts/avatar/AvatarPicture'
import { profileOf, useMyAvatar, useMyProfileText } from '@/accounts/avatar/avatarStore'
import { requirePrivacyConsent } from '@/consent/privacyStore'
import type { SignedInUser } from '@/session/authSession'
import { useAuthStore } from '@/session/authStore'
import { useSignedInUser } from '@/session/signedInUser'
import { usePhoneClock } from '@/stage/useStageClock'
import { useQuestion } from '@/ui/loading/useLoaded'
import { openTab } from '@/ui/screen/openTab'
import { useIsGuest } from '@/ui/screen/useIsGuest'
import { Tappable } from '@/ui/Tappable'
import { palette } from '@/ui/theme'
import { greetingFor, todayLabel } from './homeTexts'

interface HomeTopBarProps {
  /** Stands first on the right. */
  trailing?: ReactNode
  /**
   * Drawn only together with onAvatar; either of the two alone shows nothing.
   */
  avatar?: ReactNode
  onAvatar?: () => void
  onLogin?: () => void
}

export const HomeTopBar = ({ trailing, avatar, onAvatar, onLogin }: HomeTopBarProps) => (
  <View style={styles.bar}>
    <View style={styles.brand} role="heading" aria-label="Ranvik">
      <View style={styles.dot} />
      <Text style={styles.name}>Ranvik</Text>
      <Text style={styles.capitals}>RANVIK</Text>
    </View>
    {trailing}
    {avatar && onAvatar ? (
      <Pressable role="button" aria-label="我的" hitSlop={8} onPress={onAvatar}>
        {avatar}
      </Pressable>
    ) : null}
    {onLogin ? (
      <Tappable onPress={onLogin} style={styles.login}>
        <Text style={styles.loginLabel}>登录</Text>
      </Tappable>
    ) : null}
  </View>
)

/** The head of the home pages: who is here, and what day it is where events are run. */
export function HomeHeader({ trailing }: Pick<HomeTopBarProps, 'trailing'>) {
  // The user is checked before the guest flag, so a signed-in user is greeted whatever that flag
  // says. The key on the user id makes React mount Greeted afresh when the account changes, so no
  // hook state passes from one account to the next.
  const user = useSignedInUser()
  const isGuest = useIsGuest()
  if (user) return <Greeted key={user.userId} {...user} trailing={trailing} />
  // Neither signed in nor a guest: no login button is offered until useIsGuest says so.
  if (!isGuest) return <HomeTopBar trailing={trailing} />
  // The profile tab opens only if requirePrivacyConsent returns a truthy value; otherwise the
  // press goes no further.
  return <HomeTopBar trailing={trailing} onLogin={() => requirePrivacyConsent() && openTab('profile')} />
}

function Greeted({ userId, accessToken, trailing }: SignedInUser & Pick<HomeTopBarProps, 'trailing'>) {
  const avatar = useMyAvatar(userId)
  const profile = useMyProfileText(userId)
  const displayName = useAuthStore((state) => state.session?.user.displayName)
  // The profile's nickname wins, then the session's display name, then empty text. Because ??
  // passes over only null and undefined, an empty nickname is kept and hides the display name.
  const name = profile?.displayNickname ?? displayName ?? ''
  const time = usePhoneClock()
  useQuestion(profileOf({ userId, accessToken }), '')

  return (
    <View style={styles.header}>
      <HomeTopBar
        trailing={trailing}
        avatar={<UserAvatar avatar={avatar} name={name} userId={userId} size={36} ring />}
        onAvatar={() => openTab('profile')}
      />
      <HomeGreeting nickname={name} now={time} />
    </View>
  )
}

/** @public */
export const HomeGreeting = ({ nickname, now }: { nickname: string; now: number }) => (
  <View>
    <Text style={styles.date}>{todayLabel(now)}</Text>
    <Text numberOfLines={1} style={styles.greeting}>
      {greetingFor(now)}，{nickname}
    </Text>
  </View>
)

/**
 * The brand's flex: 1 takes up the free width and so pushes whatever follows it to the right edge.
 * The login button has the bar's own minimum height of 44.
 */
const styles = StyleSheet.create({
  header: { gap: 12 },
  bar: { minHeight: 44, flexDirection: 'row', alignItems: 'center', gap: 12 },
  brand: { flex: 1, flexDirection: 'row', alignItems: 'center', gap: 7 },
  dot: { width: 9, height: 9, borderRadius: 5, backgroundColor: palette.accent },
  name: { fontSize: 18, lineHeight: 25, fontWeight: '800', color: palette.text },
  capitals: { fontSize: 10, fontWeight: '800', letterSpacing: 2.4, color: palette.accentText },
  login: {
    minHeight: 44,
    justifyContent: 'center',
    paddingHorizontal: 18,
    borderRadius: 999,
    borderWidth: 1,
    borderColor: palette.borderStrong,
    backgroundColor: palette.surface,
  },
  loginLabel: { fontSize: 14, fontWeight: '700', color: palette.text },
  date: { fontSize: 12.5, lineHeight: 18, color: palette.textMuted },
  greeting: { fontSize: 24, lineHeight: 32, fontWeight: '800', color: palette.text },
})
