/*
 * Edits the list of places and has the server plan a line through them. Places are added, moved
 * and removed through `withPlaces`, and a planned line enters the draft through `withPlan`.
 * Planning is offered from two places on and needs a transport. The planned line is put into the
 * draft as it is when the answer arrives, not as it was when the button was pressed.
 */
import { Text } from 'react-native'
import { Chips, FormCard, formStyles, SmallButton } from '@/ui/formKit'
import { useTask } from '@/ui/useTask'
import { MAX_VIA } from '../draftChecks'
import { TRANSPORTS } from '../routeDraft'
import type { StepProps } from '../stepProps'
import { planLine } from '../submissionApi'
import { PlaceRow } from './PlaceRow'
import { PlaceSearch } from './PlaceSearch'
import { MAX_PLACES, movePlace, withPlaces, withPlan } from './places'

export function PlacesEditor({ draft, accessToken, change, awaitLine }: StepProps) {
  const { places, transport } = draft
  const { busy: isPlanning, error, run, fail } = useTask('路线生成失败，换几个点再试。')

  function plan() {
    // Checked before `awaitLine`, so that a press without a transport doesn't start waiting for a
    // line.
    if (transport === null) return fail('先选交通方式，再生成路线。')
    const target = awaitLine()
    void run(async () => {
      const planned = await planLine(accessToken, transport, places)
      // Thrown inside the task, so it ends like a failed request and the draft keeps what it had.
      // Fewer than two points make no line that could be drawn or pass the step's check.
      if (planned.line.length < 2) throw new Error('这几个点之间生成不出路线，换几个点试试。')
      const latest = target()
      // Uses the draft that `target` returns, because `draft` from this render may be out of date:
      // a note typed during planning would be lost. Nothing is changed when `target` returns none.
      if (latest) change(withPlan(latest, planned))
    })
  }

  // A note changes `places` alone and leaves the line as it is, since it doesn't affect the way.
  // Another transport empties the line and its distance, so a line planned for walking, say, can't
  // stay under a different choice. The search gives way to a hint once `MAX_PLACES` is reached.
  return (
    <>
      <FormCard
        title="添加地点"
        hint={`依次添加起点、途经点（最多 ${MAX_VIA} 个）和终点；每个点可以写一句「这里有什么」。`}
      >
        {places.map((place, index) => (
          <PlaceRow
            // biome-ignore lint/suspicious/noArrayIndexKey: a place may come twice, and its note is typed here.
            key={index}
            place={place}
            index={index}
            count={places.length}
            onMove={(step) => change(withPlaces(draft, movePlace(places, index, step)))}
            onRemove={() =>
              change(
                withPlaces(
                  draft,
                  places.filter((_, at) => at !== index),
                ),
              )
            }
            onNote={(note) => change({ places: places.map((one, at) => (at === index ? { ...one, note } : one)) })}
          />
        ))}
        {places.length >= MAX_PLACES ? (
          <Text style={formStyles.muted}>点已经加满了。</Text>
        ) : (
          <PlaceSearch
            accessToken={accessToken}
            city={draft.region.trim() || null}
            isFirst={places.length === 0}
            onAdd={(place) => change(withPlaces(draft, [...places, place]))}
          />
        )}
      </FormCard>
      {places.length > 1 ? (
        <FormCard title="生成路线">
          <Text style={formStyles.label}>交通方式</Text>
          <Chips
            options={TRANSPORTS}
            selected={transport ? [transport] : []}
            onToggle={(key) => change({ transport: key, line: [], distanceM: null })}
          />
          <SmallButton
            tone="accent"
            icon="git-branch-outline"
            label={isPlanning ? '正在生成…' : draft.line.length > 0 ? '重新生成' : '生成路线'}
            disabled={isPlanning}
            onPress={plan}
          />
          {error ? <Text style={formStyles.warn}>{error}</Text> : null}
          <Text style={formStyles.muted}>不满意可以加减途经点再生成。</Text>
        </FormCard>
      ) : null}
    </>
  )
}
