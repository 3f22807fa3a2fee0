/*
 * Leads a new user through the onboarding questions, with a step number as the state kept here.
 * onboardingStep turns that number and the loaded options into the current question, its position
 * and its texts. The choices live in one editor that outlasts the steps; the button on the last
 * step asks it to save. Skipping takes a separate way that never hands over the choices. Both ways
 * are given the same function for leaving, which opens the discover tab.
 */
import { StatusBar } from 'expo-status-bar'
import { useEffect, useState } from 'react'
import { ScrollView, StyleSheet, Text, useWindowDimensions, View } from 'react-native'
import { onBackKey } from '@/platform/screen/backKey'
import type { SignedInUser } from '@/session/authSession'
import { FormError } from '@/ui/form/FormError'
import { Locked } from '@/ui/form/Locked'
import { NotLoaded } from '@/ui/loading/NotLoaded'
import { useInsets } from '@/ui/screen/insets'
import { openTab } from '@/ui/screen/openTab'
import { READABLE_WIDTH } from '@/ui/screen/readableWidth'
import { PrimaryButton, palette, SecondaryButton } from '@/ui/screenKit'
import { useSaveAndLeave } from '@/ui/useSaveAndLeave'
import { useGrowthStore } from '../growth/growthStore'
import { DimensionChoices } from './DimensionChoices'
import { OnboardingHero } from './OnboardingHero'
import { onboardingStep } from './onboardingSteps'
import { usePreferenceEditor } from './usePreferenceEditor'

/** On a phone held sideways the header scrolls with the page, else nothing could be seen below it. */
const LOW_SCREEN = 520

/** A few questions for new users, one at a time. Leads on to the start of the app. */
export function Onboarding({ user }: { user: SignedInUser }) {
  const leave = () => openTab('discover')
  const editor = usePreferenceEditor({ user, leave, endsOnboarding: true })
  const { options, loaded, saving } = editor
  // Kept apart from the editor, so that skipping has its own busy flag: it dims the skip button,
  // while the editor's flag locks the choices and the main button.
  const skipping = useSaveAndLeave('', leave)
  const [step, setStep] = useState(0)
  // The index is the step held within the questions on offer: with 3 questions a step of 5 gives
  // index 2, and before the options are there it is 0 of 3 bars. Everything below counts from the
  // index, not from the raw step.
  const { dimension, index, total, isLast, note, ...copy } = onboardingStep(options, step)
  const insets = useInsets()
  const isLow = useWindowDimensions().height < LOW_SCREEN

  const back = () => setStep(index - 1)
  useEffect(() => {
    // The first step registers no listener, so the back key keeps its usual effect there.
    if (index === 0) return
    // The returned function removes the listener before the next index adds its own. Without that,
    // an old listener would still jump to the step before its own index.
    return onBackKey(() => {
      setStep(index - 1)
      return true
    })
  }, [index])

  // The button is drawn only when there is a dimension to ask about, so this can't run while the
  // options are still loading.
  const next = () => (isLast ? editor.save() : setStep(index + 1))
  const skip = () =>
    skipping.saveAndLeave(() => useGrowthStore.getState().finishOnboarding({ ...user, state: 'skipped' }))

  const hero = (
    <OnboardingHero
      {...copy}
      step={index}
      total={total}
      topInset={insets.top}
      skipping={skipping.saving}
      onSkip={skip}
    />
  )
  return (
    <View style={styles.page}>
      <StatusBar style="light" />
      {!isLow && hero}
      {/* A new step starts at its top. */}
      <ScrollView key={index} style={styles.scroll}>
        {isLow && hero}
        <View style={styles.body}>
          {!options && <NotLoaded {...loaded} waiting="正在加载标签…" />}
          {options && dimension && (
            <Locked isLocked={saving}>
              <DimensionChoices editor={editor} options={options} dimension={dimension} />
              <Text style={styles.note}>{note}</Text>
            </Locked>
          )}
        </View>
      </ScrollView>
      <View style={[styles.foot, { paddingBottom: insets.bottom + 12 }]}>
        <FormError text={editor.error} />
        {dimension && (
          <View style={styles.buttons}>
            {index > 0 && (
              <View style={styles.back}>
                <SecondaryButton label="上一步" onPress={back} />
              </View>
            )}
            <View style={styles.next}>
              <PrimaryButton
                label={saving ? '保存中…' : isLast ? '完成，开始探索' : '下一步'}
                disabled={saving}
                onPress={next}
              />
            </View>
          </View>
        )}
      </View>
    </View>
  )
}

/**
 * The two buttons share the row 1 to 2. On the first step the back button is missing and the next
 * button takes the full width.
 */
const styles = StyleSheet.create({
  page: { flex: 1, backgroundColor: palette.bg },
  scroll: { flex: 1 },
  body: {
    width: '100%',
    maxWidth: READABLE_WIDTH,
    alignSelf: 'center',
    gap: 16,
    paddingHorizontal: 16,
    paddingTop: 10,
    paddingBottom: 24,
  },
  note: { fontSize: 12.5, lineHeight: 20, color: palette.textMuted },
  foot: {
    width: '100%',
    maxWidth: READABLE_WIDTH,
    alignSelf: 'center',
    gap: 10,
    paddingHorizontal: 16,
    paddingTop: 10,
  },
  buttons: { flexDirection: 'row', alignItems: 'center', gap: 12 },
  back: { flex: 1 },
  next: { flex: 2 },
})
