import { type AvatarPart, type AvatarParts, COMPOSED_LAYERS, type ComposedLayer } from './avatarOptions'
import { type AvatarView, type ComposedAvatar, isCurrentLibrary } from './avatarView'

/** The code of the chosen part of each layer. */
export type AvatarComposition = Record<ComposedLayer, string>

/** What the user saves as avatar; "none" goes back to the initial letter. */
export type AvatarChoice =
  { kind: 'composed'; composition: AvatarComposition } | { kind: 'library'; avatarId: string } | { kind: 'none' }

export const selectableParts = (parts: AvatarPart[]): AvatarPart[] => parts.filter((part) => part.unlocked)

/** @public */
export const sameComposition = (a: AvatarComposition, b: AvatarComposition): boolean =>
  COMPOSED_LAYERS.every((layer) => a[layer] === b[layer])

/** Picks a part for each layer among those the user may choose; null when a layer has none. */
function compose(
  parts: AvatarParts,
  pick: (selectable: AvatarPart[], layer: ComposedLayer) => AvatarPart | undefined,
): AvatarComposition | null {
  const composition: Partial<AvatarComposition> = {}
  for (const layer of COMPOSED_LAYERS) {
    const selectable = selectableParts(parts[layer])
    const part = selectable.length > 0 ? pick(selectable, layer) : undefined
    if (!part) return null
    composition[layer] = part.code
  }
  return composition as AvatarComposition
}

/** Where editing starts: the current composed avatar as far as its parts may still be chosen. */
export const initialComposition = (current: AvatarView | null, parts: AvatarParts): AvatarComposition | null =>
  compose(parts, (selectable, layer) => {
    const code = current?.kind === 'composed' ? current.composed[layer].code : null
    return selectable.find((part) => part.code === code) ?? selectable[0]
  })

/** How often a random composition that equals the current one is drawn again. */
const REDRAWS = 5

export function randomComposition(
  parts: AvatarParts,
  current: AvatarComposition | null,
  random: () => number = Math.random,
): AvatarComposition | null {
  const draw = () =>
    compose(
      parts,
      (selectable) => selectable[Math.min(selectable.length - 1, Math.floor(random() * selectable.length))],
    )
  let drawn = draw()
  for (let redraws = 0; redraws < REDRAWS && drawn && current && sameComposition(drawn, current); redraws += 1) {
    drawn = draw()
  }
  return drawn
}

/** The drawing of a composition; null when one of its parts isn't offered any more. */
export function composeFromParts(composition: AvatarComposition, parts: AvatarParts): ComposedAvatar | null {
  const part = (layer: ComposedLayer) => parts[layer].find(({ code }) => code === composition[layer])
  const vehicle = part('vehicle')
  const terrain = part('terrain')
  const palette = part('palette')
  if (!vehicle?.path || !terrain?.path || !palette?.colors) return null
  return {
    vehicle: { code: vehicle.code, path: vehicle.path },
    terrain: { code: terrain.code, path: terrain.path },
    palette: { code: palette.code, ...palette.colors },
  }
}

/** Whether a user has the avatar that they chose. */
export function isChosen(choice: AvatarChoice, current: AvatarView | null): boolean {
  if (choice.kind === 'none') return current === null
  if (choice.kind === 'library') return isCurrentLibrary(current, choice.avatarId)
  return (
    current?.kind === 'composed' &&
    COMPOSED_LAYERS.every((layer) => current.composed[layer].code === choice.composition[layer])
  )
}

/** The body that saves a choice. */
export function buildAvatarPayload(choice: AvatarChoice) {
  if (choice.kind === 'composed') return { avatar: { kind: choice.kind, ...choice.composition } }
  if (choice.kind === 'library') return { avatar: { kind: choice.kind, avatar_id: choice.avatarId } }
  return { avatar: { kind: 'none' } }
}
