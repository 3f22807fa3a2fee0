/*
 * Plays a tutorial's audio, with a rail to jump on and a choice of speeds. The player is opened by
 * the first press, once confirmNetwork agrees, and lives in a ref. Its callback feeds the status
 * from which button, rail and times are drawn, and reports to useWatched by position or by the
 * end.
 */
import { useEffect, useRef, useState } from 'react'
import { Pressable, StyleSheet, Text, View } from 'react-native'
import { type AudioPlayer, type AudioStatus, openAudio } from '@/platform/media/audioPlayer'
import { Glyph } from '@/ui/Glyph'
import { Panel, palette } from '@/ui/screenKit'
import { formatDuration } from '../tutorialTexts'
import { confirmNetwork } from './confirmNetwork'
import { RateChips, useWatched } from './playback'

interface TutorialAudioProps {
  url: string
  durationS: number | null
  sizeBytes: number | null
  /** Called once. */
  onWatched: () => void
}

const SILENT: AudioStatus = { playing: false, positionS: 0, durationS: null, ended: false }

export function TutorialAudio({ url, durationS, sizeBytes, onWatched }: TutorialAudioProps) {
  const player = useRef<AudioPlayer | null>(null)
  const [status, setStatus] = useState(SILENT)
  const [rate, setRate] = useState(1)
  const [width, setWidth] = useState(0)
  const watched = useWatched(onWatched)
  // The player's own length goes before the one passed in. 0 means unknown: the rail stays empty,
  // no total is shown and a tap doesn't jump.
  const duration = status.durationS ?? durationS ?? 0
  // Held at 1, since the position may pass a rounded length: 61 of 60 seconds would overfill the
  // rail.
  const progress = duration > 0 ? Math.min(1, status.positionS / duration) : 0

  // The ref is read at unmount, as it is still null when the effect runs.
  useEffect(() => () => player.current?.release(), [])

  async function press() {
    if (!player.current) {
      // Looked at again after the wait, since a second press can come while the first is still
      // being answered. Otherwise two players would run, and only the later one could be paused or
      // released.
      if (!(await confirmNetwork(sizeBytes, '音频')) || player.current) return
      player.current = openAudio(url, (now) => {
        setStatus(now)
        if (now.ended) watched.ended()
        else watched.reached(now.positionS, now.durationS ?? durationS ?? 0)
      })
      // A rate chosen before the first press was only kept in the state, as there was no player to
      // tell.
      player.current.setRate(rate)
      player.current.play()
      return
    }
    if (status.playing) return player.current.pause()
    // At its end it begins anew.
    if (progress >= 1) player.current.seekTo(0)
    player.current.play()
  }

  return (
    <Panel>
      <View style={styles.top}>
        <Pressable role="button" aria-label={status.playing ? '暂停' : '播放'} onPress={press} style={styles.button}>
          <Glyph name={status.playing ? 'pause' : 'play'} size={24} color={palette.onAccent} />
        </Pressable>
        <View style={styles.track}>
          <Pressable
            role="button"
            aria-label="播放进度，点一下跳到那里"
            style={styles.touch}
            onLayout={({ nativeEvent }) => setWidth(nativeEvent.layout.width)}
            onPress={({ nativeEvent }) => {
              // A browser's click has another name for it.
              const x = nativeEvent.locationX ?? (nativeEvent as unknown as MouseEvent).offsetX
              // A tap at 75 of a width of 300 seeks to 50 in an audio of 200 seconds. Before the
              // first press there is no player, and nothing happens.
              if (duration > 0 && width > 0) player.current?.seekTo((x / width) * duration)
            }}
          >
            <View style={styles.rail}>
              <View style={[styles.fill, { width: `${Math.round(progress * 100)}%` }]} />
            </View>
          </Pressable>
          <View style={styles.times}>
            <Text style={styles.time}>{formatDuration(status.positionS)}</Text>
            <Text style={styles.time}>{duration > 0 ? formatDuration(duration) : ''}</Text>
          </View>
        </View>
      </View>
      <RateChips
        rate={rate}
        onChange={(next) => {
          // The state marks the chosen chip and serves a player opened later; one that exists is
          // told directly.
          setRate(next)
          player.current?.setRate(next)
        }}
      />
    </Panel>
  )
}

/**
 * The rail takes no pointer events, so a browser's click lands on the touch area and its offset
 * counts from the edge of the measured width. That area is 32 high, as a rail of 6 is hard to hit.
 */
const styles = StyleSheet.create({
  top: { flexDirection: 'row', alignItems: 'center', gap: 14 },
  button: {
    width: 52,
    height: 52,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: 26,
    backgroundColor: palette.accent,
  },
  track: { flex: 1 },
  touch: { height: 32, justifyContent: 'center' },
  rail: {
    height: 6,
    borderRadius: 3,
    overflow: 'hidden',
    pointerEvents: 'none',
    backgroundColor: palette.surfaceRaised,
  },
  fill: { height: '100%', backgroundColor: palette.accent },
  times: { flexDirection: 'row', justifyContent: 'space-between' },
  time: { fontSize: 12, fontVariant: ['tabular-nums'], color: palette.textMuted },
})
