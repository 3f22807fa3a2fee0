import { createAudioPlayer, setAudioModeAsync } from 'expo-audio'

export interface SoundPlayer {
  /** Plays from the start, also while the sound is still playing. */
  restart(): Promise<void>
}

/** Throws when the sound can't be had. */
export function createSoundPlayer(asset: number | string): SoundPlayer {
  // Cues matter most on a phone set to silent; music and spoken directions are turned down, not stopped.
  setAudioModeAsync({ playsInSilentMode: true, interruptionMode: 'duckOthers' }).catch(() => {})
  const player = createAudioPlayer(asset)
  return {
    async restart() {
      await player.seekTo(0)
      player.play()
    },
  }
}
