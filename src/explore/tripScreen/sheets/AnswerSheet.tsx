/*
 * Lets the user type a short answer to a point's task, then hand it in or skip it. The text is
 * kept in a form outside the component, under the point's key, so closing the sheet loses nothing
 * and points don't share a draft. Handing in empties the draft and gives the trimmed text to the
 * caller, while the end of the live trip drops all drafts.
 */
import { StyleSheet, Text, TextInput } from 'react-native'
import { formAt, useForm } from '@/ui/form/useForm'
import { PillButton } from '@/ui/PillButton'
import { useCarStyles } from '@/ui/screen/inCar'
import { PrimaryButton, palette } from '@/ui/screenKit'
import { BottomSheet } from '@/ui/sheets/BottomSheet'
import { useLiveJourney } from '../../liveJourney'
import type { TripPoint, TripTask } from '../../trip/exploreTrip'
import { SheetNote, SheetTitle } from './sheetParts'

const LONGEST_ANSWER = 500

/** What is typed, by the points' keys. It outlives the sheet, which a tap beside it closes, as one hides a keyboard. */
const answers = formAt<Record<string, string>>('trip answers', true)
// After the trip nobody can hand them in.
useLiveJourney.subscribe(({ live }) => live ?? answers.drop())

interface AnswerSheetProps {
  point: TripPoint & { task: TripTask }
  onSubmit: (answerText: string) => void
  onSkip: () => void
}

/** Where a short answer is typed. */
export function AnswerSheet({ point, onSubmit, onSkip }: AnswerSheetProps) {
  const styles = useCarStyles(STYLES)
  const { task, pointKey } = point
  const { typed, type } = useForm(answers)
  // A point where nothing was typed has no entry yet, and the input needs a string to stay
  // controlled.
  const text = typed[pointKey] ?? ''
  // Trimmed for handing in only; the draft keeps its spaces, or nobody could type one between two
  // words. Spaces alone give '' and leave the button disabled.
  const answer = text.trim()
  function submit() {
    // Emptying the draft first does no harm to the answer, which was fixed when this render ran.
    type({ [pointKey]: '' })
    onSubmit(answer)
  }
  return (
    <BottomSheet
      name={task.name}
      visible
      onClose={onSkip}
      buttons={
        <>
          <PrimaryButton label="提交" disabled={answer === ''} onPress={submit} />
          <PillButton kind="quiet" label="先跳过，稍后在「全部站点」里答" onPress={onSkip} />
        </>
      }
    >
      <SheetNote text={`简答 · ${point.name}`} />
      <SheetTitle text={task.name} />
      {task.instruction ? <Text style={styles.instruction}>{task.instruction}</Text> : null}
      <TextInput
        multiline
        aria-label={task.name}
        placeholder="写下你的回答"
        placeholderTextColor={palette.textMuted}
        maxLength={LONGEST_ANSWER}
        value={text}
        onChangeText={(next) => type({ [pointKey]: next })}
        style={styles.input}
      />
    </BottomSheet>
  )
}

const STYLES = StyleSheet.create({
  instruction: { fontSize: 14.5, lineHeight: 22, color: palette.textSoft },
  input: {
    minHeight: 96,
    padding: 12,
    borderRadius: 12,
    borderWidth: 1,
    borderColor: palette.borderStrong,
    backgroundColor: palette.bg,
    fontSize: 16,
    lineHeight: 23,
    textAlignVertical: 'top',
    color: palette.text,
  },
})
