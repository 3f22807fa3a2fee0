/*
 * Lets a signed-in user read and edit the data kept for registrations. Loading fills `profile`,
 * typing gathers in `typed`, and the two laid over each other give `values`, which the rows show
 * and a save sends whole. The stored answer of a save then takes the place of the loaded profile.
 * Until there is a profile, `NotLoaded` stands in for the rows and there is no save button.
 */
import { useState } from 'react'
import { StyleSheet, Text, TextInput, useWindowDimensions, View } from 'react-native'
import type { SignedInUser } from '@/session/authSession'
import { appAlert } from '@/ui/dialogs/dialogs'
import { FormError } from '@/ui/form/FormError'
import { Locked } from '@/ui/form/Locked'
import { useForm } from '@/ui/form/useForm'
import { NotLoaded } from '@/ui/loading/NotLoaded'
import { useLoaded } from '@/ui/loading/useLoaded'
import { useTold } from '@/ui/loading/useTold'
import { SignedInOnly } from '@/ui/SignedInOnly'
import { PageFoot } from '@/ui/screen/PageFoot'
import { PageTopBar } from '@/ui/screen/PageTopBar'
import { PrimaryButton, palette } from '@/ui/screenKit'
import { ListGroup, listStyles, SettingsPage } from '@/ui/settingsKit'
import { Tappable } from '@/ui/Tappable'
import { PHONE_WIDTH } from './form/FormInput'
import { fetchRegistrationProfile, saveRegistrationProfile } from './registrationApi'
import { fieldOf, PROFILE_FIELDS, type ProfileField } from './registrationFields'
import { maskIdNo, type RegistrationProfile } from './registrationProfile'

const TITLE = '报名资料'
const BACK = '我的'

/** The user's own data, which each registration form is filled in with. */
export const RegistrationProfileScreen = () => (
  <SignedInOnly notice="登录后才能填写。" header={<Header />}>
    {(user) => <Profile {...user} />}
  </SignedInOnly>
)

/**
 * Handed to `SignedInOnly`; `Profile` doesn't use it, but draws the same title and note inside its
 * own `SettingsPage`.
 */
const Header = () => (
  <>
    <PageTopBar title={TITLE} back={BACK} />
    <Subtitle />
  </>
)

const Subtitle = () => <Text style={listStyles.note}>报名时自动带入，只有你和你报名的活动组织方看得到</Text>

/**
 * The token is used both for loading and for saving, so both concern the same account.
 */
function Profile({ accessToken }: SignedInUser) {
  const loaded = useLoaded(
    'registration-profile',
    () => fetchRegistrationProfile(accessToken),
    '加载失败，请稍后重试。',
    { answer: 'own' },
  )
  // `profile` is the measure for what counts as changed, so it has to follow each save and not
  // stay with what was first loaded.
  const [profile, showSaved] = useTold(loaded.data)
  const { typed, type, busy, error, run } = useForm<RegistrationProfile>('registration profile', '请稍后重试。', {
    title: '没有保存成功',
    isSeen: false,
  })

  // Typed fields win over stored ones, and a field nobody touched keeps its stored value. Without
  // a profile this is null, which also keeps `save` from sending anything.
  const values = profile && { ...profile, ...typed }
  // Compares values and doesn't ask whether something was typed: with 京A1 stored, typing 京A12
  // enables the button, and going back to 京A1 disables it again.
  const isChanged = profile !== null && PROFILE_FIELDS.some((field) => values?.[field] !== profile[field])

  // Sends the full set of values, not just the typed fields, so a save of one field carries the
  // others with it.
  const save = () =>
    values &&
    run(
      () => saveRegistrationProfile(accessToken, values),
      (stored) => {
        // Shows what the server stored, which from here on is what `isChanged` compares with.
        showSaved(stored)
        appAlert('已保存', '下次报名会自动带入。')
      },
    )

  return (
    <View style={styles.page}>
      <SettingsPage title={TITLE} back={BACK}>
        <Subtitle />
        {values ? (
          <>
            <Locked isLocked={busy}>
              <ListGroup>
                <View style={styles.row}>
                  <Text style={styles.label}>手机号</Text>
                  <Text style={styles.phone}>{values.phone ? `${values.phone}（账号）` : '账号未绑定手机号'}</Text>
                </View>
                {PROFILE_FIELDS.map((field) => (
                  <ProfileRow
                    key={field}
                    field={field}
                    value={values[field]}
                    onChangeText={(text) => type({ [field]: text })}
                  />
                ))}
              </ListGroup>
            </Locked>
            <Text style={listStyles.note}>
              删除只清掉这里存的身份证号（记得点保存），不影响已经交给活动组织方的报名。
            </Text>
          </>
        ) : (
          <NotLoaded {...loaded} />
        )}
      </SettingsPage>
      {values ? (
        <PageFoot>
          <FormError text={error} />
          <PrimaryButton label={busy ? '保存中…' : '保存'} disabled={!isChanged || busy} onPress={save} />
        </PageFoot>
      ) : null}
    </View>
  )
}

/** So wide is an ID number with its button. Without so much room it stands below its name, as a phone number does. */
const ID_WIDTH = 185

/**
 * `value` is the plain text, also for the ID number; the row itself does the masking.
 */
interface ProfileRowProps {
  field: ProfileField
  value: string
  onChangeText: (text: string) => void
}

/**
 * One line of the list, with its name on the left and its input on the right. The width wanted for
 * the input grows with the user's font size: an ID number at a scale of 1.2 asks for 1.2 × 185 =
 * 222, and where the name leaves less than that, the input wraps below it. Deleting an ID number
 * just types an empty text, so it takes a save to reach the server.
 */
function ProfileRow({ field, value, onChangeText }: ProfileRowProps) {
  const { label, placeholder, isPhone } = fieldOf(field)
  const isSecret = field === 'idNo'
  // Follows the focus. While the input is being edited it has to hold the real number, or the
  // stars would come back through `onChangeText` and be saved as the number.
  const [isEdited, setEdited] = useState(false)
  const { fontScale } = useWindowDimensions()
  return (
    <View style={styles.row}>
      <Text style={styles.label}>{label}</Text>
      <View style={[styles.value, { flexBasis: fontScale * (isSecret ? ID_WIDTH : PHONE_WIDTH) }]}>
        <TextInput
          aria-label={label}
          value={isSecret && !isEdited ? maskIdNo(value) : value}
          onChangeText={onChangeText}
          onFocus={() => setEdited(true)}
          onBlur={() => setEdited(false)}
          keyboardType={isPhone ? 'phone-pad' : 'default'}
          placeholder={placeholder}
          placeholderTextColor={palette.textMuted}
          style={styles.input}
        />
        {isSecret && value ? (
          <Tappable aria-label={`删除${label}`} hitSlop={10} onPress={() => onChangeText('')}>
            <Text style={styles.delete}>删除</Text>
          </Tappable>
        ) : null}
      </View>
    </View>
  )
}

/**
 * `flexWrap` in `row` works together with the `flexBasis` given in `ProfileRow`; without wrapping,
 * a long value would be squeezed beside its name. `minWidth: 0` lets the input shrink, so that the
 * delete button keeps its place.
 */
const styles = StyleSheet.create({
  page: { flex: 1 },
  row: {
    minHeight: 50,
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignContent: 'center',
    alignItems: 'center',
    columnGap: 12,
    paddingHorizontal: 14,
    borderBottomWidth: StyleSheet.hairlineWidth,
    borderBottomColor: palette.border,
  },
  label: { paddingVertical: 8, fontSize: 14.5, lineHeight: 21, color: palette.text },
  value: { flexGrow: 1, flexShrink: 1, flexDirection: 'row', alignItems: 'center', gap: 12 },
  phone: { flex: 1, textAlign: 'right', fontSize: 14, lineHeight: 20, color: palette.textMuted },
  input: {
    flex: 1,
    minWidth: 0,
    minHeight: 48,
    textAlign: 'right',
    fontSize: 14.5,
    color: palette.text,
    outlineColor: palette.accent,
  },
  delete: { fontSize: 13, fontWeight: '700', color: palette.dangerText },
})
