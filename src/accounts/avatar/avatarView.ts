/*
 * Turns the avatar as the server sends it into a view that can be drawn, and back into that form
 * for the cache. Reading ends in null for whatever is incomplete or of an unknown kind, so callers
 * handle one case for "no avatar". For that case a letter and a colour are worked out from the
 * name and the user id.
 */
import { fieldsOf, textOrNull } from '@/server/readers'
import { asSent } from '@/server/storedRecords'
import {
  type LibraryAvatar,
  type PaletteColors,
  parseLibraryAvatar,
  parsePaletteColors,
  safePath,
} from './avatarOptions'

export interface ComposedAvatar {
  vehicle: { code: string; path: string }
  terrain: { code: string; path: string }
  palette: { code: string } & PaletteColors
}

/** The avatar that a user has; null stands for none, and the initial letter is drawn. */
export type AvatarView =
  | { kind: 'library'; library: Pick<LibraryAvatar, 'id' | 'code' | 'title' | 'rarity' | 'thumbUrl' | 'largeUrl'> }
  | { kind: 'composed'; composed: ComposedAvatar }

/**
 * Copies six fields by name, so anything else the parsed library avatar holds stays out of the
 * view and the cache.
 */
function parseLibraryView(value: unknown): AvatarView | null {
  const avatar = parseLibraryAvatar(value)
  if (!avatar) return null
  const { id, code, title, rarity, thumbUrl, largeUrl } = avatar
  return { kind: 'library', library: { id, code, title, rarity, thumbUrl, largeUrl } }
}

/**
 * The server keeps the path one level down, under payload; the view holds it flat. A path that
 * safePath turns down costs the whole shape.
 */
function parseShape(value: unknown): ComposedAvatar['vehicle'] | null {
  const raw = fieldsOf(value)
  const code = textOrNull(raw.code)
  const path = safePath(fieldsOf(raw.payload).path)
  return code !== null && path !== null ? { code, path } : null
}

function parseComposedView(value: unknown): AvatarView | null {
  const raw = fieldsOf(value)
  const vehicle = parseShape(raw.vehicle)
  const terrain = parseShape(raw.terrain)
  const { code: paletteCode, payload } = fieldsOf(raw.palette)
  const code = textOrNull(paletteCode)
  // One missing part drops the whole avatar, as a vehicle without its terrain or palette is no
  // composition. The colours are not part of this check.
  if (!vehicle || !terrain || code === null) return null
  return { kind: 'composed', composed: { vehicle, terrain, palette: { code, ...parsePaletteColors(payload) } } }
}

/** Reads the signed-in user's avatar, and that of anybody else the server tells of. */
export function parseAvatarView(value: unknown): AvatarView | null {
  const raw = fieldsOf(value)
  if (raw.kind === 'library') return parseLibraryView(raw.library)
  return raw.kind === 'composed' ? parseComposedView(raw.composed) : null
}

/** The form that `parseAvatarView` reads again, for caching. */
export function avatarViewToRaw(view: AvatarView | null) {
  // Null is passed on as null, which makes the store delete the cached entry.
  if (!view) return null
  if (view.kind === 'library') return asSent(view)
  // Undoes the flattening of the parsers: paths go back under payload, and the palette's code is
  // parted from its colours.
  const { vehicle, terrain, palette } = view.composed
  const { code, ...colors } = palette
  return {
    kind: view.kind,
    composed: {
      vehicle: { code: vehicle.code, payload: { path: vehicle.path } },
      terrain: { code: terrain.code, payload: { path: terrain.path } },
      palette: { code, payload: colors },
    },
  }
}

export const isCurrentLibrary = (view: AvatarView | null, id: string): boolean =>
  view?.kind === 'library' && view.library.id === id

/**
 * The hash picks by position, so a changed order would give users another colour.
 */
const INITIAL_COLORS = ['#C2552A', '#2F7D6B', '#3E6FB0', '#8A5BB0', '#B0803E', '#4D7A35', '#A44A68', '#566573'] as const

/** The letter and the colour that stand for a user without an avatar, the same on every phone. */
export function initialAvatar(name: string | null, userId: string | null): { letter: string; color: string } {
  const trimmed = (name ?? '').trim()
  // Destructuring takes a whole code point, so a letter outside the basic plane is not cut in
  // half. An empty name gives 'R'.
  const [first = 'R'] = trimmed
  let hash = 0
  // The id goes before the name, so a rename keeps the colour. The final shift keeps the hash
  // unsigned and the remainder from being negative. For the id 'ab': 97, then 97 * 31 + 98 = 3105,
  // and 3105 % 8 = 1 picks '#2F7D6B'.
  for (const character of userId ?? trimmed) hash = (Math.imul(hash, 31) + (character.codePointAt(0) ?? 0)) >>> 0
  return { letter: first.toUpperCase(), color: INITIAL_COLORS[hash % 8] ?? INITIAL_COLORS[0] }
}
