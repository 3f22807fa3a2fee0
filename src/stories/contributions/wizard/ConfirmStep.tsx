/*
 * Shows the draft once more before it is sent: a summary with the drawn line, the pen name field,
 * the terms with their consent box, and a way to drop the whole thing. What is shown comes from
 * the `draft` prop, and edits go back through `change`, so the step keeps no copy of its own. Only
 * the folding of the terms is local state. Whether `draft.submissionId` is set decides the last
 * button: a contribution already handed in is withdrawn, any other draft is deleted, both after a
 * confirmation.
 */
import { useMemo, useState } from 'react'
import { Pressable, StyleSheet, Text, View } from 'react-native'
import { appAlert } from '@/ui/dialogs/dialogs'
import { Checkbox, Field, FormCard, formStyles, SmallButton } from '@/ui/formKit'
import { palette, SecondaryButton } from '@/ui/screenKit'
import { AUTHOR_MAX, CONTRIBUTION_TERMS, STEPS } from '../draftChecks'
import { RouteShape } from '../RouteShape'
import { INTENDED_USES, isFilled, labelOf, TRANSPORTS } from '../routeDraft'
import { formatKm, lineLength } from '../routeLine'
import type { StepProps } from '../stepProps'

/**
 * Number of terms seen before unfolding. Once `isExpanded` is true the slice ends at `undefined`,
 * which takes the list to its end.
 */
const TERMS_SHOWN = 2

/**
 * `withdraw` and `discard` stay inside `editor`, because the functions below that ask first carry
 * the same names.
 */
export function ConfirmStep({ draft, busy, change, goTo, ...editor }: StepProps) {
  const [isExpanded, setExpanded] = useState(false)
  const { line, distanceM, highlights, photos } = draft
  // A distance stored in the draft wins over one worked out from the line. `??` lets a stored 0
  // stand; only null or undefined falls through to `lineLength`.
  const lengthM = useMemo(() => distanceM ?? lineLength(line), [distanceM, line])
  // Entries may be empty strings and are filtered out before joining, so no stray dot appears
  // between them. A draft with source `file` shows no length here, and a region of only spaces
  // trims to nothing: two labels then give "A · B".
  const facts = [
    labelOf(INTENDED_USES, draft.intendedUse),
    labelOf(TRANSPORTS, draft.transport),
    draft.source === 'file' ? '' : formatKm(lengthM),
    draft.region.trim(),
  ]

  // Nothing happens on the cancel button; the editor's `withdraw` runs only from the destructive
  // one. While `busy` is set the button that leads here is disabled, so a second withdrawal can't
  // be started over a running job.
  const withdraw = () =>
    appAlert('撤回这条投稿？', '撤回后不再审核，也不占「同时在审」的名额。', [
      { text: '先不撤', style: 'cancel' },
      { text: '撤回', style: 'destructive', onPress: () => void editor.withdraw() },
    ])

  // Reached only when the draft has no `submissionId`; the dialog warns that the content can't be
  // restored.
  const discard = () =>
    appAlert('删掉这份草稿？', '填过的内容会清空，不能恢复。', [
      { text: '先留着', style: 'cancel' },
      { text: '删掉', style: 'destructive', onPress: () => void editor.discard() },
    ])

  // The row of small buttons leaves out the last title in `STEPS`, as that is this step. Slicing
  // from 0 keeps the indexes unchanged, so `step` can be handed to `goTo` as it is.
  return (
    <>
      <FormCard title="确认一下">
        <View style={styles.summary}>
          <RouteShape line={line} width={104} height={88} />
          <View style={styles.texts}>
            <Text numberOfLines={1} style={styles.name}>
              {draft.name}
            </Text>
            <Text style={formStyles.muted}>{facts.filter(Boolean).join(' · ')}</Text>
            <Text numberOfLines={2} style={formStyles.body}>
              {draft.tagline}
            </Text>
            <Text style={formStyles.muted}>
              {`${highlights.filter(isFilled).length} 条亮点 · ${photos.length} 张照片`}
            </Text>
          </View>
        </View>
        <View style={styles.steps}>
          {STEPS.slice(0, -1).map((title, step) => (
            <SmallButton key={title} label={title} icon="create-outline" onPress={() => goTo(step)} />
          ))}
        </View>
      </FormCard>
      <FormCard>
        <Field
          label="署名"
          required
          max={AUTHOR_MAX}
          value={draft.authorName}
          onChange={(authorName) => change({ authorName })}
          placeholder="想让大家怎么称呼你，如：山路老张"
          example="路线上线后显示「由途友 署名 贡献」。不要用系统给的「Ranvik用户…」，也不要放联系方式。"
        />
      </FormCard>
      <FormCard title="路线贡献说明">
        {CONTRIBUTION_TERMS.slice(0, isExpanded ? undefined : TERMS_SHOWN).map((term, index) => (
          <Text key={term} style={formStyles.body}>{`${index + 1}. ${term}`}</Text>
        ))}
        {isExpanded ? null : (
          <Pressable role="button" onPress={() => setExpanded(true)} style={styles.link}>
            <Text style={styles.linkText}>{`展开全部 ${CONTRIBUTION_TERMS.length} 条`}</Text>
          </Pressable>
        )}
        <Checkbox
          label="我已阅读并同意《路线贡献说明》"
          checked={draft.agreed}
          onToggle={() => change({ agreed: !draft.agreed })}
        />
      </FormCard>
      {draft.submissionId ? (
        <SecondaryButton
          size="compact"
          icon="arrow-undo-outline"
          label={busy === 'withdraw' ? '正在撤回…' : '撤回这条投稿'}
          disabled={busy !== null}
          onPress={withdraw}
        />
      ) : (
        <Pressable role="button" onPress={discard} style={styles.link}>
          <Text style={styles.discard}>不投了，删掉草稿</Text>
        </Pressable>
      )}
    </>
  )
}

/**
 * `texts` takes the width left beside the 104 wide shape. `link` is at least 44 high, to give the
 * bare text a comfortable touch area.
 */
const styles = StyleSheet.create({
  summary: { flexDirection: 'row', gap: 12 },
  texts: { flex: 1, gap: 3 },
  name: { fontSize: 16, lineHeight: 23, fontWeight: '800', color: palette.text },
  steps: { flexDirection: 'row', flexWrap: 'wrap', gap: 8 },
  link: { minHeight: 44, alignSelf: 'center', justifyContent: 'center', paddingHorizontal: 12 },
  linkText: { fontSize: 14, lineHeight: 20, fontWeight: '700', color: palette.accentText },
  discard: { fontSize: 14, lineHeight: 20, textDecorationLine: 'underline', color: palette.textMuted },
})
