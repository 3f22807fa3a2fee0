/*
 * Two input sheets that correct the trip: one sets the total to a known distance, the other works
 * out a new calibration factor from a measured and an actual distance. Both take kilometres as
 * text and go on in metres. When the input won't do, onSubmit returns a message before anything is
 * written.
 */
import { parseDecimal } from '../regularity/entries'
import { InputSheet } from '../toolKit'
import { useToolsStore } from '../toolsStore'
import { alignTotal } from './tripActions'
import { calibrationFactor } from './tripmaster'
import { readTrip } from './tripReadings'

interface SheetProps {
  visible: boolean
  onClose: () => void
}

/** Metres; null for a text that is no distance. */
function parseKm(text: string): number | null {
  const km = parseDecimal(text)
  // 12.5 gives 12500 and 0 is accepted; a negative number is refused like a text that can't be
  // read.
  return km !== null && km >= 0 ? km * 1000 : null
}

/**
 * The default value is read while rendering, without a subscription, so distance counted meanwhile
 * doesn't redraw the sheet.
 */
export function AlignSheet(props: SheetProps) {
  return (
    <InputSheet
      {...props}
      title="大里程对齐到"
      hint="经过路书上确知的点时，把大里程对上它的标称里程。"
      fields={[
        {
          key: 'km',
          label: '大里程（km）',
          kind: 'decimal',
          placeholder: '例如 128.40',
          defaultValue: readTrip().total,
        },
      ]}
      onSubmit={({ km = '' }) => {
        const distanceM = parseKm(km)
        if (distanceM === null) return '请输入里程，例如 128.40'
        alignTotal(distanceM)
      }}
    />
  )
}

export function CalibrationSheet(props: SheetProps) {
  const factor = useToolsStore(({ trip }) => trip.factor)
  return (
    <InputSheet
      {...props}
      title="校准里程"
      hint={`按一段已知距离（如赛会给的校准段）校一次，以后每段里程都乘上系数。当前系数 ${factor.toFixed(3)}。`}
      fields={[
        { key: 'measured', label: '表上走了（km）', kind: 'decimal', placeholder: '例如 4.90' },
        { key: 'actual', label: '实际距离（km）', kind: 'decimal', placeholder: '例如 5.00' },
      ]}
      submitLabel="校准"
      onSubmit={({ measured = '', actual = '' }) => {
        const [measuredM, actualM] = [parseKm(measured), parseKm(actual)]
        if (measuredM === null || actualM === null) return '请填两个里程'
        // The factor in force goes in with the two distances. Null ends the submit here, and the
        // old factor stays.
        const next = calibrationFactor(factor, measuredM, actualM)
        if (next === null) return '两个里程差得太多（超过 ±20%），请检查'
        useToolsStore.getState().updateTrip((trip) => ({ ...trip, factor: next }))
      }}
    />
  )
}
