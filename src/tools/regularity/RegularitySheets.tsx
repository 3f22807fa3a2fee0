/*
 * Shows the input sheet that is asked for by name and turns what was typed into a change of the
 * section. A new segment and a change of average go straight to the tools store; the target goes
 * back through onTarget, because the page keeps that choice itself. Input that can't be used is
 * answered with a text returned from onSubmit, and nothing is changed then.
 */
import { correctedNow } from '../clock/clockStore'
import { InputSheet } from '../toolKit'
import { useToolsStore } from '../toolsStore'
import { parseSegment, parseSpeed } from './entries'
import { changeAverage, currentSegmentIndex, type RegularityState, upsertSegment } from './regularity'

export type SheetName = 'target' | 'change' | 'segment'

interface RegularitySheetProps {
  name: SheetName | null
  /** The average that the section begins with. */
  targetKmh: number
  onTarget: (speedKmh: number) => void
  onClose: () => void
}

const NO_SPEED = '请输入均速，例如 36'

/**
 * Undefined for an empty plan, which makes the sheet offer the target instead.
 */
const currentKmh = ({ segments, distanceM }: RegularityState) =>
  segments[currentSegmentIndex(segments, distanceM)]?.speedKmh

export function RegularitySheet({ name, targetKmh, onTarget, onClose }: RegularitySheetProps) {
  const { updateRegularity } = useToolsStore.getState()
  // Without a name the sheet is unmounted, so the next one starts with fresh default values.
  if (!name) return null
  const speedNow = String(currentKmh(useToolsStore.getState().regularity) ?? targetKmh)

  if (name === 'segment') {
    return (
      <InputSheet
        visible
        onClose={onClose}
        title="加一段"
        hint="按路书填：走到这个里程自动换成这一段的均速。同一个里程再填一次就是改。"
        fields={[
          { key: 'km', label: '从第几公里起（区段里程）', kind: 'decimal', placeholder: '例如 4.10' },
          {
            key: 'speed',
            label: '这一段的均速（km/h）',
            kind: 'decimal',
            placeholder: '例如 38',
            defaultValue: speedNow,
          },
        ]}
        submitLabel="加上"
        onSubmit={({ km = '', speed = '' }) => {
          // Read at the moment of submitting, as the distance may have grown while the sheet was
          // open.
          const { startedAt, distanceM } = useToolsStore.getState().regularity
          const segment = parseSegment(km, speed, startedAt === null ? null : distanceM)
          // A string is the message about what is wrong with the input, not a segment.
          if (typeof segment === 'string') return segment
          updateRegularity((state) => {
            const first = { fromM: 0, speedKmh: targetKmh }
            // An empty plan first gets a segment from 0 m, or the stretch before the new one would
            // have no average: 38 from 4.10 km on with a target of 36 gives 36 at 0 m and 38 at
            // 4100 m.
            const segments = state.segments.length > 0 ? state.segments : [first]
            // The number of segments already entered: in the second one the index is 1 and this is
            // 2, before the start it is 0.
            const reached = state.startedAt === null ? 0 : currentSegmentIndex(segments, state.distanceM) + 1
            return { ...state, segments: upsertSegment(segments, segment, reached) }
          })
        }}
      />
    )
  }

  const isChange = name === 'change'
  return (
    <InputSheet
      visible
      onClose={onClose}
      title={isChange ? '换均速' : '目标均速'}
      hint={isChange ? '从现在的区段里程起按新均速算，前面各段的理想用时照旧。' : undefined}
      fields={[
        {
          key: 'speed',
          label: isChange ? '新的目标均速（km/h）' : '目标均速（km/h）',
          kind: 'decimal',
          placeholder: '例如 36',
          defaultValue: isChange ? speedNow : String(targetKmh),
        },
      ]}
      onSubmit={({ speed = '' }) => {
        const speedKmh = parseSpeed(speed)
        if (speedKmh === null) return NO_SPEED
        // A change takes effect at the present distance and so needs the corrected time as well; a
        // target has no moment.
        if (isChange) updateRegularity((state) => changeAverage(state, speedKmh, correctedNow()))
        else onTarget(speedKmh)
      }}
    />
  )
}
