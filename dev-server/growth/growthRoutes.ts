/*
 * Lets signed-in users read and change their preferences, finish or skip onboarding, and see their
 * level. Bodies are checked for shape here, while Growth.change checks the tags and the number of
 * modes. Both writing routes answer with the whole record, read again after the change.
 */
import { journeyExperience } from '../explore/journeyExperience'
import { signedIn } from '../wire/routes'
import { flag, list, nullable, oneOf, optional, record, text } from '../wire/rules'
import { TAG_OPTIONS } from './tags'

const codes = (choices: { code: string }[]) => oneOf(...choices.map((choice) => choice.code))

const preferences = record({
  modes: list(record({ code: text, is_primary: flag })),
  tags: list(text),
  duration: nullable(codes(TAG_OPTIONS.durations)),
  difficulty: nullable(codes(TAG_OPTIONS.difficulties)),
  personalization_enabled: optional(flag),
})

export const growthRoutes = [
  signedIn('GET /api/v1/mobile/profile/tag-options', {}, () => TAG_OPTIONS),

  signedIn('GET /api/v1/mobile/profile/preferences', {}, ({ state, user }) => state.growth.preferencesRecord(user.id)),

  signedIn('PUT /api/v1/mobile/profile/preferences', { body: preferences }, ({ state, user, body }) => {
    const { personalization_enabled: personalization, ...chosen } = body
    // The key is left out when the body has none, because an undefined value would overwrite the
    // stored choice when Growth.change merges it.
    state.growth.change(user.id, { ...chosen, ...(personalization !== undefined && { personalization }) })
    return state.growth.preferencesRecord(user.id)
  }),

  signedIn(
    'POST /api/v1/mobile/profile/onboarding',
    { body: record({ state: oneOf('done', 'skipped') }) },
    ({ state, user, body }) => {
      state.growth.change(user.id, { onboarding: body.state })
      return state.growth.preferencesRecord(user.id)
    },
  ),

  signedIn('GET /api/v1/mobile/level', { query: ['refresh'] }, ({ state, user }) => {
    const detail = state.growth.levelDetail(user.id)
    // Events from the user's journeys are put before those of the history; the joined list is not
    // sorted by time.
    return { ...detail, events: [...journeyExperience(state.journeys.of(user.id)), ...detail.events] }
  }),
]
