/*
 * Checks the avatar logic without drawing anything: reading server data, converting an avatar to
 * its cached form and back, composing, and the initial letter. The parts and the composed avatar
 * below are shared by several tests, and their locked entries and missing colours are placed so
 * that a wrong fallback shows. Random numbers and `fetch` are replaced by prepared sequences, so
 * the number and order of calls count as well.
 */
import { describe, expect, it, vi } from 'vitest'
import { fetchAvatarOptions } from '../profile/profileApi'
import {
  type AvatarComposition,
  buildAvatarPayload,
  composeFromParts,
  initialComposition,
  randomComposition,
} from './avatarComposition'
import { groupLibraryBySeries, parseAvatarOptions, parseLibraryAvatar, parsePart, safePath } from './avatarOptions'
import { avatarViewToRaw, initialAvatar, parseAvatarView } from './avatarView'

/**
 * A drawable part as the server sends it. `over` replaces whole fields, so a `payload` given there
 * takes the place of the path and isn't merged with it.
 */
const shape = (code: string, over = {}) => ({ code, payload: { path: 'M0 0 L9 9' }, ...over })
/**
 * None of these equals a fallback colour, so a palette that lost its own colours would be noticed.
 */
const colors = { sky: '#112233', sun: '#445566', ground: '#AABBCC' }
const locked = { unlocked: false }

/**
 * The locked vehicle comes first and the locked terrain last, so taking the first part and taking
 * the first selectable part give different results. The dawn palette has no colours and gets the
 * fallback ones.
 */
const { parts } = parseAvatarOptions({
  parts: {
    vehicle: [shape('suv', locked), shape('bike'), shape('truck')],
    terrain: [shape('dune'), shape('pass'), shape('gorge', locked)],
    palette: [
      { code: 'dusk', payload: colors },
      { code: 'dawn', payload: {} },
    ],
  },
})

/**
 * Wears the suv, which is locked in `parts`, and brings its own colours for dawn.
 */
const composedRaw = {
  kind: 'composed',
  composed: { vehicle: shape('suv'), terrain: shape('pass'), palette: { code: 'dawn', payload: colors } },
}

describe('reading what may be chosen', () => {
  it('keeps a part only with a code and something to draw', () => {
    expect(parsePart(shape('suv'), 'vehicle')).toMatchObject({ title: 'suv', unlocked: true, unlockText: '' })
    // In turn: no object, no code, no path, an empty code, and a path with a character that isn't
    // allowed.
    for (const bad of [null, {}, { code: 'suv' }, shape(''), shape('suv', { payload: { path: 'M0 0 <' } })]) {
      expect(parsePart(bad, 'terrain')).toBeNull()
    }
    // A palette isn't dropped for its colours: red is no six-digit hex value and the other two are
    // missing, so all three fall back.
    expect(parsePart({ code: 'dusk', payload: { sky: 'red' } }, 'palette')).toMatchObject({
      path: null,
      colors: { sky: '#FF5A1F', sun: '#FFE3D3', ground: '#3A1405' },
    })
  })

  // Space around the path is trimmed while a line break inside it stays. Exponents such as 1e2 and
  // relative commands in lower case are allowed.
  it.each([
    [' M0,0 l-1e2 .5\nz ', 'M0,0 l-1e2 .5\nz'],
    ['M0 0 X', null],
    ['url(#a)', null],
    ['  ', null],
    [7, null],
  ])('path %j: %j', (value, path) => {
    expect(safePath(value)).toBe(path)
  })

  it('takes a library avatar for locked unless the server says otherwise', () => {
    // An id has to be text; the number 5 isn't converted.
    expect(parseLibraryAvatar({ id: 5 })).toBeNull()
    expect(parseLibraryAvatar({ id: 'a', rarity: 'mythic' })).toMatchObject({
      code: 'a',
      rarity: 'common',
      series: 'mode',
      unlocked: false,
    })
  })

  it('counts the library itself when the server does not', () => {
    // The empty object has no id and is dropped before counting, which makes the total 2 and not
    // 3; b doesn't say that it is unlocked, so 1 is collected.
    const library = [{ id: 'a', unlocked: true }, { id: 'b' }, {}]
    expect(parseAvatarOptions({ library })).toMatchObject({ collected: 1, total: 2, newlyUnlocked: 0 })
    // Numbers from the server win even where they don't match the list that came with them.
    expect(parseAvatarOptions({ library, collected: 7, total: 9, newly_unlocked: 2 })).toMatchObject({
      collected: 7,
      total: 9,
      newlyUnlocked: 2,
    })
    expect(parseAvatarOptions(null)).toMatchObject({ parts: { vehicle: [] }, library: [], total: 0 })
  })

  it('is there without parts for a composed avatar; a page without either is no answer', async () => {
    // Each call of the mocked `fetch` takes the next answer, so the two expectations below depend
    // on their order.
    const answers = [{ library: [{ id: 'a' }] }, { message: 'ok' }]
    vi.spyOn(globalThis, 'fetch').mockImplementation(async () => Response.json(answers.shift()))
    expect(await fetchAvatarOptions('token')).toMatchObject({ parts: { vehicle: [] }, library: [{ id: 'a' }] })
    await expect(fetchAvatarOptions('token')).rejects.toThrow('头像素材加载失败，请稍后再试。')
    vi.restoreAllMocks()
  })

  it('shows the known series first', () => {
    // "constructor" is also a property that plain objects inherit, so a label looked up in a plain
    // object would come out as a function. The map doesn't know it, and the series keeps its own
    // name and goes last.
    const items = ['member', 'constructor', 'mode', 'member'].map((series, index) =>
      parseLibraryAvatar({ id: `${index}`, series }),
    )
    const groups = groupLibraryBySeries(items.filter((item) => item !== null))
    expect(groups.map(({ label, items }) => [label, items.map(({ id }) => id)])).toEqual([
      ['出行', ['2']],
      ['会员', ['0', '3']],
      ['constructor', ['1']],
    ])
  })
})

describe('reading the avatar that a user has', () => {
  const library = { id: 'a', code: 'fox', title: '沙狐', rarity: 'rare', thumb_url: null, large_url: 'https://x/a.png' }

  it.each([composedRaw, { kind: 'library', library }])('survives the way to the cache and back: $kind', (raw) => {
    const view = parseAvatarView(raw)
    expect(view).not.toBeNull()
    // Equality with the raw input shows that the view keeps each field given here, the null
    // thumbnail included.
    expect(avatarViewToRaw(view)).toEqual(raw)
  })

  it('is none when a part is missing or unsafe', () => {
    const { composed } = composedRaw
    // In turn: nothing at all, the explicit none, a library avatar without an id, a palette
    // without a code, and a vehicle path with a quote in it. One bad layer is enough to lose the
    // whole avatar.
    for (const value of [
      null,
      { kind: 'none' },
      { kind: 'library', library: {} },
      { ...composedRaw, composed: { ...composed, palette: { payload: colors } } },
      { ...composedRaw, composed: { ...composed, vehicle: shape('suv', { payload: { path: 'M0 0"' } }) } },
    ]) {
      expect(parseAvatarView(value)).toBeNull()
    }
  })
})

describe('composing', () => {
  it('starts from the current avatar, as far as its parts may still be chosen', () => {
    // Only the vehicle changes: the suv is locked, so the first selectable one, bike, takes its
    // place, while pass and dawn are kept.
    expect(initialComposition(parseAvatarView(composedRaw), parts)).toEqual({
      vehicle: 'bike',
      terrain: 'pass',
      palette: 'dawn',
    })
    expect(initialComposition(null, parts)).toEqual({ vehicle: 'bike', terrain: 'dune', palette: 'dusk' })
    // The slice leaves just the locked gorge, and a layer with nothing to choose means no
    // composition at all.
    expect(initialComposition(null, { ...parts, terrain: parts.terrain.slice(2) })).toBeNull()
  })

  it('draws at random until something new comes up', () => {
    const current: AvatarComposition = { vehicle: 'bike', terrain: 'dune', palette: 'dusk' }
    // One composition takes three numbers. Three zeros give bike, dune and dusk, which is the
    // current one, so it is drawn again: with two choices 0.9999 × 2 rounds down to 1, truck, and
    // 0.5 × 2 is 1, pass and dawn.
    const draws = [0, 0, 0, 0.9999, 0.5, 0.5]
    expect(randomComposition(parts, current, () => draws.shift() ?? 1)).toEqual({
      vehicle: 'truck',
      terrain: 'pass',
      palette: 'dawn',
    })
    expect(draws).toEqual([])
    expect(randomComposition({ ...parts, palette: [] }, current)).toBeNull()
  })

  it('gives up after six draws when there is only one choice', () => {
    const only = {
      vehicle: parts.vehicle.slice(1, 2),
      terrain: parts.terrain.slice(0, 1),
      palette: parts.palette.slice(0, 1),
    }
    let calls = 0
    const random = () => {
      calls += 1
      // `Math.random` stays below 1; here 1 × 1 gives index 1 in a list of one, so this also
      // checks that the index is held to the last part.
      return 1
    }
    const current = initialComposition(null, only)
    expect(randomComposition(only, current, random)).toEqual(current)
    // The first draw and five redraws make six, with three layers each.
    expect(calls).toBe(18)
  })

  it('draws locked parts too, but none that are gone', () => {
    const composition = { vehicle: 'suv', terrain: 'gorge', palette: 'dusk' }
    // Locked parts can be drawn because drawing looks a code up in the full list; only choosing is
    // limited to the unlocked ones.
    expect(composeFromParts(composition, parts)).toMatchObject({ vehicle: { code: 'suv' }, palette: colors })
    expect(composeFromParts({ ...composition, vehicle: 'boat' }, parts)).toBeNull()
  })

  it('is saved by its codes', () => {
    const composition = { vehicle: 'bike', terrain: 'dune', palette: 'dusk' }
    expect(buildAvatarPayload({ kind: 'composed', composition })).toEqual({
      avatar: { kind: 'composed', ...composition },
    })
    expect(buildAvatarPayload({ kind: 'library', avatarId: 'a' })).toEqual({
      avatar: { kind: 'library', avatar_id: 'a' },
    })
    expect(buildAvatarPayload({ kind: 'none' })).toEqual({ avatar: { kind: 'none' } })
  })
})

// Blank and missing names give R, others their first character in upper case. The camel is two
// UTF-16 units long and must not be cut in half. With the same null id, the empty name and bob get
// different colours, so the name counts there too.
it.each([
  [' alice ', 'u1', 'A', '#B0803E'],
  ['', null, 'R', '#C2552A'],
  ['  ', 'abc', 'R', '#3E6FB0'],
  ['bob', null, 'B', '#4D7A35'],
  ['🐫队', '', '🐫', '#C2552A'],
  [null, '3f0e9a52-7c11-4c0f-9d4e-2b7a5d1c8e90', 'R', '#2F7D6B'],
])('initial of %j, %j', (name, userId, letter, color) => {
  expect(initialAvatar(name, userId)).toEqual({ letter, color })
})
