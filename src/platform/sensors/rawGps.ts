import { requireOptionalNativeModule } from 'expo'

export interface RawGpsModule<Point> {
  addListener(event: 'RanvikRawDirectPoint', listener: (point: Point) => void): { remove(): void }
  /** Resolves when a receiver speaks; rejects with a reason for the user. */
  start?(): Promise<void>
  stop?(): Promise<void>
  /** Fields of the source's status that the module knows better. */
  getStatus?(): Promise<Record<string, unknown> | null | undefined>
}

/** The app's own native module that connects an outside GPS receiver; null in a build without it. */
export const rawGpsBridge = <Point>() => requireOptionalNativeModule<RawGpsModule<Point>>('RanvikRawGpsBridge')
