/*
 * Shows the pieces of the screen kit, and a few components beside it, on one scrolling page with
 * fixed texts. Nearly all that can be pressed shares one handler, whose count appears in the
 * subtitle of the button panel, so a press anywhere can be checked there. Pulling down runs a
 * pretended refresh, and the segments keep their own choice.
 */
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { Glyph } from '../Glyph'
import { LiveExecutionBar } from '../LiveExecutionBar'
import { Loading } from '../loading/Loading'
import { OfferCard } from '../OfferCard'
import { Segments } from '../Segments'
import {
  ActionRow,
  AppScreen,
  CardRow,
  EmptyState,
  HeroCard,
  InfoRow,
  LoginRequiredNotice,
  Panel,
  PrimaryButton,
  palette,
  SecondaryButton,
  SectionLabel,
  SectionTitle,
  SmallTag,
  StatTile,
  StatusTag,
} from '../screenKit'

/**
 * `as const` keeps each tone and icon a literal type, which spreading an entry into the tags
 * relies on; otherwise `tone` would widen to string. The tones are also the React keys, so each
 * may occur only once. An entry without an icon still names the field, which keeps the shape of
 * all entries the same.
 */
const TONES = [
  { tone: 'success', label: '已完成', icon: 'checkmark-circle-outline' },
  { tone: 'warning', label: '待同步', icon: 'time-outline' },
  { tone: 'danger', label: '信号丢失', icon: 'alert-circle-outline' },
  { tone: 'muted', label: '未开始', icon: undefined },
  { tone: 'accent', label: '进行中', icon: 'navigate-outline' },
] as const

/**
 * The title is taken out for the bar's own prop and serves as the React key, so it must be unique;
 * the remaining fields, `status` and `urgent`, are passed on together as `text`.
 */
const RUNS = [
  { title: 'SS3 阿拉善腹地穿越', status: '进行中', urgent: false },
  { title: 'SS4 从巴彦浩特到月亮湖营地的夜间赛段', status: '示例：需要马上处理', urgent: true },
]

/**
 * The state `side` holds one of these keys and starts with 'mine', so renaming that key means
 * changing the start value too.
 */
const SIDES = [
  { key: 'mine', label: '个人成绩' },
  { key: 'group', label: '组别成绩' },
]

export function ScreenPieces() {
  const [side, setSide] = useState('mine')
  const [presses, setPresses] = useState(0)
  const [refreshing, setRefreshing] = useState(false)
  // Also given to the disabled buttons, where the count should stay as it is, and to the offer
  // card for both opening and dismissing: the card stays on the page and only the count rises.
  const press = () => setPresses(presses + 1)
  // Nothing is loaded here: the spinner is shown for one second and then taken away. `refreshing`
  // has to become true first, because the refresh control is drawn from that state.
  const refresh = () => {
    setRefreshing(true)
    setTimeout(() => setRefreshing(false), 1000)
  }
  return (
    <AppScreen onRefresh={refresh} refreshing={refreshing}>
      <HeroCard
        eyebrow="Stage 3"
        title="阿拉善腹地穿越"
        body="发车窗口 08:00 到 09:30，全程 186 公里，补给点在第 94 公里。"
        aside={<StatusTag label="已报名" icon="checkmark-circle-outline" tone="success" />}
      />
      <Panel
        title="按钮"
        icon="hand-left-outline"
        subtitle={`按了 ${presses} 次`}
        headerAction={<StatusTag label="示例" tone="muted" />}
      >
        <PrimaryButton label="下载路书" icon="download-outline" onPress={press} />
        <SecondaryButton label="查看路线" icon="map-outline" onPress={press} />
        <ActionRow>
          <SecondaryButton label="稍后再说" icon="time-outline" onPress={press} />
          <PrimaryButton label="确认" onPress={press} />
        </ActionRow>
        <Segments options={SIDES} value={side} onChange={setSide} />
        <PrimaryButton label="不能按" disabled onPress={press} />
        <SecondaryButton label="不能按" disabled onPress={press} />
      </Panel>
      <Panel title="状态标签">
        <View style={styles.wrap}>
          {TONES.map((tag) => (
            <StatusTag key={tag.tone} {...tag} />
          ))}
        </View>
        <View style={styles.wrap}>
          {TONES.map((tag) => (
            <SmallTag key={tag.tone} {...tag} />
          ))}
          <SmallTag tone="filled" label="必打卡" />
        </View>
      </Panel>
      <SectionLabel>今日数据</SectionLabel>
      <View style={styles.wrap}>
        <StatTile label="里程" value="186.4" />
        <StatTile label="打卡点" value={42} tone="success" />
        <StatTile label="罚时" value="00:03:20" tone="accent" />
      </View>
      <Panel>
        <InfoRow label="车号" value="108" />
        <InfoRow label="集合地点" value="内蒙古自治区阿拉善左旗巴彦浩特镇东关街体育场北门停车场" />
      </Panel>
      <SectionTitle title="列表" note="2 条" />
      <CardRow onPress={press}>
        <Glyph name="map-outline" size={22} color={palette.accent} />
        <View style={styles.fill}>
          <InfoRow label="魔鬼城环线" value="19.3 km" />
        </View>
      </CardRow>
      <CardRow isMarked onPress={press}>
        <Glyph name="alert-circle-outline" size={22} color={palette.warningText} />
        <View style={styles.fill}>
          <InfoRow label="孔雀岩短道" value="需要处理" />
        </View>
      </CardRow>
      <OfferCard
        icon="book-outline"
        title="SS1 成绩已公布"
        text="把这一程写成故事"
        onPress={press}
        onDismiss={press}
        dismissLabel="不再提醒"
      />
      <Loading text="正在加载…" />
      <LoginRequiredNotice showAction />
      <EmptyState icon="images-outline" title="还没有照片" body="赛段里拍的照片会出现在这里。" />
      {RUNS.map(({ title, ...text }) => (
        <View key={title} style={styles.liveBar}>
          <LiveExecutionBar bottom={0} title={title} text={text} onPress={press} />
        </View>
      ))}
    </AppScreen>
  )
}

/**
 * `fill` lets the row of text take the width that the icon beside it leaves. `liveBar` reaches out
 * into the page's padding: AppScreen pads its content by 16, so a margin of -12 leaves 4 on either
 * side.
 */
const styles = StyleSheet.create({
  fill: { flex: 1 },
  // The bar keeps its own distance from the edges of the screen.
  liveBar: { height: 56, marginHorizontal: -12 },
  wrap: { flexDirection: 'row', flexWrap: 'wrap', gap: 10 },
})
