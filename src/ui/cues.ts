import { createSoundPlayer, type SoundPlayer } from '@/platform/media/sounds'
import { impact, notify } from '@/platform/screen/haptics'
import overspeedAlertSound from '../../assets/overspeed-alert.wav'
import toolTickSound from '../../assets/tool-tick.wav'
import toolTickLongSound from '../../assets/tool-tick-long.wav'
import waypointDingSound from '../../assets/waypoint-ding.wav'

// Sounds and vibrations that confirm what happened. A cue returns at once and never fails: the drive goes on,
// whatever the phone makes of it.

/** Enough for a hand on the wheel to tell two vibrations apart. */
const SECOND_VIBRATION_AFTER_MS = 120

async function quietly(step: () => Promise<void> | undefined): Promise<void> {
  try {
    await step()
  } catch {}
}

/** The player is made at the first use and kept; a sound that can't be had stays silent for this run. */
function soundOf(asset: number | string): () => void {
  let player: SoundPlayer | null | undefined
  return () =>
    void quietly(() => {
      if (player === undefined) {
        player = null
        player = createSoundPlayer(asset)
      }
      return player?.restart()
    })
}

export const chime = soundOf(waypointDingSound)
export const overspeedAlert = soundOf(overspeedAlertSound)

/** A whole second. */
export const tick = soundOf(toolTickSound)

/** A whole minute, or the one in which a crew may check in. */
export const longTick = soundOf(toolTickLongSound)

export const tapFeedback = (): void => void quietly(() => impact('light'))

export function waypointPassedFeedback(): void {
  chime()
  quietly(async () => {
    await notify('success')
    await new Promise((resolve) => setTimeout(resolve, SECOND_VIBRATION_AFTER_MS))
    await impact('heavy')
  })
}

export function finishZoneFeedback(): void {
  chime()
  quietly(() => notify('success'))
}

export const warningFeedback = (): void => void quietly(() => notify('warning'))

/** The last seconds before a start, and the start itself. */
export const countdownFeedback = (isStart = false): void => void quietly(() => impact(isStart ? 'heavy' : 'light'))

export const startFeedback = (): void => void quietly(() => notify('success'))
