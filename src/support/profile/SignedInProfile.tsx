/*
 * Builds the signed-in profile from the session and from several stores. Questions asked on render
 * fetch profile, preferences and level, while the shown values are read through the stores' own
 * hooks, so what is already known appears at once. The header is drawn straight away; the list of
 * entries waits until the parts above it have settled, because their coming and going would push
 * it about. A change of user starts the inner component anew.
 */
import { router } from 'expo-router'
import { StyleSheet, Text, View } from 'react-native'
import { profileOf, useMyAvatar, useMyProfileText } from '@/accounts/avatar/avatarStore'
import { levelOf, preferencesOf, useMyLevel, useMyPreferences } from '@/accounts/growth/growthStore'
import type { ConnectionStatus, SessionUser, SignedInUser } from '@/session/authSession'
import { useAuthStore } from '@/session/authStore'
import { useSignedInUser } from '@/session/signedInUser'
import { Glyph, type GlyphName } from '@/ui/Glyph'
import { useQuestion } from '@/ui/loading/useLoaded'
import { usePull } from '@/ui/loading/usePull'
import { AppScreen, CARD, palette } from '@/ui/screenKit'
import { ListGroup, ListRow } from '@/ui/settingsKit'
import { Tappable } from '@/ui/Tappable'
import { unreadRepliesOf, useUnreadReplies } from '../contact/contactStore'
import { useSyncLine } from '../dataSync/useSyncLine'
import { useHasUpdate } from '../updates/updateStore'
import { LevelCard } from './LevelCard'
import { ProfileHeader } from './ProfileHeader'
import { profileEntries } from './profileEntries'
import { useSteadyRows } from './useSteadyRows'

/**
 * A role without an entry here is shown as an ordinary participant.
 */
const ROLE_LABELS = new Map([
  ['platform_admin', '平台管理员'],
  ['event_organizer', '活动组织者'],
])

/** The profile tab of a signed-in user: who they are, and the way to everything personal. */
export function SignedInProfile({ onSignInAgain }: { onSignInAgain: () => void }) {
  const signedIn = useSignedInUser()
  const user = useAuthStore((state) => state.session?.user)
  // The key mounts a new Profile for another user, so no component state of the previous one
  // carries over. Without a signed-in user or a session nothing is drawn.
  return signedIn && user && <Profile key={signedIn.userId} {...{ signedIn, user, onSignInAgain }} />
}

interface ProfileProps {
  signedIn: SignedInUser
  user: SessionUser
  onSignInAgain: () => void
}

function Profile({ signedIn, user, onSignInAgain }: ProfileProps) {
  const connectionStatus = useAuthStore((state) => state.connectionStatus)
  const lastError = useAuthStore((state) => state.lastError)
  const avatar = useMyAvatar(user.id)
  const profile = useMyProfileText(user.id)
  const preferences = useMyPreferences(user.id)
  // The growth store's level goes first; the one that came with the profile fills in while the
  // store has none.
  const level = useMyLevel(user.id) ?? profile?.level
  const syncLine = useSyncLine(user.id)
  const unreadReplies = useUnreadReplies(user.id)
  const hasUpdate = useHasUpdate()

  // These are hooks, so all three must run on every render and in the same order; none may move
  // behind a condition. Their results serve only to tell whether each question has been answered.
  const parts = [
    useQuestion(profileOf(signedIn), ''),
    useQuestion(preferencesOf(signedIn), ''),
    useQuestion(levelOf(signedIn), ''),
  ]
  // Known preferences are enough. Otherwise each question needs data or an error: two answers and
  // one failure count as loaded, two answers and one still open do not. A failure has to count, or
  // the rows would stay hidden without a network.
  const isLoaded = preferences !== null || parts.every(({ data, error }) => data !== null || error !== null)
  // Unknown preferences give undefined, which isn't 0, so the hint appears only once the list is
  // known to be empty.
  const hasHint = preferences?.tags.length === 0
  // Being offline counts as settled only when an error has come with it; the other states count at
  // once.
  const isConfirmed = connectionStatus !== 'offline' || lastError !== null
  // The text names what changes the height above the entries. With a level, chosen preferences and
  // a connection it reads "true,false,true,online", and a card or bar that comes or goes makes it
  // a different text. Whatever else is added above the entries belongs in it too.
  const rows = useSteadyRows([!!level, hasHint, !!preferences, connectionStatus].join(), isLoaded && isConfirmed)

  // Asked only to get the replies fetched; the number shown comes from useUnreadReplies. It stays
  // out of the parts above, so a slow answer here doesn't hold the entries back.
  useQuestion(unreadRepliesOf(signedIn), '')

  const pull = usePull()
  // Once preferences are known, their title decides even when it is null, so a title that was
  // taken off doesn't return from the profile. The name falls back twice: a missing nickname gives
  // the account's name, and an empty result gives the fixed text. Groups without entries are left
  // out, and an entry opens either by its own function or by a route.
  return (
    <AppScreen compactTop hideAuthButton {...pull}>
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
      {hasHint ? (
        <HintBar
          icon="compass-outline"
          text="选几个出行偏好，获得更合适的路线推荐"
          onPress={() => router.push('/preferences')}
        />
      ) : null}
      {rows.areShown ? (
        <View style={[styles.rows, rows.areMoving && styles.moving]}>
          <ConnectionBar status={connectionStatus} onSignInAgain={onSignInAgain} />
          {lastError ? <Text style={styles.lastError}>{lastError}</Text> : null}
          {profileEntries({ preferences, syncLine, unreadReplies, hasUpdate }).map(({ title, entries }) =>
            entries.length > 0 ? (
              <ListGroup key={entries[0]?.label} title={title}>
                {entries.map(({ opens, ...entry }) => (
                  <ListRow
                    key={entry.label}
                    {...entry}
                    onPress={typeof opens === 'function' ? opens : () => router.push(opens)}
                  />
                ))}
              </ListGroup>
            ) : null,
          )}
        </View>
      ) : null}
    </AppScreen>
  )
}

function ConnectionBar({ status, onSignInAgain }: { status: ConnectionStatus; onSignInAgain: () => void }) {
  if (status === 'online') return null
  if (status === 'offline') return <HintBar icon="cloud-offline-outline" text="离线模式：联网后会自动同步" />
  // Reached by every state other than online and offline, so a new connection state would show up
  // here as an expired sign-in unless it gets its own line.
  return <HintBar icon="log-in-outline" text="登录已过期，点这里重新登录" onPress={onSignInAgain} />
}

function HintBar({ icon, text, onPress }: { icon: GlyphName; text: string; onPress?: () => void }) {
  const content = (
    <>
      <Glyph name={icon} size={17} color={palette.accent} />
      <Text style={styles.hint}>{text}</Text>
      {onPress ? <Glyph name="chevron-forward" size={16} color={palette.textMuted} /> : null}
    </>
  )
  // Without an action the bar is a plain view and has no arrow, so it doesn't pass for a button.
  if (!onPress) return <View style={styles.bar}>{content}</View>
  return (
    <Tappable onPress={onPress} style={styles.bar}>
      {content}
    </Tappable>
  )
}

/**
 * While the rows move they take no touches, so a tap can't land on an entry that has just slid
 * under the finger.
 */
const styles = StyleSheet.create({
  rows: { gap: 16 },
  moving: { pointerEvents: 'none' },
  bar: {
    minHeight: 44,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 10,
    paddingHorizontal: 14,
    paddingVertical: 10,
    borderRadius: 14,
    ...CARD,
  },
  hint: { flex: 1, fontSize: 13, lineHeight: 19, color: palette.text },
  lastError: { fontSize: 12, lineHeight: 18, color: palette.textMuted },
})
