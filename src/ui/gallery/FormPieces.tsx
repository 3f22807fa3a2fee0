/*
 * Draws a sample route form from the form kit, with its state held in this component and sent
 * nowhere. Typed text, chips, cards and the checkbox each go through a setter here and come back
 * as props. Controls with an empty handler are there for their looks alone.
 */
import { useState } from 'react'
import { StyleSheet, Text, TextInput, View } from 'react-native'
import { Checkbox, Chips, ChoiceCard, Field, FormCard, formStyles, SmallButton } from '../formKit'
import { AppScreen, PrimaryButton, palette } from '../screenKit'

/**
 * The keys are what the `terrain` state holds, and the labels are only shown; the selection at the
 * start, 'sand', has to be one of these keys.
 */
const TERRAIN = [
  { key: 'sand', label: '沙漠' },
  { key: 'gravel', label: '戈壁碎石' },
  { key: 'mountain', label: '山地' },
  { key: 'river', label: '涉水' },
  { key: 'snow', label: '冰雪路面' },
]

export function FormPieces() {
  // The text at the start has 9 characters while its field is given a `max` of 8, so the field
  // begins one over its limit.
  const [name, setName] = useState('贺兰山东麓越野环线')
  const [story, setStory] = useState('')
  const [terrain, setTerrain] = useState(['sand'])
  // Gates the submit button: it stays disabled until the checkbox is ticked, and is disabled again
  // when the tick is taken away.
  const [agreed, setAgreed] = useState(false)
  // One value for both cards, so exactly one of them is selected at a time.
  const [kind, setKind] = useState<'open' | 'private'>('open')
  // Makes a new array each time, since React skips a render when it is given the same one. From
  // ['sand'], pressing 'snow' gives ['sand', 'snow'], and then 'sand' gives ['snow']. The order is
  // that of the presses, and the list may become empty.
  const toggle = (key: string) =>
    setTerrain(terrain.includes(key) ? terrain.filter((other) => other !== key) : [...terrain, key])
  return (
    <AppScreen compactTop compactBottom hideAuthButton>
      <FormCard title="路线信息" hint="带 * 的必须填写。提交以后还可以修改。">
        <Field label="路线名称" required max={8} value={name} onChange={setName} example="例如：腾格里七湖穿越" />
        <Field label="所在地区" value="" onChange={() => {}} placeholder="省、市或地标" />
        <Field
          label="路线介绍"
          max={200}
          value={story}
          onChange={setStory}
          placeholder="路况、风景、需要注意的地方"
          multiline
        />
        <Text style={formStyles.label}>路面</Text>
        <Chips options={TERRAIN} selected={terrain} onToggle={toggle} />
      </FormCard>
      <View role="radiogroup" aria-label="公开范围" style={styles.choices}>
        <ChoiceCard
          icon="earth-outline"
          title="公开路线"
          badge="推荐"
          body="审核通过后，所有人都可以找到并下载。"
          selected={kind === 'open'}
          onPress={() => setKind('open')}
        />
        <ChoiceCard
          icon="lock-closed-outline"
          title="只给自己"
          body="路线保存在你的账号里，别人看不到。"
          selected={kind === 'private'}
          onPress={() => setKind('private')}
        />
      </View>
      <FormCard>
        <View style={styles.row}>
          <SmallButton label="添加途经点" icon="add" tone="accent" onPress={() => {}} />
          <SmallButton label="清空" onPress={() => {}} />
          <SmallButton label="不能按" icon="trash-outline" disabled onPress={() => {}} />
        </View>
        <TextInput
          aria-label="自己组合的输入框"
          placeholder="自己组合的输入框"
          placeholderTextColor={palette.textMuted}
          style={formStyles.input}
        />
        <Text style={formStyles.body}>正文：请确认路线不经过保护区和军事管理区。</Text>
        <Text style={formStyles.warn}>提醒：有两段轨迹没有信号。</Text>
        <Checkbox
          label="我确认这条路线是我自己走过的，并且同意公开"
          checked={agreed}
          onToggle={() => setAgreed(!agreed)}
        />
      </FormCard>
      <PrimaryButton label="提交审核" disabled={!agreed} onPress={() => {}} />
    </AppScreen>
  )
}

const styles = StyleSheet.create({
  choices: { gap: 10 },
  row: { flexDirection: 'row', flexWrap: 'wrap', gap: 8 },
})
