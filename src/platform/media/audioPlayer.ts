import { createAudioPlayer } from 'expo-audio'

export interface AudioStatus {
  playing: boolean
  positionS: number
  /** Null until it is known. */
  durationS: number | null
  /** The end was reached just now. */
  ended: boolean
}

/** A sound of some length that is listened to; cues are in sounds.ts. */
export interface AudioPlayer {
  play(): void
  pause(): void
  seekTo(positionS: number): void
  /** 1 is as recorded. */
  setRate(rate: number): void
  /** Ends it for good. */
  release(): void
}

/** Loads the sound; it plays once `play` was called, as soon as it can. Tells its status on a change and each second. */
export function openAudio(url: string, onStatus: (status: AudioStatus) => void): AudioPlayer {
  const player = createAudioPlayer(url, { updateInterval: 1000 })
  const subscription = player.addListener('playbackStatusUpdate', (status) => {
    onStatus({
      playing: status.playing,
      positionS: status.currentTime,
      durationS: status.duration > 0 ? status.duration : null,
      ended: status.didJustFinish,
    })
  })
  return {
    play: () => player.play(),
    pause: () => player.pause(),
    seekTo: (positionS) => void player.seekTo(positionS).catch(() => {}),
    setRate: (rate) => player.setPlaybackRate(rate),
    release() {
      subscription.remove()
      player.remove()
    },
  }
}
