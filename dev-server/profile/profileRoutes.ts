/*
 * Answers the app's calls for the signed-in user's profile: reading it, changing it and listing
 * the avatars to choose from. The rules here check only the shape of what is sent; whether a part
 * exists and is unlocked, and whether the nickname may change again, is decided by the profiles in
 * the shared state. Reading and changing give the same answer, so the app gets the new profile at
 * once.
 */
import { Refusal } from '../wire/answers'
import { type SignedInCall, signedIn } from '../wire/routes'
import { oneOf, optional, type Rule, record, refuse, text } from '../wire/rules'
import { LIBRARY } from './avatarLibrary'
import { AVATAR_PARTS } from './avatarParts'
import { type Avatar, pictureAddresses } from './profiles'

const avatarChoices: Record<Avatar['kind'], Rule<unknown>> = {
  composed: record({ kind: text, vehicle: text, terrain: text, palette: text }),
  library: record({ kind: text, avatar_id: text }),
  none: record({ kind: text }),
}

/**
 * The kind is checked first, as it picks the rule for the rest. The ?. lets null through as a
 * missing kind, so that oneOf judges it instead of a TypeError ending the call.
 */
const avatar: Rule<Avatar> = (value, name) => {
  const kind = oneOf('composed', 'library', 'none')((value as Avatar | null)?.kind, `${name}.kind`)
  return avatarChoices[kind](value, name) as Avatar
}

/** Texts come without blanks at their ends and with single ones inside; an empty one clears the field. */
const squeezed =
  (longest: number): Rule<string> =>
  (value, name) => {
    // Stray blanks are refused, not tidied up. Spreading counts whole code points, so a simple
    // emoji is one character where .length would say two.
    if (typeof value === 'string' && value === value.trim().replace(/\s+/g, ' ') && [...value].length <= longest) {
      return value
    }
    return refuse(name, `a text of at most ${longest} characters without stray blanks`, value)
  }

const profileOf = ({ state, user, origin }: Pick<SignedInCall, 'state' | 'user' | 'origin'>) => ({
  ...state.profiles.record(user, origin),
  title: state.growth.titleOf(user.id),
  level: state.growth.levelSummary(user.id),
})

export const profileRoutes = [
  signedIn('GET /api/v1/mobile/profile', {}, profileOf),

  signedIn(
    'PUT /api/v1/mobile/profile',
    { body: record({ nickname: optional(squeezed(16)), bio: optional(squeezed(40)), avatar: optional(avatar) }) },
    (call) => {
      // An avatar has to come alone: with a bio beside it the body has two keys and nothing is
      // saved.
      if (call.body.avatar && Object.keys(call.body).length > 1) {
        throw new Refusal(422, 'body: avatar and texts are saved one after the other')
      }
      call.state.profiles.change(call.user.id, call.body)
      return profileOf(call)
    },
  ),

  signedIn('GET /api/v1/mobile/avatar-options', {}, ({ state, user, origin }) => {
    // Parts have no earned list, so one with an unlocking text is locked for everybody.
    const parts = Object.entries(AVATAR_PARTS).map(([layer, list]) => [
      layer,
      list.map((part) => ({ ...part, unlocked: part.unlock_text === '' })),
    ])
    // The scene is what remains in ...item; it is needed to make the item whole again for has(),
    // but isn't sent.
    const library = LIBRARY.map(({ id, title, description, series, rarity, unlockText, ...item }) => ({
      id,
      code: id,
      title,
      description,
      series,
      rarity,
      ...pictureAddresses(id, origin),
      unlocked: state.profiles.has(user.id, { id, title, description, series, rarity, unlockText, ...item }),
      unlock_text: unlockText,
    }))
    // Counts the items everybody has along with the earned ones.
    const collected = library.filter((one) => one.unlocked).length
    return { parts: Object.fromEntries(parts), library, collected, total: library.length, newly_unlocked: 0 }
  }),
]
