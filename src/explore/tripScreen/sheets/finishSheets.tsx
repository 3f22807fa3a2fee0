/*
 * Asks the user to confirm the end of a trip, in one sheet for anywhere on the way and one for the
 * finish zone. The first wants a button held down and lists what is missing, how far the finish is
 * and what waits to be sent; the second takes a tap. Both put the forecast into a sentence through
 * `Lead`, and both leave the ending itself to `onConfirm`.
 */
import { StyleSheet, Text, View } from 'react-native'
import { HoldToConfirm } from '@/execution/finish/HoldToConfirm'
import { useCarStyles } from '@/ui/screen/inCar'
import { ActionRow, palette, SecondaryButton } from '@/ui/screenKit'
import { BottomSheet } from '@/ui/sheets/BottomSheet'
import { Tappable } from '@/ui/Tappable'
import type { PendingCounts } from '../../journey/journeyCounts'
import type { FinishForecast } from '../../trip/completion'
import type { MissingItem } from '../../trip/serverJourney'
import { formatMeters } from '../../trip/tripTexts'
import { Fact, SheetNote, SheetTitle, useFate } from './sheetParts'

const NAMED_ITEMS = 4

/**
 * A required task worth 5 at 北门 becomes 北门的任务（必，+5）; a missing check-in goes by the point's name
 * alone.
 */
const itemText = ({ name, what, required, value }: MissingItem) =>
  `${name}${what === 'task' ? '的任务' : ''}（${required ? '必' : '选'}，+${value}）`

/**
 * An empty list gives an empty text, so the sheet asks for the length first and leaves the line
 * out.
 */
function missingText(missing: readonly MissingItem[]): string {
  const named = missing.slice(0, NAMED_ITEMS).map(itemText).join('、')
  // The number is that of all missing items, not of the unnamed ones: of six, four are named and 等
  // 6 处 follows. Exactly four are named without a number.
  return missing.length > NAMED_ITEMS ? `${named} 等 ${missing.length} 处` : named
}

interface LeadProps {
  forecast: FinishForecast
  before?: string
  /** How an incomplete run is called. */
  incomplete: string
  /**
   * Has to bring the full stop, since `Lead` ends with the score.
   */
  after: string
}

/**
 * Of the reasons only the first is shown, so their order matters, and an incomplete forecast needs
 * at least one to fill the brackets.
 */
function Lead({ forecast: { complete, reasons, score, full }, before = '', incomplete, after }: LeadProps) {
  const styles = useCarStyles(STYLES)
  return (
    <Text style={styles.lead}>
      {before}
      {complete ? (
        <Text style={styles.complete}>算完成 ✓</Text>
      ) : (
        <>
          <Text style={styles.incomplete}>{incomplete}</Text>（{reasons[0]}）
        </>
      )}
      ，得分 {score} / {full}
      {after}
    </Text>
  )
}

interface FinishTripSheetProps {
  /**
   * Worked out on the phone; a note in the sheet says that the result after the upload is the one
   * that counts.
   */
  forecast: FinishForecast
  /** Null while nobody knows how far the user has come. */
  remainingM: number | null
  /**
   * Shown even when both are 0, unlike the facts above it.
   */
  pending: Pick<PendingCounts, 'points' | 'photos'>
  /**
   * A trip that is paused already isn't offered the pause again.
   */
  paused: boolean
  onPause: () => void
  /**
   * Comes from the completed hold, not from a tap.
   */
  onConfirm: () => void
  onCancel: () => void
}

/** Ending a run away from its finish takes a long press. */
export function FinishTripSheet(props: FinishTripSheetProps) {
  const styles = useCarStyles(STYLES)
  const fate = useFate()
  const { forecast, remainingM, pending, paused, onPause, onConfirm, onCancel } = props
  return (
    <BottomSheet
      name="结束这段旅程？"
      visible
      onClose={onCancel}
      buttons={
        <>
          {paused ? null : <SecondaryButton label="先暂停，回头接着走" onPress={onPause} />}
          <View style={styles.hold}>
            <HoldToConfirm label="按住 3 秒，结束旅程" holdingLabel="继续按住…" onComplete={onConfirm} />
          </View>
          <Text style={styles.foot}>到了终点区会自动提示「可以结束了」，点一下就行</Text>
        </>
      }
    >
      <SheetTitle text="结束这段旅程？" />
      <Lead forecast={forecast} before="现在结束：" incomplete="不算完成" after="。" />
      <SheetNote text={`完成与得分为手机估算，${fate('上传后以核对结果为准')}`} />
      {forecast.missing.length > 0 ? <Fact label="还差" value={missingText(forecast.missing)} /> : null}
      {remainingM === null ? null : <Fact label="离终点" value={formatMeters(remainingM)} />}
      <Fact label="待补传" value={`${pending.points} 条轨迹 · ${pending.photos} 张照片`} />
    </BottomSheet>
  )
}

interface FinishZoneConfirmProps {
  forecast: FinishForecast
  onCancel: () => void
  /**
   * One tap is enough here. The sheet's text promises ten seconds in which to undo, and the caller
   * has to keep that promise.
   */
  onConfirm: () => void
}

export function FinishZoneConfirm({ forecast, onCancel, onConfirm }: FinishZoneConfirmProps) {
  const styles = useCarStyles(STYLES)
  return (
    <BottomSheet
      name="结束旅程"
      visible
      onClose={onCancel}
      buttons={
        <ActionRow>
          <SecondaryButton label="再看看" onPress={onCancel} />
          <Tappable onPress={onConfirm} style={styles.finish}>
            <Text style={styles.finishLabel}>结束旅程</Text>
          </Tappable>
        </ActionRow>
      }
    >
      <SheetTitle text="结束这段旅程" />
      <Lead forecast={forecast} incomplete="还不算完成" after="。点了之后 10 秒内还能撤销。" />
    </BottomSheet>
  )
}

const STYLES = StyleSheet.create({
  finish: {
    minHeight: 48,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: 16,
    backgroundColor: '#177245',
  },
  finishLabel: { fontSize: 15, lineHeight: 21, fontWeight: '700', color: '#FFFFFF' },
  lead: { fontSize: 15.5, lineHeight: 24, color: palette.text },
  complete: { fontWeight: '800', color: palette.successText },
  incomplete: { fontWeight: '800', color: palette.warningText },
  hold: { marginTop: 6 },
  foot: { marginTop: 4, textAlign: 'center', fontSize: 12.5, lineHeight: 18, color: palette.textMuted },
})
