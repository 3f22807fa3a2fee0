/*
 * Turns the server's loosely typed answer into parts and library avatars that the screens can rely
 * on, and holds the order, labels and ring colours that go with them. The item parsers return null
 * for an entry that can't be used, and `parseAvatarOptions` filters those out, so one bad entry
 * doesn't cost the whole list. The data types are derived from what the parsers return: a field
 * changed in a parser changes for its users too.
 */
import { fieldsOf, listOf, oneOf, textOrNull } from '@/server/readers'

// What a user may choose an avatar from: the parts of a composed one, and the library.

/** In the order in which they are shown and drawn from. */
export const COMPOSED_LAYERS = ['vehicle', 'terrain', 'palette'] as const
/**
 * Follows from the array, so a layer added there makes the compiler ask for its label and its list
 * of parts.
 */
export type ComposedLayer = (typeof COMPOSED_LAYERS)[number]
export const LAYER_LABELS: Record<ComposedLayer, string> = { vehicle: '载具', terrain: '地貌', palette: '天色' }

export type AvatarParts = Record<ComposedLayer, AvatarPart[]>

export type Rarity = 'common' | 'rare' | 'limited' | 'memorial'
export const RARITY_RING: Record<Rarity, string> = {
  common: '#6B6B6B',
  rare: '#4C8DF6',
  limited: '#FF5A1F',
  memorial: '#D4A64A',
}
export const RARITY_LABELS: Record<Rarity, string> = {
  common: '常见',
  rare: '稀有',
  limited: '限定',
  memorial: '纪念',
}

/** In the order in which the series are shown. @public */
export const SERIES_LABELS: ReadonlyMap<string, string> = new Map([
  ['mode', '出行'],
  ['terrain', '地貌'],
  ['roadbook', '路书符号'],
  ['event', '活动纪念'],
  ['achievement', '成就'],
  ['member', '会员'],
])

/** A vector path, as far as its characters tell. */
export function safePath(value: unknown): string | null {
  // Anything but a string becomes empty text, which the pattern turns down because it asks for at
  // least one character.
  const path = typeof value === 'string' ? value.trim() : ''
  // Checks characters, not grammar: a lone "z" passes, while "M0 0 X" or a quote gives null. The
  // "e" is there for exponents, and the hyphen stands last so that it means itself and no range.
  return /^[MLHVCSQTAZ\d.,\s+e-]+$/i.test(path) ? path : null
}

/**
 * Only a hash with exactly six digits counts; a short form such as #abc gets the fallback.
 */
const colorOr = (value: unknown, fallback: string): string =>
  typeof value === 'string' && /^#[\da-f]{6}$/i.test(value) ? value : fallback

/**
 * Each colour falls back by itself, so the result is complete even for an empty or missing value.
 */
export function parsePaletteColors(value: unknown) {
  const { sky, sun, ground } = fieldsOf(value)
  return { sky: colorOr(sky, '#FF5A1F'), sun: colorOr(sun, '#FFE3D3'), ground: colorOr(ground, '#3A1405') }
}

export type PaletteColors = ReturnType<typeof parsePaletteColors>

/**
 * A part counts as unlocked unless the server says exactly false, the opposite of library avatars,
 * which are locked when the field is missing.
 */
export function parsePart(value: unknown, layer: ComposedLayer) {
  const raw = fieldsOf(value)
  const code = textOrNull(raw.code)
  const isPalette = layer === 'palette'
  const path = isPalette ? null : safePath(fieldsOf(raw.payload).path)
  // A palette needs just its code, as its colours have fallbacks; the other layers would have
  // nothing to draw without a path.
  if (code === null || (!isPalette && path === null)) return null
  return {
    code,
    title: textOrNull(raw.title) ?? code,
    layer,
    /** Vector path in a box of 100 × 100; null for a palette. */
    path,
    /** Palettes only. */
    colors: isPalette ? parsePaletteColors(raw.payload) : null,
    unlocked: raw.unlocked !== false,
    unlockText: textOrNull(raw.unlock_text) ?? '',
  }
}

export type AvatarPart = NonNullable<ReturnType<typeof parsePart>>

/**
 * Only the id is required. The code falls back to it, and the other fields get a default or null.
 */
export function parseLibraryAvatar(value: unknown) {
  const raw = fieldsOf(value)
  const id = textOrNull(raw.id)
  if (id === null) return null
  return {
    id,
    code: textOrNull(raw.code) ?? id,
    title: textOrNull(raw.title) ?? '',
    description: textOrNull(raw.description),
    series: textOrNull(raw.series) ?? 'mode',
    rarity: oneOf(raw.rarity, ['common', 'rare', 'limited', 'memorial'], 'common'),
    thumbUrl: textOrNull(raw.thumb_url),
    largeUrl: textOrNull(raw.large_url),
    unlocked: Boolean(raw.unlocked),
    unlockText: textOrNull(raw.unlock_text) ?? '',
  }
}

export type LibraryAvatar = NonNullable<ReturnType<typeof parseLibraryAvatar>>

/**
 * Written as a type guard, so that `filter` also takes null out of the element type.
 */
const present = <T>(item: T | null): item is T => item !== null
/**
 * A zero from the server is kept; the fallback is for values that aren't numbers.
 */
const numberOr = (value: unknown, fallback: number): number => (typeof value === 'number' ? value : fallback)

export function parseAvatarOptions(value: unknown) {
  const raw = fieldsOf(value)
  const parts = fieldsOf(raw.parts)
  const layer = (name: ComposedLayer) =>
    listOf(parts[name])
      .map((part) => parsePart(part, name))
      .filter(present)
  // Unusable entries go before anything is counted, so the fallback totals below match what is
  // shown.
  const library = listOf(raw.library).map(parseLibraryAvatar).filter(present)
  return {
    parts: { vehicle: layer('vehicle'), terrain: layer('terrain'), palette: layer('palette') },
    library,
    /** How many of the library's avatars the user owns. */
    collected: numberOr(raw.collected, library.filter((avatar) => avatar.unlocked).length),
    total: numberOr(raw.total, library.length),
    newlyUnlocked: numberOr(raw.newly_unlocked, 0),
  }
}

export type AvatarOptions = ReturnType<typeof parseAvatarOptions>

export interface LibrarySeries {
  series: string
  label: string
  items: LibraryAvatar[]
}

/** Series that the app doesn't know follow the known ones, in the server's order. */
export function groupLibraryBySeries(library: LibraryAvatar[]): LibrarySeries[] {
  const known = [...SERIES_LABELS.keys()]
  // The place in the map is the rank: mode is 0, member 5, and any unknown series 6.
  const rank = (series: string) => (known.includes(series) ? known.indexOf(series) : known.length)
  // The set keeps the order of first appearance and the sort is stable, so unknown series, all of
  // the same rank, stay in that order. Member, constructor, mode becomes mode, member,
  // constructor. Spreading makes a new array, so sorting leaves `library` as it was.
  return [...new Set(library.map((avatar) => avatar.series))]
    .sort((a, b) => rank(a) - rank(b))
    .map((series) => ({
      series,
      label: SERIES_LABELS.get(series) ?? series,
      items: library.filter((avatar) => avatar.series === series),
    }))
}
