/*
 * Lets a signed-in user change nickname and signature, and shows the registered name for reading
 * only. On each render the stored profile and the typed fields are merged into one text, from
 * which the payload, the problems and the state of the save button are derived. A save goes
 * through the avatar store, whose profile the form reads, and then leads back.
 */
import { router } from 'expo-router'
import { StyleSheet, Text, TextInput, View } from 'react-native'
import type { SignedInUser } from '@/session/authSession'
import { useAuthStore } from '@/session/authStore'
import { ErrorText } from '@/ui/ErrorText'
import { FormError } from '@/ui/form/FormError'
import { Locked } from '@/ui/form/Locked'
import { formStyles } from '@/ui/formKit'
import { Glyph } from '@/ui/Glyph'
import { useQuestion } from '@/ui/loading/useLoaded'
import { SignedInOnly } from '@/ui/SignedInOnly'
import { useGoBack } from '@/ui/screen/goBack'
import { PageTopBar } from '@/ui/screen/PageTopBar'
import { AppScreen, CardRow, PrimaryButton, palette } from '@/ui/screenKit'
import { characterCount } from '@/ui/texts/counts'
import { useSaveAndLeave } from '@/ui/useSaveAndLeave'
import { UserAvatar } from '../avatar/AvatarPicture'
import { profileOf, useAvatarStore, useMyAvatar, useMyProfileText } from '../avatar/avatarStore'
import {
  BIO_MAX,
  bioProblem,
  buildProfileTextPayload,
  describeNicknameQuota,
  NICKNAME_MAX,
  nicknameProblem,
} from './profileText'

/**
 * The form is mounted by a function that receives the user, so its hooks can rely on a user id and
 * an access token.
 */
export function ProfileEditScreen() {
  return (
    <SignedInOnly notice="登录后可以编辑昵称和签名。">
      {(user) => (
        <AppScreen compactTop hideAuthButton>
          <ProfileForm {...user} />
        </AppScreen>
      )}
    </SignedInOnly>
  )
}

/**
 * Holds only the fields that were typed into, with no copy of the profile, so an answer that
 * arrives late still fills the others.
 */
function ProfileForm({ userId, accessToken }: SignedInUser) {
  // Stands in for the nickname and the registered name as long as the profile offers none.
  const displayName = useAuthStore((state) => state.session?.user.displayName ?? '')
  const profile = useMyProfileText(userId)
  const { typed, type, saving, error, saveAndLeave } = useSaveAndLeave<{ nickname: string; bio: string }>(
    '保存失败，请稍后再试。',
    useGoBack(),
    'profile text',
  )
  // The result is not used here: the answer reaches the form through the store that
  // `useMyProfileText` reads.
  useQuestion(profileOf({ userId, accessToken }), '')

  // A field that nobody typed into follows the profile, which may still be on its way. Were it to stay empty, the
  // save would clear it.
  const text = { nickname: profile?.nickname ?? '', bio: profile?.bio ?? '', ...typed }
  // Holds just what differs from the profile. An empty payload keeps the save button disabled, as
  // on a page that was only opened.
  const payload = buildProfileTextPayload(profile, text)
  const problems = { nickname: nicknameProblem(text.nickname), bio: bioProblem(text.bio) }
  // A nickname that exists with 0 changes left is locked. Without a nickname the field stays open
  // even at 0, so a first one can be chosen, and it is open too while the profile is loading.
  const nicknameLocked = Boolean(profile?.nickname) && (profile?.nicknameChangesLeft ?? 0) <= 0
  // A locked nickname blocks the save only if the payload would change it, so the signature can
  // still be saved on its own.
  const canSave =
    !saving &&
    Object.keys(payload).length > 0 &&
    !problems.nickname &&
    !problems.bio &&
    !(nicknameLocked && payload.nickname !== undefined)

  // Sends the payload of the render in which the button was pressed; the fields are locked while
  // the save runs.
  const save = () => saveAndLeave(() => useAvatarStore.getState().saveText({ userId, accessToken, body: payload }))

  // The nickname input stops four characters past the limit, so a name can run over it and show
  // its problem. The signature has no such stop and relies on its check alone. The avatar row sits
  // outside `Locked` and is therefore disabled separately.
  return (
    <>
      <PageTopBar title="编辑资料" />
      <AvatarRow name={profile?.displayNickname ?? displayName} userId={userId} disabled={saving} />
      <Locked isLocked={saving}>
        <View style={styles.field}>
          <FieldLabel label="昵称" typed={text.nickname} max={NICKNAME_MAX} />
          <TextInput
            aria-label="昵称"
            value={text.nickname}
            onChangeText={(nickname) => type({ nickname })}
            editable={!nicknameLocked}
            autoCorrect={false}
            maxLength={NICKNAME_MAX + 4}
            placeholder={profile?.displayNickname ?? '起一个对外显示的名字'}
            placeholderTextColor={palette.textMuted}
            style={[formStyles.input, nicknameLocked && styles.locked]}
          />
          {problems.nickname ? <ErrorText text={problems.nickname} /> : <Hint text={describeNicknameQuota(profile)} />}
        </View>
        <View style={styles.field}>
          <FieldLabel label="签名" typed={text.bio} max={BIO_MAX} />
          <TextInput
            aria-label="签名"
            value={text.bio}
            onChangeText={(bio) => type({ bio })}
            multiline
            placeholder="一句话介绍自己，比如「周末跑山，偏爱林道」"
            placeholderTextColor={palette.textMuted}
            style={[formStyles.input, styles.multiline]}
          />
          <ErrorText text={problems.bio} />
        </View>
      </Locked>
      <View style={styles.field}>
        <Text style={formStyles.label}>报名姓名</Text>
        <Text style={styles.realName}>{profile?.realName || displayName || '—'}</Text>
        <Hint text="成绩单和组织方看到的是报名姓名，不是昵称。要改姓名请联系活动组织方。" />
      </View>
      <FormError text={error} />
      <PrimaryButton label={saving ? '保存中…' : '保存'} disabled={!canSave} onPress={save} />
    </>
  )
}

/**
 * Reads the avatar from the store itself, so one that is changed on the avatar page shows here on
 * return without passing through the form.
 */
function AvatarRow({ name, userId, disabled }: { name: string; userId: string; disabled: boolean }) {
  const avatar = useMyAvatar(userId)
  return (
    <CardRow aria-label="换头像" disabled={disabled} onPress={() => router.push('/avatar')}>
      <UserAvatar avatar={avatar} name={name} userId={userId} size={72} ring />
      <View style={styles.avatarTexts}>
        <Text style={styles.avatarTitle}>头像</Text>
        <Hint text="拼一个，或从图鉴里选" />
      </View>
      <Glyph name="chevron-forward" size={18} color={palette.textMuted} />
    </CardRow>
  )
}

function FieldLabel({ label, typed, max }: { label: string; typed: string; max: number }) {
  // Outer spaces do not count: " 林 " shows as 1. Inner spaces are counted as typed.
  const count = characterCount(typed.trim())
  return (
    <View style={styles.labelRow}>
      <Text style={formStyles.label}>{label}</Text>
      <Text style={[styles.counter, count > max && styles.tooLong]}>{`${count} / ${max}`}</Text>
    </View>
  )
}

/**
 * Renders nothing for an empty text, since even an empty line would take up the gap between the
 * parts of a field.
 */
const Hint = ({ text }: { text: string }) => (text ? <Text style={formStyles.muted}>{text}</Text> : null)

/**
 * Where two of these styles are combined in a list the later one wins, so `tooLong` has to follow
 * `counter` to turn the number red.
 */
const styles = StyleSheet.create({
  avatarTexts: { flex: 1, gap: 3 },
  avatarTitle: { fontSize: 15, lineHeight: 21, fontWeight: '700', color: palette.text },
  field: { gap: 7 },
  labelRow: { flexDirection: 'row', alignItems: 'baseline', justifyContent: 'space-between' },
  counter: { fontSize: 12, color: palette.textMuted },
  tooLong: { fontWeight: '700', color: palette.danger },
  locked: { opacity: 0.6 },
  multiline: { minHeight: 88, paddingVertical: 10, textAlignVertical: 'top' },
  realName: { fontSize: 16, lineHeight: 22, color: palette.textSoft },
})
