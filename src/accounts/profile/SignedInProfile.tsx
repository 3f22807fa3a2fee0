/*
 * Shows a signed-in user's profile tab: header, level, hints, grouped links and account settings.
 * The session from the auth store decides whether anything renders, and the inner component then
 * reads avatar, profile text, preferences and level through store hooks keyed by user id. Loading
 * runs apart from that reading: an effect or a pull to refresh calls the stores' load actions, and
 * the hooks bring the results back as new renders. Rows and hints navigate by pushing routes.
 */
import { useRouter } from 'expo-router'
import { useEffect, useState } from 'react'
import { Pressable, StyleSheet, Text, View } from 'react-native'
import { useAvatarStore, useMyAvatar, useMyProfileText } from '@/accounts/avatar/avatarStore'
import { useGrowthStore, useMyLevel, useMyPreferences } from '@/accounts/growth/growthStore'
import type { AuthSession, ConnectionStatus, SignedInUser } from '@/session/authSession'
import { useAuthStore } from '@/session/authStore'
import { Glyph, type GlyphName } from '@/ui/Glyph'
import { AppScreen, palette } from '@/ui/screenKit'
import { ListGroup, ListRow } from '@/ui/settingsKit'
import { signOut } from '../signOut'
import { AccountSettingsGroup } from './AccountSettingsGroup'
import { LevelCard } from './LevelCard'
import { ProfileHeader } from './ProfileHeader'
import { profileEntries } from './profileEntries'

/**
 * A role not listed here makes `get` return undefined, and the header then falls back to 参与者. A
 * Map also has no inherited keys that a role string could hit by accident.
 */
const ROLE_LABELS = new Map([
  ['platform_admin', '平台管理员'],
  ['event_organizer', '活动组织者'],
])

/** The profile tab of a signed-in user: who they are, and the way to everything personal. */
export function SignedInProfile() {
  // With no session this is null, and the `&&` below renders nothing.
  const session = useAuthStore((state) => state.session)
  // The key remounts the whole profile when another user signs in, so local state such as
  // `refreshing` doesn't carry over. A new token for the same user keeps the component mounted.
  return session && <Profile key={session.user.id} session={session} />
}

/**
 * The three loads run side by side, and the promise settles for the caller's timing only; the data
 * itself is read through the hooks. `getState()` is used because this runs outside rendering and
 * needs no subscription.
 */
const loadEverything = (user: SignedInUser) =>
  Promise.all([
    useAvatarStore.getState().load(user),
    useGrowthStore.getState().loadPreferences(user),
    useGrowthStore.getState().loadLevel(user),
  ])

/**
 * While `preferences` is null, the header takes the title from the profile text, and the hint to
 * pick preferences stays away, since `undefined === 0` is false. Once loaded, `preferences.title`
 * wins even when it is null. An empty display name falls through `||` to the default name.
 */
function Profile({ session: { accessToken, user } }: { session: AuthSession }) {
  const router = useRouter()
  const connectionStatus = useAuthStore((state) => state.connectionStatus)
  const lastError = useAuthStore((state) => state.lastError)
  const avatar = useMyAvatar(user.id)
  const profile = useMyProfileText(user.id)
  const preferences = useMyPreferences(user.id)
  // The separately loaded level comes first; the summary inside the profile text fills in while
  // that one is missing. With neither, no level card is drawn.
  const level = useMyLevel(user.id) ?? profile?.level
  const [refreshing, setRefreshing] = useState(false)

  // Depends on the id and the token rather than on the session object, so a renewed token loads
  // everything again while an unrelated change of the session does not.
  useEffect(() => {
    void loadEverything({ userId: user.id, accessToken })
  }, [user.id, accessToken])

  // The indicator stays on until all three loads are done, not just the first.
  async function refresh() {
    setRefreshing(true)
    await loadEverything({ userId: user.id, accessToken })
    setRefreshing(false)
  }

  return (
    <AppScreen compactTop hideAuthButton onRefresh={refresh} refreshing={refreshing}>
      <ProfileHeader
        avatar={avatar}
        name={(profile?.displayNickname ?? user.displayName) || '我的Ranvik'}
        userId={user.id}
        roleLabel={ROLE_LABELS.get(user.platformRole) ?? '参与者'}
        title={preferences ? preferences.title : (profile?.title ?? null)}
        bio={profile?.bio ?? null}
        onChangeAvatar={() => router.push('/avatar')}
        onEdit={() => router.push('/profile-edit')}
      />
      {level ? <LevelCard level={level} onPress={() => router.push('/level')} /> : null}
      {preferences?.tags.length === 0 ? (
        <HintBar
          icon="compass-outline"
          text="选几个出行偏好，获得更合适的路线推荐"
          onPress={() => router.push('/preferences')}
        />
      ) : null}
      <ConnectionBar status={connectionStatus} />
      {lastError ? <Text style={styles.lastError}>{lastError}</Text> : null}
      {profileEntries(preferences).map(({ title, entries }) =>
        entries.length > 0 ? (
          <ListGroup key={entries[0]?.label} title={title}>
            {entries.map(({ route, ...entry }) => (
              <ListRow key={entry.label} {...entry} onPress={() => router.push(route)} />
            ))}
          </ListGroup>
        ) : null,
      )}
      <AccountSettingsGroup />
    </AppScreen>
  )
}

/**
 * Anything other than online and offline lands in the last row, so a new `ConnectionStatus` would
 * read as an expired login until it gets its own branch. Tapping that row signs out, which ends
 * the session.
 */
function ConnectionBar({ status }: { status: ConnectionStatus }) {
  if (status === 'online') return null
  if (status === 'offline') return <HintBar icon="cloud-offline-outline" text="离线模式：联网后会自动同步" />
  return <HintBar icon="log-in-outline" text="登录已过期，点这里重新登录" onPress={signOut} />
}

/**
 * `onPress` decides both the chevron and the wrapper: without it the bar is a plain View that is
 * not announced as a button.
 */
function HintBar({ icon, text, onPress }: { icon: GlyphName; text: string; onPress?: () => void }) {
  const content = (
    <>
      <Glyph name={icon} size={17} color={palette.accent} />
      <Text style={styles.hint}>{text}</Text>
      {onPress ? <Glyph name="chevron-forward" size={16} color={palette.textMuted} /> : null}
    </>
  )
  if (!onPress) return <View style={styles.bar}>{content}</View>
  return (
    <Pressable role="button" onPress={onPress} style={({ pressed }) => [styles.bar, pressed && styles.pressed]}>
      {content}
    </Pressable>
  )
}

/**
 * `bar` serves the plain and the pressable hint alike, so they look the same. `flex: 1` on `hint`
 * lets long text wrap and keeps the chevron at the right edge.
 */
const styles = StyleSheet.create({
  bar: {
    minHeight: 44,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 10,
    paddingHorizontal: 14,
    paddingVertical: 10,
    borderRadius: 14,
    borderWidth: 1,
    borderColor: palette.border,
    backgroundColor: palette.surface,
  },
  pressed: { opacity: 0.72 },
  hint: { flex: 1, fontSize: 13, lineHeight: 19, color: palette.text },
  lastError: { fontSize: 12, lineHeight: 18, color: palette.textMuted },
})
