/*
 * Shows the inputs that belong to an activity: the size of the party, an emergency contact and,
 * where everybody drives themselves, the car. It holds no state: the party size is read from
 * `kept` and changed by `keep`, while the other texts go through `values` and `type`.
 */
import { StyleSheet, Text, View } from 'react-native'
import { formStyles, SmallButton } from '@/ui/formKit'
import { palette } from '@/ui/theme'
import type { ProfileField } from '../registrationFields'
import { FormInput } from './FormInput'
import type { RegistrationForm } from './useRegistrationForm'

/**
 * The upper bound of the stepper. The lower one is 1, as the user is counted too.
 */
const MAX_PARTY = 50

export function ExploreFields({ selfDrive, ...registration }: RegistrationForm & { selfDrive: boolean }) {
  const { kept, keep, values, profile, type } = registration
  const { partySize } = kept
  // Ties an input to one profile field. `saved` goes along so that `FormInput` can tag a text
  // still equal to the stored one.
  const field = (name: ProfileField) => ({ value: values[name], saved: profile[name], onChange: type(name) })
  return (
    <>
      <View style={styles.party}>
        <Text style={[formStyles.label, styles.label]}>
          同行人数（含自己）<Text style={styles.star}> *</Text>
        </Text>
        <SmallButton label="−" disabled={partySize <= 1} onPress={() => keep({ partySize: partySize - 1 })} />
        <Text aria-label={`${partySize} 人`} style={styles.number}>
          {partySize}
        </Text>
        <SmallButton label="＋" disabled={partySize >= MAX_PARTY} onPress={() => keep({ partySize: partySize + 1 })} />
      </View>
      <View style={styles.pair}>
        <FormInput label="紧急联系人" {...field('emergencyName')} />
        <FormInput label="联系人电话" isPhone {...field('emergencyPhone')} />
      </View>
      {selfDrive ? (
        <View style={styles.pair}>
          <FormInput label="车型（自驾）" {...field('vehicleModel')} />
          <FormInput label="车牌号" {...field('plateNo')} />
        </View>
      ) : null}
    </>
  )
}

/**
 * A `pair` wraps when its inputs' least widths don't fit: at font scale 1 a name and a phone
 * number need 80 + 12 + 125 = 217.
 */
const styles = StyleSheet.create({
  party: { flexDirection: 'row', alignItems: 'center', gap: 8 },
  label: { flex: 1 },
  star: { color: palette.accentText },
  number: { minWidth: 28, textAlign: 'center', fontSize: 17, fontWeight: '800', color: palette.text },
  pair: { flexDirection: 'row', flexWrap: 'wrap', gap: 12 },
})
