import { fieldsOf, oneOf } from '@/server/readers'

/** The colours every screen is drawn with; both palettes have the same keys. */
export const lightPalette = {
  /** Page background; fill of inputs and chips. */
  bg: '#F6F3EC',
  /** Cards and panels. */
  surface: '#FFFFFF',
  /** Raised controls on cards. */
  surfaceRaised: '#F0ECE3',
  /** The tab bar, inset boxes and bars. */
  surfaceDeep: '#FBF9F4',
  dialog: '#FFFFFF',
  border: '#E3DDD0',
  borderStrong: '#CFC7B6',
  hairline: 'rgba(26, 23, 20, 0.12)',
  hairlineSoft: 'rgba(26, 23, 20, 0.05)',
  accent: '#FF5A1F',
  accentSoft: 'rgba(255, 90, 31, 0.12)',
  accentText: '#C2410C',
  onAccent: '#FFFFFF',
  text: '#1A1714',
  textSoft: '#4A443C',
  textMuted: '#6F675B',
  success: '#15803D',
  successText: '#15803D',
  warning: '#A16207',
  warningText: '#A16207',
  danger: '#C62828',
  dangerText: '#C62828',
  /** The decorative discs behind every screen. */
  orbWarm: 'rgba(255, 90, 31, 0.10)',
  orbCool: 'rgba(77, 163, 255, 0.10)',
}

export type Palette = typeof lightPalette

export const darkPalette: Palette = {
  bg: '#0B0B0B',
  surface: '#171717',
  surfaceRaised: '#1F1F1F',
  surfaceDeep: '#121212',
  dialog: '#121212',
  border: '#2A2A2A',
  borderStrong: '#3A3A3A',
  hairline: 'rgba(255, 255, 255, 0.12)',
  hairlineSoft: 'rgba(255, 255, 255, 0.05)',
  accent: '#FF5A1F',
  accentSoft: 'rgba(255, 90, 31, 0.14)',
  accentText: '#FF9368',
  onAccent: '#FFFFFF',
  text: '#F5F1E8',
  textSoft: '#C9C2B8',
  textMuted: '#8B847A',
  success: '#3FBF7F',
  successText: '#5FD38D',
  warning: '#F2B544',
  warningText: '#F4C15C',
  danger: '#E6534B',
  dangerText: '#FFB3A3',
  orbWarm: 'rgba(255, 90, 31, 0.12)',
  orbCool: 'rgba(77, 163, 255, 0.08)',
}

export type ThemeName = 'light' | 'dark'
export type AppearancePreference = ThemeName | 'system'

export const PALETTES: Record<ThemeName, Palette> = { dark: darkPalette, light: lightPalette }

export const APPEARANCE_OPTIONS: { value: AppearancePreference; label: string }[] = [
  { value: 'light', label: '浅色' },
  { value: 'dark', label: '深色' },
  { value: 'system', label: '跟随系统' },
]

/** @public */
export const parsePreference = (value: unknown): AppearancePreference =>
  oneOf(value, ['light', 'dark', 'system'], 'system')

/** The stored text of a preference as a record; anything unusable means "system". */
export const readPreference = (stored: unknown): AppearancePreference => parsePreference(fieldsOf(stored).preference)

/** Under "system" only a phone that clearly asks for light gets it. */
export function resolveTheme(preference: AppearancePreference, phoneScheme: ThemeName | null): ThemeName {
  if (preference !== 'system') return preference
  return phoneScheme === 'light' ? 'light' : 'dark'
}
