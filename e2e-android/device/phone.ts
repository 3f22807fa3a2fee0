// What the made-up phone is and holds. Journeys read and change it; the modules beside this file behave accordingly.

export type Permission = 'location' | 'camera' | 'album' | 'notifications'

interface Grant {
  granted: boolean
  refusals: number
  /** What the user will answer when the system asks. */
  answer: 'allow' | 'refuse'
}

export interface Position {
  coords: {
    latitude: number
    longitude: number
    altitude: number
    accuracy: number
    altitudeAccuracy: number
    heading: number
    speed: number
  }
  timestamp: number
  mocked: boolean
}

const grant = (): Grant => ({ granted: false, refusals: 0, answer: 'allow' })

const asNew = () => ({
  state: 'active' as 'active' | 'background',
  colorScheme: 'light' as 'light' | 'dark',
  /** The link that the app was started by. */
  link: null as string | null,
  connected: true,
  network: 'WIFI' as 'WIFI' | 'CELLULAR',
  freeBytes: 64 * 1024 ** 3,
  /** The last of it may go to another app between two photos. */
  hasRoomForPictures: true,
  battery: { level: 0.8, charging: false, optimized: true },
  permissions: { location: grant(), camera: grant(), album: grant(), notifications: grant() } as Record<
    Permission,
    Grant
  >,
  /** What the user has granted of the location. */
  locationAccuracy: 'fine' as 'fine' | 'coarse',
  /** Whether the location services are switched on. */
  locationOn: true,
  /** What the user answers when Google's services offer to switch them on; null on a phone without these. */
  acceptsLocationOffer: true as boolean | null,
  position: null as Position | null,
  /** Who keeps the screen on. */
  keptOn: new Set<string>(),
  secrets: new Map<string, string>(),
  clipboard: '',
  /** The addresses of the pictures that stand in the album. */
  album: [] as string[],
  /** How many pictures the user chooses when asked, and which file. */
  picks: { pictures: 1, file: null as { name: string; path: string; type: string } | null },
  /** What went to the share sheet or to another app, oldest first: files, texts and links. */
  shared: [] as string[],
})

export const phone = asNew()

export function forgetPhone(): void {
  Object.assign(phone, asNew())
}
