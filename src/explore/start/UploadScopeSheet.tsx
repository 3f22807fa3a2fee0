import { useEffect, useState } from 'react'
import { Pressable, StyleSheet, Text, View } from 'react-native'
import { PrimaryButton, palette, SmallTag } from '@/ui/screenKit'
import { BottomSheet } from '@/ui/sheets/BottomSheet'
import { defaultScope, scopeAllowed, UPLOAD_SCOPES, type UploadScope } from '../trip/uploadScope'

export const SCOPE_WORDS: Record<UploadScope, { title: string; body: string }> = {
  full: { title: '完整轨迹', body: '参与排名和探索值，组织方能复核路线，旅程故事带路线图。' },
  checkins: { title: '只传打卡点', body: '只在打卡时传一次位置，走过的路线不上传。有得分、名次和探索值。' },
  none: { title: '都不上传', body: '打卡和照片都只留在这台手机上。没有得分、名次和探索值。' },
}

interface UploadScopeSheetProps {
  visible: boolean
  last: UploadScope | null
  minimum: UploadScope
  onCancel: () => void
  onContinue: (scope: UploadScope) => void
}

/** What of the coming journey may reach the server. */
export function UploadScopeSheet({ visible, last, minimum, onCancel, onContinue }: UploadScopeSheetProps) {
  const [selected, setSelected] = useState(() => defaultScope(last, minimum))
  useEffect(() => {
    if (visible) setSelected(defaultScope(last, minimum))
  }, [visible, last, minimum])

  return (
    <BottomSheet
      name="这段旅程怎么记录？"
      visible={visible}
      onClose={onCancel}
      buttons={<PrimaryButton label="继续" onPress={() => onContinue(selected)} />}
    >
      <Text role="heading" style={styles.title}>
        这段旅程怎么记录？
      </Text>
      <Text style={styles.note}>只影响这一趟。随手拍的照片只有你自己能看。</Text>
      <View role="radiogroup" style={styles.options}>
        {UPLOAD_SCOPES.map((scope) => (
          <Option
            key={scope}
            {...SCOPE_WORDS[scope]}
            isChosen={scope === selected}
            isAllowed={scopeAllowed(scope, minimum)}
            isMinimum={scope === minimum && minimum !== 'none'}
            onPress={() => setSelected(scope)}
          />
        ))}
      </View>
    </BottomSheet>
  )
}

interface OptionProps {
  title: string
  body: string
  isChosen: boolean
  isAllowed: boolean
  isMinimum: boolean
  onPress: () => void
}

const Option = ({ title, body, isChosen, isAllowed, isMinimum, onPress }: OptionProps) => (
  <Pressable
    role="radio"
    aria-label={title}
    aria-checked={isChosen}
    aria-disabled={!isAllowed}
    disabled={!isAllowed}
    onPress={onPress}
    style={[styles.option, isChosen && styles.chosen, !isAllowed && styles.disabled]}
  >
    <View style={[styles.mark, isChosen && styles.chosenMark]}>{isChosen ? <View style={styles.dot} /> : null}</View>
    <View style={styles.texts}>
      <View style={styles.head}>
        <Text style={styles.optionTitle}>{title}</Text>
        {isMinimum ? <SmallTag label="这个活动的最低要求" /> : null}
      </View>
      <Text style={styles.body}>
        {body}
        {isAllowed ? '' : '这个活动不支持。'}
      </Text>
    </View>
  </Pressable>
)

const styles = StyleSheet.create({
  title: { fontSize: 19, lineHeight: 26, fontWeight: '800', color: palette.text },
  note: { fontSize: 13, lineHeight: 19, color: palette.textMuted },
  options: { gap: 8, marginTop: 4 },
  option: {
    flexDirection: 'row',
    gap: 12,
    padding: 14,
    borderRadius: 14,
    borderWidth: 1,
    borderColor: palette.border,
    backgroundColor: palette.surfaceDeep,
  },
  chosen: { borderColor: palette.accent, backgroundColor: palette.accentSoft },
  disabled: { opacity: 0.5 },
  mark: {
    width: 20,
    height: 20,
    marginTop: 1,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: 10,
    borderWidth: 2,
    borderColor: palette.borderStrong,
  },
  chosenMark: { borderColor: palette.accent },
  dot: { width: 10, height: 10, borderRadius: 5, backgroundColor: palette.accent },
  texts: { flex: 1, gap: 3 },
  head: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', columnGap: 8, rowGap: 2 },
  optionTitle: { fontSize: 15, lineHeight: 21, fontWeight: '700', color: palette.text },
  body: { fontSize: 13, lineHeight: 19, color: palette.textSoft },
})
