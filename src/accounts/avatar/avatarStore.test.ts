/*
 * Runs the avatar store against the development server and a secure store that can be made to
 * fail. Each test begins with a reset server, no secrets and the store's initial state, so what a
 * test finds later was put there by its own steps. A new start of the app is imitated by resetting
 * the store while the secrets stay. The tests of late answers depend on their order: hold the
 * answer, begin the request, wait until it has arrived, do something else, then let go.
 */
import { beforeEach, describe, expect, it } from 'vitest'
import { devServer } from '../../../test/devServer'
import { failing, secrets } from '../../../test/platform/secureStore'
import { fetchAvatarOptions, saveMyProfileText } from '../profile/profileApi'
import { type AvatarComposition, initialComposition } from './avatarComposition'
import { useAvatarStore } from './avatarStore'

interface User {
  userId: string
  accessToken: string
}

const signIn = (phone: string): User => {
  const { accounts } = devServer().state
  const account = accounts.find(phone)
  if (!account) throw new Error(`no account ${phone}`)
  return { userId: account.id, accessToken: accounts.issueTokens(account).access_token }
}

/**
 * Taken once for all tests. The reset below puts the same initial functions back, so these stay
 * the store's own.
 */
const { load, save, saveText } = useAvatarStore.getState()
/**
 * Reduces the state to plain values that toEqual can compare; a missing avatar or profile becomes
 * null.
 */
const shown = () => {
  const { userId, avatar, profile } = useAvatarStore.getState()
  return { userId, avatar: avatar?.kind ?? null, bio: profile?.bio ?? null }
}

let first: User
let second: User
let composition: AvatarComposition

beforeEach(async () => {
  devServer().state.reset()
  devServer().moods.calm()
  secrets.clear()
  Object.assign(failing, { read: false, write: false, delete: false })
  // The second argument replaces the state instead of merging into it, so no user of an earlier
  // test stays held.
  useAvatarStore.setState(useAvatarStore.getInitialState(), true)
  first = signIn('13800000001')
  second = signIn('13800000002')
  // Comes after the reset and the sign-in, because the parts are asked of the server with the
  // first user's token.
  composition = initialComposition(null, (await fetchAvatarOptions(first.accessToken)).parts) as AvatarComposition
})

it('remembers what was saved, for a start without network', async () => {
  await save({ ...first, choice: { kind: 'composed', composition } })
  await saveText({ ...first, body: { bio: '周末跑山' } })
  expect(shown()).toEqual({ userId: first.userId, avatar: 'composed', bio: '周末跑山' })

  // Memory is emptied and the secrets stay. As userId is null again, the load reads the cache,
  // which it skips for a user who is already held.
  useAvatarStore.setState(useAvatarStore.getInitialState(), true)
  devServer().moods.unreachable()
  // The failed request does not reject here, since load swallows it after the remembered values
  // are shown.
  await load(first)
  expect(shown()).toEqual({ userId: first.userId, avatar: 'composed', bio: '周末跑山' })
})

it('forgets an avatar that was given up', async () => {
  await save({ ...first, choice: { kind: 'composed', composition } })
  expect([...secrets.keys()]).toContain(`ranvik-my-avatar-${first.userId}`)
  // Giving up the avatar must delete the key, not store a null under it; otherwise the expectation
  // on the keys fails.
  await save({ ...first, choice: { kind: 'none' } })
  expect(shown().avatar).toBeNull()
  expect([...secrets.keys()]).not.toContain(`ranvik-my-avatar-${first.userId}`)
})

it('shows only what the phone remembers of a user without a token', async () => {
  // The keys end in abc although the user is 'a/b c', because plainId strips the id for use in a
  // key. The avatar's entry is broken JSON and must read as null without costing the profile its
  // bio.
  secrets.set('ranvik-my-profile-abc', JSON.stringify({ display_nickname: '猫', bio: '旧' }))
  secrets.set('ranvik-my-avatar-abc', '{broken')
  // Without a token load stops after the cache, so the number of requests must not grow.
  const before = devServer().state.requests.length
  await load({ userId: 'a/b c' })
  expect(shown()).toEqual({ userId: 'a/b c', avatar: null, bio: '旧' })
  expect(devServer().state.requests).toHaveLength(before)
})

it('works on when the secure store fails', async () => {
  // A failed read counts as nothing remembered and a failed write is swallowed, so the server's
  // answers still reach the screen.
  Object.assign(failing, { read: true, write: true, delete: true })
  await load(first)
  await saveText({ ...first, body: { bio: '新' } })
  expect(shown()).toMatchObject({ userId: first.userId, bio: '新' })
})

it('passes a refusal on and changes nothing', async () => {
  await saveText({ ...first, body: { bio: '旧' } })
  // Refuses one PUT; the detail is the text that the rejection has to carry.
  devServer().moods.refuse(409, { method: 'PUT', detail: '昵称已被占用', times: 1 })
  await expect(saveText({ ...first, body: { nickname: '沙狐' } })).rejects.toThrow('昵称已被占用')
  // Limited to PUT, so it is the save itself that finds no network.
  devServer().moods.unreachable({ method: 'PUT' })
  await expect(save({ ...first, choice: { kind: 'none' } })).rejects.toThrow('网络不通，联网后再试。')
  devServer().moods.calm()
  // A login page in place of the answer must give the same text as a missing network, not count as
  // a saved profile.
  devServer().moods.loginPage()
  await expect(saveText({ ...first, body: { bio: '新' } })).rejects.toThrow('网络不通，联网后再试。')
  await load(first)
  expect(shown()).toMatchObject({ userId: first.userId, bio: '旧' })
})

describe('an answer that comes late', () => {
  beforeEach(async () => {
    // Gives the second user a bio of their own, so that a mix-up of the two users shows in the
    // result.
    await saveText({ ...second, body: { bio: '第二个人' } })
  })

  it('to a load never shows under the next user', async () => {
    await saveText({ ...first, body: { bio: '第一个人' } })
    const answer = devServer().moods.hold({ method: 'GET' })
    const late = load(first)
    // Only when the first user's request has arrived may the second load begin; otherwise the hold
    // could catch the wrong one. The second load is awaited before letGo, so it has to pass the
    // hold.
    await answer.arrived
    await load(second)
    answer.letGo()
    await late
    expect(shown()).toEqual({ userId: second.userId, avatar: null, bio: '第二个人' })
  })

  it('to a save is remembered for its own user, and not shown under the next', async () => {
    await load(first)
    // Two answers are held because save and saveText send one PUT each.
    const answers = devServer().moods.hold({ method: 'PUT', times: 2 })
    const late = [
      save({ ...first, choice: { kind: 'composed', composition } }),
      saveText({ ...first, body: { bio: '第一个人' } }),
    ]
    await answers.arrived
    await load(second)
    answers.letGo()
    await Promise.all(late)
    expect(shown()).toEqual({ userId: second.userId, avatar: null, bio: '第二个人' })

    // Without network, and with the second user held until now, the first user's values can come
    // only from what the late saves wrote to the cache.
    devServer().moods.unreachable()
    await load(first)
    expect(shown()).toEqual({ userId: first.userId, avatar: 'composed', bio: '第一个人' })
  })

  it('to a load does not bring back what a save has replaced', async () => {
    await load(first)
    // Goes round the store, so the new bio can reach it only through the late load.
    await saveMyProfileText(first.accessToken, { bio: '新' })
    const answer = devServer().moods.hold({ method: 'GET' })
    const late = load(first)
    await answer.arrived
    // This save begins after the load, so the load's older avatar must be dropped while its text
    // is still taken: the result is 'composed' together with the new bio.
    await save({ ...first, choice: { kind: 'composed', composition } })
    answer.letGo()
    await late
    expect(shown()).toEqual({ userId: first.userId, avatar: 'composed', bio: '新' })
  })
})
