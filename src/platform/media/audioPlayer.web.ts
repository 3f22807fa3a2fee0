/*
 * Plays a sound through one audio element; each listed event leads to a status read afresh from
 * that element, until release takes the listeners off.
 */
import type { AudioPlayer, AudioStatus } from './audioPlayer'

const CHANGES = ['play', 'pause', 'ended', 'seeked', 'durationchange', 'timeupdate'] as const

export function openAudio(url: string, onStatus: (status: AudioStatus) => void): AudioPlayer {
  const audio = new Audio(url)
  // The duration is NaN before the metadata has loaded and infinite for a stream; both are told as
  // null.
  const tell = ({ type }: Event) =>
    onStatus({
      playing: !audio.paused,
      positionS: audio.currentTime,
      durationS: Number.isFinite(audio.duration) ? audio.duration : null,
      ended: type === 'ended',
    })
  for (const change of CHANGES) audio.addEventListener(change, tell)
  return {
    // The browser says in the sound's place why it doesn't play.
    play: () => void audio.play().catch(() => {}),
    pause: () => audio.pause(),
    seekTo(positionS) {
      audio.currentTime = positionS
    },
    setRate(rate) {
      audio.playbackRate = rate
    },
    release() {
      // The listeners go first, so that the pause below is no longer told.
      for (const change of CHANGES) audio.removeEventListener(change, tell)
      audio.pause()
      audio.removeAttribute('src')
    },
  }
}
