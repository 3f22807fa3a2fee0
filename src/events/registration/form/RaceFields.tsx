/*
 * Builds the race part of the registration form from what `form` says: profile fields in rows,
 * then the organiser's own questions, an insurance note and the wish for a group. What is typed
 * goes back by three ways: `type` for profile fields, `answer` and `toggleOption` for questions,
 * `keep` for the rest. Nothing is stored here.
 */
import { StyleSheet, Text, View } from 'react-native'
import { Checkbox, Chips, formStyles } from '@/ui/formKit'
import { fieldOf, type ProfileField, RACE_FIELDS } from '../registrationFields'
import { FormInput } from './FormInput'
import type { RegistrationForm } from './useRegistrationForm'

/**
 * The most characters a free text answer can have.
 */
const MAX_ANSWER = 30

/**
 * The text is also the key, so duplicates have to go first: A, B, A gives two chips, A and B.
 */
const asOptions = (texts: readonly string[]) => [...new Set(texts)].map((text) => ({ key: text, label: text }))

/** What the organiser of a race asks for, as far as the form says so. */
export function RaceFields({ groups, ...registration }: RegistrationForm & { groups: readonly string[] }) {
  // `kept.group` is a single name, and choosing it again clears it to an empty text.
  const { form, kept, keep } = registration
  // Fields switched off are dropped before the rows are made, so a row with nothing left in it
  // isn't drawn.
  const asked = RACE_FIELDS.filter(({ part }) => form.fields[part] !== 'off')
  // Each row number once, in numeric order; without the comparison, 10 would sort before 2.
  const rows = [...new Set(asked.map(({ row }) => row))].sort((a, b) => a - b)

  return (
    <>
      {rows.map((row) => (
        <FieldRow key={row} fields={asked.filter((field) => field.row === row)} {...registration} />
      ))}
      <Questions {...registration} />
      {form.insurance === 'self' ? (
        <FormInput
          label="你的保险公司和保单号"
          required
          placeholder="主办方要求参与者自行投保"
          value={kept.insuranceNote}
          onChange={(insuranceNote) => keep({ insuranceNote })}
        />
      ) : null}
      {form.fields.group_request !== 'off' ? (
        <View style={styles.block}>
          <Text style={formStyles.label}>想报的组别（组织方可调）</Text>
          <Chips
            options={asOptions(groups)}
            selected={[kept.group]}
            onToggle={(group) => keep({ group: group === kept.group ? '' : group })}
          />
        </View>
      ) : null}
    </>
  )
}

/**
 * Text questions become inputs, the others chips.
 */
const Questions = ({ form, answers, answer, toggleOption }: RegistrationForm) =>
  form.questions.map((question) => {
    const { id, title, kind, options, required } = question
    // An unanswered question has no entry yet. The empty text keeps the input controlled from the
    // start.
    const given = answers[id] ?? ''
    if (kind === 'text') {
      return (
        <FormInput
          key={id}
          label={title}
          required={required}
          maxLength={MAX_ANSWER}
          value={String(given)}
          onChange={(text) => answer(id, text)}
        />
      )
    }
    // `Chips` takes a list, so a single answer is wrapped in one. `toggleOption` gets the whole
    // question, as its kind decides between one answer and several.
    return (
      <View key={id} style={styles.block}>
        <Text style={formStyles.label}>
          {title}
          {required ? ' *' : ''}
          {kind === 'multi' ? '（可多选）' : ''}
        </Text>
        <Chips
          options={asOptions(options)}
          selected={Array.isArray(given) ? given : [given]}
          onToggle={(option) => toggleOption(question, option)}
        />
      </View>
    )
  })

interface FieldRowProps extends RegistrationForm {
  fields: typeof RACE_FIELDS
}

/** Fields side by side, with what there is to know about them below. */
function FieldRow({ fields, ...registration }: FieldRowProps) {
  const { form, profile, values, type, kept, keep } = registration
  // Looks at the fields of this row that are still asked for, so the note or checkbox goes away
  // together with its field.
  const has = (name: ProfileField) => fields.some((field) => field.name === name)
  const inputs = (
    <View style={styles.pair}>
      {fields.map(({ name, part, label, placeholder, missing, isPhone }) => {
        // Takes both: a field without `missing` gets no star, even where the form calls its part
        // required.
        const required = missing !== undefined && form.fields[part] === 'required'
        // The label names the purpose when the organiser insures everybody; otherwise the field's
        // own label is used, or the profile's.
        const isInsured = name === 'idNo' && form.insurance === 'organizer'
        return (
          <FormInput
            key={name}
            label={isInsured ? '身份证号（主办方统一投保用）' : (label ?? fieldOf(name).label)}
            required={required}
            isSecret={name === 'idNo'}
            isPhone={isPhone ?? fieldOf(name).isPhone}
            placeholder={required ? undefined : placeholder}
            value={values[name]}
            saved={profile[name]}
            onChange={type(name)}
          />
        )
      })}
    </View>
  )
  // Returns before the consent checkbox below, so `idNo` has to stand in another row than
  // `navigatorPhone` to have it.
  if (has('navigatorPhone')) {
    return (
      <View style={styles.block}>
        {inputs}
        <Text style={formStyles.muted}>
          领航员用这个手机号登录、确认后，也打开路书记录。两台设备互相备份，成绩只算一份，挂在报名人名下。请先征得领航员同意。
        </Text>
      </View>
    )
  }
  // The consent is kept apart from the number: typing or clearing the number here doesn't tick or
  // untick it.
  return (
    <>
      {inputs}
      {has('idNo') ? (
        <Checkbox
          checked={kept.idConsent}
          onToggle={() => keep({ idConsent: !kept.idConsent })}
          label={
            <Text style={styles.consent}>
              同意Ranvik收集我的身份证号，<Text style={styles.bold}>仅用于为我办理本次活动的保险</Text>
              ，只提供给本次活动的组织方和承保保险公司。活动结束 180 天后自动隐去。
            </Text>
          }
        />
      ) : null}
    </>
  )
}

/**
 * `consent` sets a normal weight for the long text, so that the purpose in `bold` stands out.
 */
const styles = StyleSheet.create({
  pair: { flexDirection: 'row', flexWrap: 'wrap', gap: 12 },
  block: { gap: 8 },
  consent: { fontSize: 12.5, lineHeight: 19, fontWeight: '400' },
  bold: { fontWeight: '800' },
})
