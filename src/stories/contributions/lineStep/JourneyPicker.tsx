/*
 * Lists the user's finished journeys and takes the line of the pressed one into the draft. The
 * list brings summaries only; the points are fetched on a press, and are dropped if the draft no
 * longer waits for them. Which row is chosen is read from the draft's `sourceRef`, while the row
 * that shows the spinner or the error is local state.
 */
import { useState } from 'react'
import { ActivityIndicator, StyleSheet, Text, View } from 'react-native'
import { FormCard, formStyles } from '@/ui/formKit'
import { Glyph } from '@/ui/Glyph'
import { NotLoaded } from '@/ui/loading/NotLoaded'
import { useLoaded } from '@/ui/loading/useLoaded'
import { Tappable } from '@/ui/Tappable'
import { palette } from '@/ui/theme'
import { useTask } from '@/ui/useTask'
import { monthAndDay } from '../monthAndDay'
import { decimate, formatKm, lineLength } from '../routeLine'
import type { StepProps } from '../stepProps'
import { fetchMyTrackLine, fetchMyTracks, type MyTrackSummary } from '../submissionApi'

export function JourneyPicker({ draft, accessToken, change, awaitLine }: StepProps) {
  const loaded = useLoaded('finished-tracks', () => fetchMyTracks(accessToken), '旅程加载失败，请稍后再试。')
  const { data: tracks } = loaded
  const { busy, error, run } = useTask('这段旅程的轨迹加载失败。')
  // Stays set after the fetch, so that a failure is shown in the row it belongs to.
  const [pressedId, setPressedId] = useState<string | null>(null)

  function choose({ id, title, eventName }: MyTrackSummary) {
    // Called before the fetch, because `target` has to tell afterwards whether this line is still
    // wanted.
    const target = awaitLine()
    setPressedId(id)
    void run(async () => {
      const line = await fetchMyTrackLine(accessToken, id)
      if (!target()) return
      // The distance is measured on the full line, not on the thinned one, because leaving out
      // points cuts corners: 3 m and 4 m around a right angle are 7 m, but 5 m once the corner
      // point is gone. The `Set` keeps the label from naming an event and a journey of the same
      // title twice.
      change({
        // No more points are sent, and the phone writes the whole draft anew with every few words.
        line: decimate(line),
        distanceM: Math.round(lineLength(line)),
        sourceRef: `track:${id}`,
        sourceLabel: [...new Set([eventName, title])].filter(Boolean).join(' · '),
      })
    })
  }

  // An empty list and a missing one are told apart: the hint about the last 90 days needs a list
  // that loaded without an error. Once there are tracks, neither is shown.
  return (
    <FormCard title="选一段旅程">
      {tracks?.length ? null : loaded.error || !tracks ? (
        <NotLoaded {...loaded} />
      ) : (
        <Text style={formStyles.muted}>最近 90 天没有跑完的旅程。可以换「按地点添加」或「导入路线」。</Text>
      )}
      {tracks?.map((track) => {
        // Has to be built just as `choose` writes `sourceRef`, or no row would show as chosen.
        const isChosen = draft.sourceRef === `track:${track.id}`
        const isPressed = track.id === pressedId
        // The event's name is left out when it equals the title above it, and empty facts are
        // filtered out before joining.
        const facts = [
          track.eventName === track.title ? null : track.eventName,
          monthAndDay(track.startedAt),
          formatKm(track.distanceM),
        ]
        // All rows are disabled while one line is being fetched, so two fetches from this list
        // can't overlap.
        return (
          <Tappable
            key={track.id}
            role="radio"
            aria-checked={isChosen}
            disabled={busy}
            onPress={() => choose(track)}
            style={styles.row}
          >
            <View style={styles.texts}>
              <Text numberOfLines={1} style={styles.title}>
                {track.title}
              </Text>
              <Text style={formStyles.muted}>{facts.filter(Boolean).join(' · ')}</Text>
              {error && isPressed ? <Text style={formStyles.warn}>{error}</Text> : null}
            </View>
            {busy && isPressed ? (
              <ActivityIndicator size="small" color={palette.accent} />
            ) : (
              <Glyph
                name={isChosen ? 'checkmark-circle' : 'ellipse-outline'}
                size={22}
                color={isChosen ? palette.accent : palette.textMuted}
              />
            )}
          </Tappable>
        )
      })}
    </FormCard>
  )
}

const styles = StyleSheet.create({
  row: { minHeight: 52, flexDirection: 'row', alignItems: 'center', gap: 10 },
  texts: { flex: 1, gap: 2 },
  title: { fontSize: 15, lineHeight: 21, fontWeight: '700', color: palette.text },
})
