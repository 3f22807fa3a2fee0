/*
 * Shows the wizard step for the use, name, transport, region, duration, difficulty and seasons of
 * a route. It holds no state: values come from the draft, and each control hands `change` just the
 * field it sets, which the editor merges into the draft before the step is drawn again.
 */
import { Chips, ChoiceCard, Field, FormCard, LabelledChoice } from '@/ui/formKit'
import { NAME_MAX } from '../draftChecks'
import { DIFFICULTIES, DURATION_OPTIONS, INTENDED_USES, nearestDuration, SEASONS, TRANSPORTS } from '../routeDraft'
import type { StepProps } from '../stepProps'

const REGION_MAX = 40

export function BasicsStep({ draft, change }: StepProps) {
  // Choosing a season has to build a new array, as these are the draft's own values. A use,
  // transport or difficulty can be swapped for another here but not cleared.
  const { intendedUse, transport, source, seasons, difficulty } = draft
  // Marks the chip closest to the draft's minutes, which needn't be equal to an option. If 95
  // minutes were shown as a chip of 90, the first press would set exactly 90 and only the next
  // would clear it, since the handler compares with the draft's value.
  const duration = nearestDuration(draft.durationMinutes)
  return (
    <>
      <LabelledChoice label="这条路线适合做什么？" required>
        {INTENDED_USES.map(({ key, label, ...card }) => (
          <ChoiceCard
            key={key}
            {...card}
            title={label}
            selected={intendedUse === key}
            onPress={() => change({ intendedUse: key })}
          />
        ))}
      </LabelledChoice>
      <FormCard>
        <Field
          label="名称"
          required
          max={NAME_MAX}
          value={draft.name}
          onChange={(name) => change({ name })}
          placeholder="如：古城墙南线骑行"
        />
        <LabelledChoice label="交通方式" required>
          <Chips
            options={TRANSPORTS}
            selected={transport ? [transport] : []}
            onToggle={(key) => change({ transport: key })}
          />
        </LabelledChoice>
        <Field
          label="所在城市或地区"
          max={REGION_MAX}
          value={draft.region}
          onChange={(region) => change({ region })}
          placeholder="如：西安、川西"
          example={source === 'places' ? '从起点自动带出，可以改' : undefined}
        />
        <LabelledChoice label="预计用时">
          <Chips
            options={DURATION_OPTIONS}
            selected={DURATION_OPTIONS.map(({ key }) => key).filter((key) => key === duration)}
            onToggle={(key) => change({ durationMinutes: key === draft.durationMinutes ? null : key })}
          />
        </LabelledChoice>
        <LabelledChoice label="难度">
          <Chips options={DIFFICULTIES} selected={[difficulty]} onToggle={(key) => change({ difficulty: key })} />
        </LabelledChoice>
        <LabelledChoice label="推荐季节（可多选，可不选）">
          <Chips
            options={SEASONS}
            selected={seasons}
            onToggle={(key) =>
              change({ seasons: seasons.includes(key) ? seasons.filter((one) => one !== key) : [...seasons, key] })
            }
          />
        </LabelledChoice>
      </FormCard>
    </>
  )
}
