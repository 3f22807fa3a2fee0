/*
 * Draws a sample event page from the detail kit with fixed texts, so its pieces can be seen
 * together while nothing is loaded. Empty values stand among the facts and info rows, and banners
 * come with and without a tone or body, to show those cases too. The one piece of state is whether
 * the user signed up, which only the bar at the bottom reads and changes.
 */
import { useState } from 'react'
import { Text, View } from 'react-native'
import {
  ActionBar,
  Banner,
  DetailBody,
  DetailHero,
  DetailSection,
  DetailTitle,
  detailStyles,
  FactGrid,
  InfoRows,
  TagRow,
} from '../detailKit'
import { useGoBack } from '../screen/goBack'

export function DetailPieces() {
  const goBack = useGoBack()
  // Goes from false to true once: the press that sets it also disables the button, and nothing
  // sets it back, so the first wording returns only when the page is mounted anew.
  const [signedUp, setSignedUp] = useState(false)
  return (
    <View style={detailStyles.root}>
      <DetailBody>
        <DetailHero onBack={goBack} fallbackIndex={1} count="1/6" />
        <DetailTitle
          kicker="多赛段挑战"
          kickerTone="race"
          title="2026 阿拉善英雄会沙漠越野挑战赛"
          subtitle="内蒙古 · 阿拉善左旗"
        />
        <Banner title="报名还剩 3 天" body="名额已满 80%，提交后 24 小时内出审核结果。" />
        <Banner tone="ok" title="路书已下载" />
        <Banner tone="muted" title="暂不开放观众通道" body="以现场公告为准。" />
        <FactGrid
          items={[
            { label: '全程', value: '486 公里' },
            { label: '赛段', value: '4' },
            { label: '日期', value: '10月2日至10月5日' },
            { label: '没有内容的一项', value: '' },
          ]}
        />
        <DetailSection title="活动介绍" trailing="查看全部">
          <Text style={detailStyles.paragraph}>
            从巴彦浩特出发，穿过腾格里沙漠腹地的七个湖泊。每天一个赛段，按路书行驶，由手机定位确认途经点，晚上在营地查看成绩。
          </Text>
          <TagRow tags={['沙漠', '四驱车', '需要领航员', '夜间赛段', '有医疗保障']} />
        </DetailSection>
        <DetailSection title="报名信息">
          <InfoRows
            rows={[
              { label: '主办方', value: '阿拉善越野协会' },
              { label: '集合地点', value: '内蒙古自治区阿拉善左旗巴彦浩特镇体育场北门' },
              { label: '空的一行', value: '' },
              { label: '费用', value: '¥1,280' },
            ]}
          />
          <Text style={detailStyles.muted}>费用包含营地和保险。</Text>
        </DetailSection>
        <Text style={detailStyles.error}>照片加载失败，请稍后再试。</Text>
      </DetailBody>
      <ActionBar
        title={signedUp ? '已提交报名' : '¥1,280 / 车'}
        body={signedUp ? '等待审核' : '含营地和保险，10 月 1 日前可退'}
        action={{ label: signedUp ? '已报名' : '立即报名', disabled: signedUp, onPress: () => setSignedUp(true) }}
      />
    </View>
  )
}
