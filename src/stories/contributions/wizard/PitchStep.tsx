/*
 * Collects the words that should win readers over: a tagline, a list of highlights, a description
 * and a notice. Each input is controlled by the draft, and each edit hands `change` just the field
 * it touches. The highlights are one array field, so typing, adding and deleting each build a new
 * array instead of altering the present one.
 */
import { Pressable, StyleSheet, Text, TextInput, View } from 'react-native'
import { Field, FormCard, formStyles, LabelledChoice, SmallButton } from '@/ui/formKit'
import { Glyph } from '@/ui/Glyph'
import { palette } from '@/ui/theme'
import { HIGHLIGHT_MAX, MAX_HIGHLIGHTS, TAGLINE_MAX, TEXT_MAX } from '../draftChecks'
import type { StepProps } from '../stepProps'

/**
 * Rows are matched by index, for adding, editing and deleting alike: deleting index 1 of ['a',
 * 'b', 'c'] passes on ['a', 'c'], and the second input then shows 'c', because its value comes
 * from the draft and not from the row.
 */
export function PitchStep({ draft, change }: StepProps) {
  // The buttons keep the length within bounds. The delete button needs more than one row, so the
  // last input stays, and the adding button goes at `MAX_HIGHLIGHTS`. A new row starts as an empty
  // string, which the confirming step leaves out of its count if `isFilled` rejects it.
  const { highlights } = draft
  return (
    <FormCard hint="写具体的东西，比空话更打动人，也更容易被采纳。">
      <Field
        label="一句话卖点"
        required
        max={TAGLINE_MAX}
        value={draft.tagline}
        onChange={(tagline) => change({ tagline })}
        example="例：一圈 14 公里，城墙、碑林、书院门一次看完"
      />
      <LabelledChoice label="亮点" required note={`1–${MAX_HIGHLIGHTS} 条，每条 ${HIGHLIGHT_MAX} 字以内`}>
        {highlights.map((highlight, index) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: the lines are what is typed.
          <View key={index} style={styles.row}>
            <Text style={styles.mark}>✦</Text>
            <TextInput
              aria-label={`亮点 ${index + 1}`}
              value={highlight}
              onChangeText={(text) => change({ highlights: highlights.map((one, at) => (at === index ? text : one)) })}
              placeholder={index === 0 ? '例：下午四点后逆光拍城墙最好' : '再写一条'}
              placeholderTextColor={palette.textMuted}
              style={[formStyles.input, styles.input]}
            />
            {highlights.length > 1 ? (
              <Pressable
                role="button"
                aria-label={`删掉亮点 ${index + 1}`}
                onPress={() => change({ highlights: highlights.filter((_, at) => at !== index) })}
                style={styles.remove}
              >
                <Glyph name="close-circle" size={20} color={palette.textMuted} />
              </Pressable>
            ) : null}
          </View>
        ))}
        {highlights.length < MAX_HIGHLIGHTS ? (
          <SmallButton label="加一条亮点" icon="add" onPress={() => change({ highlights: [...highlights, ''] })} />
        ) : null}
      </LabelledChoice>
      <Field
        label="介绍"
        multiline
        max={TEXT_MAX}
        value={draft.description}
        onChange={(description) => change({ description })}
        placeholder="怎么走、看什么、吃什么（选填）"
        example="例：从永宁门上城墙，顺时针骑到西门下来，沿途有三处补给"
      />
      <Field
        label="注意事项"
        multiline
        max={TEXT_MAX}
        value={draft.notice}
        onChange={(notice) => change({ notice })}
        placeholder="路况、封路、需要预约、信号差的路段（选填）"
        example="例：周一碑林闭馆；城墙上租车要押金"
      />
    </FormCard>
  )
}

/**
 * `minWidth: 0` lets the input shrink within its row, so that long text doesn't push the delete
 * button out. That button is 40 by 44 around an icon of 20.
 */
const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', gap: 8 },
  mark: { fontSize: 15, color: palette.accentText },
  input: { flex: 1, minWidth: 0, fontSize: 15 },
  remove: { width: 40, height: 44, alignItems: 'center', justifyContent: 'center' },
})
