/** Degrees from north; -1 when it is not known. */
export interface CompassReading {
  trueHeading: number
  magHeading: number
}

const UNKNOWN = -1

/** The sensor knows the phone, the user looks at its screen. Just west of true north the phone gives less than 0. */
const onScreen = (heading: number, rotation: number) =>
  heading === UNKNOWN ? UNKNOWN : (heading + rotation + 360) % 360

/** Where the top of the picture points, from where the phone's own upper edge does. */
export const turnedBy = (rotation: number, { trueHeading, magHeading }: CompassReading): CompassReading => ({
  trueHeading: onScreen(trueHeading, rotation),
  magHeading: onScreen(magHeading, rotation),
})
