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

/** A player is made at the first use and kept; a sound that can't be had stays silent for this run. */
interface PlayerSlot {
  asset: number | string
  player: SoundPlayer | null
  unavailable: boolean
}

const waypointChime: PlayerSlot = { asset: waypointDingSound, player: null, unavailable: false }
const overspeedAlarm: PlayerSlot = { asset: overspeedAlertSound, player: null, unavailable: false }
const shortTick: PlayerSlot = { asset: toolTickSound, player: null, unavailable: false }
const minuteTick: PlayerSlot = { asset: toolTickLongSound, player: null, unavailable: false }

function playerOf(sound: PlayerSlot): SoundPlayer | null {
  if (sound.unavailable) return null
  try {
    sound.player ??= createSoundPlayer(sound.asset)
  } catch {
    sound.unavailable = true
  }
  return sound.player
}

async function quietly(step: () => Promise<void> | undefined): Promise<void> {
  try {
    await step()
  } catch {}
}

const play = (sound: PlayerSlot) => quietly(() => playerOf(sound)?.restart())

export function chime(): void {
  play(waypointChime)
}

export function overspeedAlert(): void {
  play(overspeedAlarm)
}

/** A whole second. */
export function tick(): void {
  play(shortTick)
}

/** A whole minute, or the one in which a crew may check in. */
export function longTick(): void {
  play(minuteTick)
}

export function tapFeedback(): void {
  quietly(() => impact('light'))
}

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

export function warningFeedback(): void {
  quietly(() => notify('warning'))
}

/** The last seconds before a start, and the start itself. */
export function countdownFeedback(isStart = false): void {
  quietly(() => impact(isStart ? 'heavy' : 'light'))
}

export function startFeedback(): void {
  quietly(() => notify('success'))
}
