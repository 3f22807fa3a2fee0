/*
 * Draws the fields of a lead whose values are held by the caller; each edit goes up through
 * onChange as a partial change. The questions about activity, size and month show only while the
 * intent is `host_event`. Those three can be taken back by a second press, whereas the intent,
 * being required, can only be exchanged for another.
 */
import { ScrollView, StyleSheet, Text, View } from 'react-native'
import { PolicyLink } from '@/consent/PolicyLink'
import { Checkbox, Chips, Field, formStyles, LabelledChoice } from '@/ui/formKit'
import {
  ACTIVITY_TYPES,
  EXPECTED_SIZES,
  LEAD_INTENTS,
  LEAD_MESSAGE_MAX,
  type LeadForm,
  type Prefill,
  upcomingMonths,
} from '../contactForms'

interface LeadFieldsProps {
  form: LeadForm
  prefill: Prefill
  onChange: (changes: Partial<LeadForm>) => void
}

/**
 * Handed to a field as its mark where the prefill has a value; an empty prefill passes its empty
 * string on instead.
 */
const PREFILLED = '已带入'

/**
 * `toggle` is called with a field's name and gives the handler for its chips: if activityType
 * holds the pressed key, null goes up, otherwise the key does. Hiding the three questions doesn't
 * clear them, so their answers are there again when the user returns to `host_event`.
 */
export function LeadFields({ form, prefill, onChange }: LeadFieldsProps) {
  /** Pressed again, a choice is taken back. */
  const toggle =
    <Name extends 'activityType' | 'expectedSize' | 'expectedMonth'>(name: Name) =>
    (key: LeadForm[Name]) =>
      onChange({ [name]: form[name] === key ? null : key })
  // Chips take a list of selected keys, but these fields hold one key or null: null becomes an
  // empty list, a key a list of one.
  const chosen = <Key,>(key: Key | null) => (key === null ? [] : [key])

  // The phone field takes 13 characters, which is room for 11 digits and two separators, as in a
  // 3-4-4 grouping. The months scroll sideways, and `handled` lets a chip react to the first tap
  // while the keyboard is still open.
  return (
    <>
      <Text style={formStyles.body}>和官网「合作咨询」同一张表，我们 3 个工作日内打电话给你。</Text>
      <View style={styles.pair}>
        <View style={styles.half}>
          <Field
            label="称呼"
            required
            mark={prefill.name && PREFILLED}
            maxLength={20}
            placeholder="怎么称呼你"
            value={form.contactName}
            onChange={(contactName) => onChange({ contactName })}
          />
        </View>
        <View style={styles.half}>
          <Field
            label="手机号"
            required
            mark={prefill.phone && PREFILLED}
            inputMode="tel"
            maxLength={13}
            placeholder="11 位手机号"
            value={form.phone}
            onChange={(phone) => onChange({ phone })}
          />
        </View>
      </View>
      <LabelledChoice label="我想" required>
        <Chips options={LEAD_INTENTS} selected={chosen(form.intent)} onToggle={(intent) => onChange({ intent })} />
      </LabelledChoice>
      {form.intent === 'host_event' ? (
        <>
          <LabelledChoice label="想办什么">
            <Chips options={ACTIVITY_TYPES} selected={chosen(form.activityType)} onToggle={toggle('activityType')} />
          </LabelledChoice>
          <LabelledChoice label="大概多少人">
            <Chips options={EXPECTED_SIZES} selected={chosen(form.expectedSize)} onToggle={toggle('expectedSize')} />
          </LabelledChoice>
          <LabelledChoice label="大概什么时候">
            <ScrollView horizontal showsHorizontalScrollIndicator={false} keyboardShouldPersistTaps="handled">
              <View style={styles.months}>
                <Chips
                  options={upcomingMonths()}
                  selected={chosen(form.expectedMonth)}
                  onToggle={toggle('expectedMonth')}
                />
              </View>
            </ScrollView>
          </LabelledChoice>
        </>
      ) : null}
      <Field
        label="单位 / 车队"
        maxLength={50}
        placeholder="选填"
        value={form.organization}
        onChange={(organization) => onChange({ organization })}
      />
      <Field
        label="补充说明"
        multiline
        maxLength={LEAD_MESSAGE_MAX}
        placeholder="比如：地点、路线想法、要不要计时"
        value={form.message}
        onChange={(message) => onChange({ message })}
      />
      <Checkbox
        checked={form.consent}
        onToggle={() => onChange({ consent: !form.consent })}
        label={
          <Text>
            我已阅读并同意
            <PolicyLink kind="privacy" />
          </Text>
        }
      />
    </>
  )
}

/**
 * Two halves of 140 and the gap of 12 need a width of 292. Below that the second field wraps, and
 * flexGrow stretches each over its own row.
 */
const styles = StyleSheet.create({
  pair: { flexDirection: 'row', flexWrap: 'wrap', gap: 12 },
  // Side by side where both fit with their placeholders.
  half: { flexGrow: 1, flexBasis: 140 },
  months: { flexShrink: 0 },
})
