import { reloadApp } from '@/platform/appControl'
import { systemColorScheme } from '@/platform/screen/colorScheme'
import { readTextNow, writeTextNow } from '@/platform/storage/files'
import { parseJson } from '@/server/readers'
import { type AppearancePreference, darkPalette, PALETTES, readPreference, resolveTheme } from './palettes'

// Screens build their styles once, when their code is loaded, so the palette is fixed for the life of the app:
// a new preference is saved and the app reloaded.

const APPEARANCE_FILE = 'ranvik-appearance.json'

export function loadAppearancePreference(): AppearancePreference {
  try {
    return readPreference(parseJson(readTextNow(APPEARANCE_FILE)))
  } catch {
    return 'system'
  }
}

export function saveAppearancePreference(preference: AppearancePreference): void {
  try {
    writeTextNow(APPEARANCE_FILE, JSON.stringify({ preference }))
  } catch {
    // The next start then finds the previous preference.
  }
}

export const appearancePreference = loadAppearancePreference()
export const themeName = resolveTheme(appearancePreference, systemColorScheme())
export const isDarkTheme = themeName === 'dark'
export const palette = PALETTES[themeName]

/** The look of what stands out from the page: cards, bars, tiles. */
export const CARD = { borderWidth: 1, borderColor: palette.border, backgroundColor: palette.surface } as const

/** The look of a word or two that catch the eye. */
export const PILL = {
  overflow: 'hidden',
  borderRadius: 999,
  backgroundColor: palette.accent,
  fontWeight: '800',
  color: palette.onAccent,
} as const

/** For the parts of the stage screens that are dark in both themes. */
export const fixedDarkPalette = darkPalette

/** Rejects when the app can't be reloaded; the preference then applies at the next start. */
export async function applyAppearancePreference(preference: AppearancePreference): Promise<void> {
  saveAppearancePreference(preference)
  await reloadApp('换外观')
}
