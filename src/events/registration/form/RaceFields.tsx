import { StyleSheet, Text, View } from 'react-native'
import { Checkbox, Chips, formStyles } from '@/ui/formKit'
import type { FormPart } from '../raceForm'
import { FormInput } from './FormInput'
import type { RegistrationForm } from './useRegistrationForm'

const MAX_ANSWER = 30

const asOptions = (texts: readonly string[]) => [...new Set(texts)].map((text) => ({ key: text, label: text }))

/** What the organiser of a race asks for, as far as the form says so. */
export function RaceFields({ groups, ...registration }: RegistrationForm & { groups: readonly string[] }) {
  const { form, profile, values, type, kept, keep } = registration
  const asks = (part: FormPart) => form.fields[part] !== 'off'
  const needs = (part: FormPart) => form.fields[part] === 'required'
  const field = (name: keyof typeof values) => ({ value: values[name], saved: profile[name], onChange: type(name) })

  return (
    <>
      {asks('id_no') ? (
        <>
          <FormInput
            label={form.insurance === 'organizer' ? '身份证号（主办方统一投保用）' : '身份证号'}
            required={needs('id_no')}
            isSecret
            {...field('idNo')}
          />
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
        </>
      ) : null}
      {asks('emergency') ? <EmergencyFields required={needs('emergency')} {...registration} /> : null}
      {asks('vehicle') ? (
        <View style={styles.pair}>
          <FormInput label="车辆类型" required={needs('vehicle')} {...field('vehicleType')} />
          <FormInput label="车牌号" {...field('plateNo')} />
        </View>
      ) : null}
      {asks('navigator') || asks('team') ? (
        <View style={styles.pair}>
          {asks('navigator') ? (
            <FormInput label="领航员" required={needs('navigator')} {...field('navigator')} />
          ) : null}
          {asks('team') ? (
            <FormInput
              label="车队 / 俱乐部"
              required={needs('team')}
              placeholder={needs('team') ? undefined : '没有可不填'}
              {...field('teamName')}
            />
          ) : null}
        </View>
      ) : null}
      {asks('navigator') ? (
        <View style={styles.block}>
          <FormInput
            label="领航员手机号（选填）"
            isPhone
            placeholder="领航员的Ranvik登录账号"
            {...field('navigatorPhone')}
          />
          <Text style={formStyles.muted}>
            领航员用这个手机号登录、确认后，也打开路书记录。两台设备互相备份，成绩只算一份，挂在报名人名下。请先征得领航员同意。
          </Text>
        </View>
      ) : null}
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
      {asks('group_request') ? (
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

const Questions = ({ form, answers, answer, toggleOption }: RegistrationForm) =>
  form.questions.map((question) => {
    const { id, title, kind, options, required } = question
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

export const EmergencyFields = ({ required, values, profile, type }: RegistrationForm & { required: boolean }) => (
  <View style={styles.pair}>
    <FormInput
      label="紧急联系人"
      required={required}
      value={values.emergencyName}
      saved={profile.emergencyName}
      onChange={type('emergencyName')}
    />
    <FormInput
      label="联系人电话"
      required={required}
      isPhone
      value={values.emergencyPhone}
      saved={profile.emergencyPhone}
      onChange={type('emergencyPhone')}
    />
  </View>
)

const styles = StyleSheet.create({
  pair: { flexDirection: 'row', gap: 12 },
  block: { gap: 8 },
  consent: { fontSize: 12.5, lineHeight: 19, fontWeight: '400' },
  bold: { fontWeight: '800' },
})
