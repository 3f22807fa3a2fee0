import { StyleSheet, Text } from 'react-native'
import type { StartMode } from '@/events/stageTasks'
import { formatStartSeenFrom } from '@/events/startSchedule'
import { describeStartZone, type StartZone } from '@/execution/roadbook/startZone'
import { ClockNote } from '@/ui/ClockNote'
import { PrimaryButton, palette, SecondaryButton } from '@/ui/screenKit'
import { Card, CardButtons, CardModal } from '@/ui/sheets/CardModal'
import { timeOf } from '@/ui/texts/localTime'

interface StartConfirmationProps {
  visible: boolean
  startMode: StartMode
  zone: StartZone | null
  onCancel: () => void
  onConfirm: () => void
}

/** For a start without the car in the start zone. */
export function StartConfirmation({ visible, startMode, zone, onCancel, onConfirm }: StartConfirmationProps) {
  const isFixed = startMode === 'fixed'
  const consequence = isFixed
    ? '固定发车的成绩起点按发车表计，现在开始不会改变你的发车时刻。'
    : '发车时刻将由赛会按轨迹重算，不以此刻为准。'
  return (
    <CardModal name="发车确认" visible={visible} onBack={onCancel}>
      <Card
        title="发车确认"
        buttons={
          <CardButtons>
            <SecondaryButton label="再等等" onPress={onCancel} />
            <PrimaryButton label="开始赛段" onPress={onConfirm} />
          </CardButtons>
        }
      >
        <Text style={styles.question}>
          {isFixed ? '不在发车区域，仍要开始赛段吗？' : '未检测到驶入验证区，仍要开始吗？'}
        </Text>
        <Text style={styles.text}>{`${describeStartZone(zone)}。${consequence}`}</Text>
      </Card>
    </CardModal>
  )
}

/** The start was moved: until the driver has read it, nothing starts by itself. */
export function StartTimeChanged({
  change,
  onAccept,
}: {
  change: { from: string; to: string } | null
  onAccept: () => void
}) {
  const from = formatStartSeenFrom(change?.to, change?.from) ?? '—'
  const to = formatStartSeenFrom(change?.from, change?.to) ?? '—'
  return (
    <CardModal name="发车安排已调整" visible={change !== null} onBack={onAccept}>
      <Card
        title="发车安排已调整"
        buttons={
          <CardButtons>
            <PrimaryButton label="知道了，按新时间计时" onPress={onAccept} />
          </CardButtons>
        }
      >
        <Text style={styles.question}>{`你的发车时间改为 ${to}`}</Text>
        <Text style={styles.text}>{`原 ${from} → 现 ${to}`}</Text>
        <ClockNote by="phone" at={timeOf(change?.to)} />
      </Card>
    </CardModal>
  )
}

const styles = StyleSheet.create({
  question: { fontSize: 17, lineHeight: 25, fontWeight: '700', color: palette.text },
  text: { fontSize: 15, lineHeight: 22, color: palette.textSoft },
})
