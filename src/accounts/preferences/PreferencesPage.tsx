/*
 * Shows all travel preferences on one page for a signed-in user to change and save. The editor
 * holds the draft, the loaded options and the saving state; each control hands it a whole new
 * draft, and nothing is sent before the save button is pressed. Until the options are there, a
 * loading notice stands in for the choices and the buttons are left out.
 */
import type { ReactNode } from 'react'
import { StyleSheet, Text, View } from 'react-native'
import type { SignedInUser } from '@/session/authSession'
import { FormError } from '@/ui/form/FormError'
import { Locked } from '@/ui/form/Locked'
import { NotLoaded } from '@/ui/loading/NotLoaded'
import { SwitchLine } from '@/ui/SwitchRow'
import { useGoBack } from '@/ui/screen/goBack'
import { PageTopBar } from '@/ui/screen/PageTopBar'
import { AppScreen, Panel, PrimaryButton, palette, SecondaryButton, SectionTitle } from '@/ui/screenKit'
import { ChoiceChips, DimensionChoices } from './DimensionChoices'
import { EMPTY_PREFERENCE_DRAFT, isDraftEmpty, toggleSingle } from './preferenceDraft'
import { usePreferenceEditor } from './usePreferenceEditor'

export function PreferencesPage({ user }: { user: SignedInUser }) {
  // Unlike the onboarding, this passes no endsOnboarding, and leaving means going back to where
  // the user came from.
  const editor = usePreferenceEditor({ user, leave: useGoBack() })
  // The personalization switch is not part of the draft. It has its own setter, so clearing all
  // preferences leaves it as it is.
  const { options, loaded, draft, update, personalization, saving } = editor

  // Clearing only puts the empty draft in place and still has to be saved. The clear button then
  // disappears, as an empty draft has nothing left to clear. Duration and difficulty take one
  // choice each: tapping the chosen one again sets it to null.
  return (
    <AppScreen compactTop hideAuthButton>
      <PageTopBar title="出行偏好" />
      {!options && <NotLoaded {...loaded} waiting="正在加载标签…" />}
      {options && (
        <Locked isLocked={saving}>
          {options.dimensions.map((dimension) => (
            <Section key={dimension.code} title={dimension.label}>
              <DimensionChoices editor={editor} options={options} dimension={dimension} />
            </Section>
          ))}
          <Section title="一次出行多久">
            <ChoiceChips
              choices={options.durations}
              isOn={(code) => code === draft.duration}
              onSelect={(code) => update({ ...draft, duration: toggleSingle(draft.duration, code) })}
            />
          </Section>
          <Section title="能接受的难度">
            <ChoiceChips
              choices={options.difficulties}
              isOn={(code) => code === draft.difficulty}
              onSelect={(code) => update({ ...draft, difficulty: toggleSingle(draft.difficulty, code) })}
            />
          </Section>
          <Panel>
            <SwitchLine
              label="个性化推荐"
              detail="关了以后，推荐只按同城和热度，不用你的偏好。"
              value={personalization}
              onChange={editor.setPersonalization}
            />
          </Panel>
        </Locked>
      )}
      <Text style={styles.note}>偏好只有你自己能看，活动组织方看不到；可以随时修改或清空。</Text>
      <FormError text={editor.error} />
      {options && (
        <PrimaryButton label={saving ? '保存中…' : '保存'} disabled={!editor.changed || saving} onPress={editor.save} />
      )}
      {options && !isDraftEmpty(draft) && (
        <SecondaryButton label="清空全部偏好" onPress={() => update(EMPTY_PREFERENCE_DRAFT)} />
      )}
    </AppScreen>
  )
}

const Section = ({ title, children }: { title: string; children: ReactNode }) => (
  <View style={styles.section}>
    <SectionTitle title={title} />
    {children}
  </View>
)

const styles = StyleSheet.create({
  section: { gap: 12, marginTop: 8 },
  note: { fontSize: 12.5, lineHeight: 20, color: palette.textMuted },
})
