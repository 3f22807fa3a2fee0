import type { SoundPlayer } from './sounds'

/** Throws when the sound can't be had. */
export function createSoundPlayer(asset: number | string): SoundPlayer {
  const audio = new Audio(String(asset))
  return {
    async restart() {
      audio.currentTime = 0
      await audio.play()
    },
  }
}
