import { requireOptionalNativeModule } from 'expo'

const RanvikScreen = requireOptionalNativeModule<{ rotation(): number }>('RanvikScreen')

/** Degrees from the phone's own upper edge to the picture's, clockwise: 0, 90, 180 or 270. */
export const screenRotation = (): number => RanvikScreen?.rotation() ?? 0
