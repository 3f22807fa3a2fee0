/*
 * Turns the text of a three-field form into a time card in the tools store. The target is typed as
 * a mere time of day, so `targetOf` places it on a day with the help of the card's old target, its
 * check-in and the control before. The day note and the saving both go through it. Saving returns
 * a message when the input is refused and nothing once the card is stored.
 */
import { now } from '@/platform/clock'
import { correctedNow } from '../clock/clockStore'
import { clockDayText, formatClock } from '../clock/clockTexts'
import { InputSheet } from '../toolKit'
import { useToolsStore } from '../toolsStore'
import { formatDriveTime, parseDriveTime, resolveTargets, type TimeControl, targetFor } from './timeCards'

/** An id that is unique on this phone. */
const newId = () => now().toString(36) + Math.random().toString(36).slice(2, 6).padEnd(4, '0')

interface CardSheetProps {
  /** Null for a new one. */
  card: TimeControl | null
  visible: boolean
  onClose: () => void
}

/** Adds a time card or changes one; its check-in stays. */
export function CardSheet({ card, ...sheet }: CardSheetProps) {
  const controls = useToolsStore((state) => state.controls)
  // A new card goes behind the last one, so `targets[index - 1]` is then the target of the last
  // card.
  const index = card ? controls.findIndex(({ id }) => id === card.id) : controls.length

  // This `now` is the caller's and hides the imported one, which only `newId` uses.
  function targetOf(text: string, now: number): number | null {
    const targets = resolveTargets(controls)
    return targetFor(text, {
      actualAt: card?.actualAt ?? null,
      oldTarget: card ? (targets[index] ?? null) : null,
      previousTarget: targets[index - 1] ?? null,
      now,
    })
  }

  /** Says on which day the time lies, unless it is today. */
  function dayNote({ target = '' }: Record<string, string>, now: number): string | null {
    const targetAt = targetOf(target, now)
    if (targetAt === null) return null
    const day = clockDayText(targetAt, now)
    return day ? `目标：${day} ${formatClock(targetAt).hms}` : null
  }

  function save({ name = '', target = '', drive = '' }: Record<string, string>): string | undefined {
    // A blank field and an unreadable time both give null, so the checks below look at the text
    // again and refuse only what was typed but not understood.
    const targetAt = target.trim() ? targetOf(target, correctedNow()) : null
    const driveMs = drive.trim() ? parseDriveTime(drive) : null
    if (!name.trim()) return '请填名称'
    if (target.trim() && targetAt === null) return '目标时间不对，请重选'
    if (drive.trim() && driveMs === null) return '理论行驶时间不对，请重选'
    // With neither value `resolveTargets` could give the card no target, whatever comes before it.
    if (targetAt === null && driveMs === null) return '目标时间和理论行驶时间至少填一个'
    const fields = { name: name.trim(), targetAt, driveMs }
    const { setControls } = useToolsStore.getState()
    // The fields are spread over the card as the store has it now, so what they don't name, such
    // as `actualAt`, is kept.
    if (card) setControls((all) => all.map((one) => (one.id === card.id ? { ...one, ...fields } : one)))
    else setControls((all) => [...all, { id: newId(), ...fields, actualAt: null }])
  }

  return (
    <InputSheet
      {...sheet}
      title={card ? '修改时间卡' : '添加时间卡'}
      hint="填目标时间就按它；不填就按「上一站实到的那一分钟 + 理论行驶时间」推算。从目标时刻起 60 秒内打卡都算准点；秒默认 0，就是那一整分钟。"
      fields={[
        {
          key: 'name',
          label: '名称',
          placeholder: '例如 TC3 青龙峡',
          defaultValue: card?.name ?? `TC${controls.length + 1}`,
        },
        {
          key: 'target',
          label: '目标打卡时间',
          kind: 'clock',
          optional: true,
          placeholder: '不填：按上一站推算',
          defaultValue: card?.targetAt == null ? '' : formatClock(card.targetAt).hms,
          // The next full minute: at 10:30:45 it gives 10:31:00.
          initialTime: () => `${formatClock(correctedNow() + 60_000).hms.slice(0, 5)}:00`,
        },
        {
          key: 'drive',
          label: '理论行驶时间',
          kind: 'duration',
          optional: true,
          placeholder: '不填',
          defaultValue: card?.driveMs == null ? '' : formatDriveTime(card.driveMs),
        },
      ]}
      note={dayNote}
      onSubmit={save}
    />
  )
}
