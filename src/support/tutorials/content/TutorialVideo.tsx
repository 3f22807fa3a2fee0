/*
 * Shows a poster until it is pressed, then puts the player in the same 16:9 box. The press first
 * goes through confirmNetwork, and the player is mounted on a yes. From then on its progress and
 * its end both go to useWatched, which passes on the first of them that counts, while the rate
 * picked in RateChips goes down to the player.
 */
import { useState } from 'react'
import { Image, Pressable, StyleSheet, Text, View } from 'react-native'
import { VideoPlayer } from '@/platform/media/VideoPlayer'
import { Glyph } from '@/ui/Glyph'
import { formatDuration } from '../tutorialTexts'
import { confirmNetwork } from './confirmNetwork'
import { RateChips, useWatched } from './playback'

interface TutorialVideoProps {
  url: string
  /**
   * Null leaves the black box with the play sign on it.
   */
  coverUrl: string | null
  /**
   * Used on the poster, and for progress while the player gives no duration of its own. With
   * neither known, 0 is passed on, which reached ignores, so the end alone marks the video as
   * watched.
   */
  durationS: number | null
  sizeBytes: number | null
  /** Called once. */
  onWatched: () => void
}

export function TutorialVideo({ url, coverUrl, durationS, sizeBytes, onWatched }: TutorialVideoProps) {
  // Goes from false to true and is not set back here, so the poster does not return after the end.
  const [isPlaying, setPlaying] = useState(false)
  const [rate, setRate] = useState(1)
  const watched = useWatched(onWatched)

  async function play() {
    // A no leaves the poster as it is, and the next press asks again.
    if (await confirmNetwork(sizeBytes, '视频')) setPlaying(true)
  }

  return (
    <View style={styles.video}>
      <View style={styles.box}>
        {isPlaying ? (
          <VideoPlayer
            url={url}
            rate={rate}
            style={StyleSheet.absoluteFill}
            onProgress={(position, duration) => watched.reached(position, duration ?? durationS ?? 0)}
            onEnd={watched.ended}
          />
        ) : (
          <Pressable role="button" aria-label="播放视频" onPress={play} style={styles.poster}>
            {coverUrl ? <Image source={{ uri: coverUrl }} aria-hidden style={styles.cover} /> : null}
            <View style={styles.play}>
              <Glyph name="play" size={26} color="#FFFFFF" />
            </View>
            {durationS ? <Text style={styles.duration}>{formatDuration(durationS)}</Text> : null}
          </Pressable>
        )}
      </View>
      {isPlaying ? <RateChips rate={rate} onChange={setRate} /> : null}
    </View>
  )
}

const styles = StyleSheet.create({
  video: { gap: 10 },
  box: { aspectRatio: 16 / 9, borderRadius: 14, overflow: 'hidden', backgroundColor: '#000000' },
  poster: { flex: 1, alignItems: 'center', justifyContent: 'center' },
  cover: { ...StyleSheet.absoluteFill, width: '100%', height: '100%' },
  play: {
    width: 60,
    height: 60,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: 30,
    backgroundColor: 'rgba(11, 11, 11, 0.62)',
  },
  duration: {
    position: 'absolute',
    right: 8,
    bottom: 8,
    paddingHorizontal: 7,
    paddingVertical: 2,
    borderRadius: 6,
    overflow: 'hidden',
    fontSize: 12,
    fontWeight: '700',
    fontVariant: ['tabular-nums'],
    color: '#FFFFFF',
    backgroundColor: 'rgba(11, 11, 11, 0.72)',
  },
})
