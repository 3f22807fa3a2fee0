/*
 * Asks a running dev server for roadbooks over HTTP, as the app does, and checks what comes back.
 * The geometry is held against the desk's simulated drive and against straight lines between
 * boxes. Other tests move the clock to open a gate, publish a second version, and ask as different
 * users. They all share one server, so its state is reset before each test.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { devServer } from '../../test/devServer'
import { Drive } from '../desk/drive'
import { STAGE_ROUTE } from './stageRoute'

const server = devServer()
/**
 * One degree of latitude on a sphere with a radius of 6,371 km, the radius by which route.ts
 * measures its lines.
 */
const METRES_PER_DEGREE = 111_195

interface Item {
  seq_no: number
  title: string
  distance_m: number
  segment_distance_m: number
  lat: number
  lng: number
  heading_deg: number
  /** Some boxes were never drawn. */
  tulip_image_url?: string
}

// Without this, a version published in one test would still be there in the next.
beforeEach(() => server.state.reset())
// Runs after a failed test too, so a frozen clock never reaches the next one.
afterEach(() => vi.useRealTimers())

/**
 * Signs in as the account with this phone number. The status comes back with the body, so a
 * refusal can be checked like any other answer.
 */
async function ask(path: string, phone = '13800000001') {
  const user = server.state.accounts.find(phone)
  const token = user && server.state.accounts.issueTokens(user).access_token
  const answer = await fetch(`${server.url}/api/v1/mobile/events/${path}`, {
    headers: { authorization: `Bearer ${token}` },
  })
  return { status: answer.status, json: await answer.json() }
}

const stageBook = (stage: number) => `event-yadan/stages/stage-yadan-${stage}/roadbook/current`
const itemsOf = async (stage: number): Promise<Item[]> => (await ask(stageBook(stage))).json.items

/**
 * Treats the ground as flat and narrows the degrees of longitude by the latitude. That is close
 * enough for neighbouring boxes, not for long distances.
 */
const metresApart = (a: { lat: number; lng: number }, b: { lat: number; lng: number }) =>
  METRES_PER_DEGREE * Math.hypot(a.lat - b.lat, (a.lng - b.lng) * Math.cos((a.lat * Math.PI) / 180))

test('the car of the desk meets each box at its distance, and leaves it in its direction', async () => {
  const drive = new Drive(STAGE_ROUTE)
  const items = await itemsOf(1)
  // One box for each bend of STAGE_ROUTE.
  expect(items).toHaveLength(42)
  for (const item of items) {
    const { latitude: lat, longitude: lng } = drive.at(item.distance_m)
    // The desk measures on a slightly larger earth: a thousandth of the way.
    expect(metresApart(item, { lat, lng })).toBeLessThan(1 + item.distance_m / 800)
    // Looks 80 m past the box, since a box's heading is that of the road after the bend, and at
    // the bend itself the car is still turning.
    const ahead = drive.at(item.distance_m + 80).heading
    // Brings the difference between -180 and 180 before its size is taken: 350 against 10 degrees
    // gives 340, then 880, then 160, then -20, so 20 degrees apart and not 340.
    expect(Math.abs(((item.heading_deg - ahead + 540) % 360) - 180)).toBeLessThan(30)
  }
})

test('the long stage grows box by box over 300 km', async () => {
  const items = await itemsOf(4)
  expect(items).toHaveLength(400)
  expect(items.at(-1)?.distance_m).toBeGreaterThan(300_000)
  // The slice shifts the list by one, so items[index] is the box before item.
  for (const [index, item] of items.slice(1).entries()) {
    const before = items[index] as Item
    expect(item.distance_m - before.distance_m).toBeCloseTo(item.segment_distance_m, 3)
    const straight = metresApart(before, item)
    // A road cannot be shorter than the straight line; the little below 1 is left for rounding and
    // for the flat measure.
    expect(item.segment_distance_m / straight).toBeGreaterThan(0.998)
    expect(item.segment_distance_m / straight).toBeLessThan(1.3)
  }
})

test('a gate opens by itself, and until then the roadbook stays shut', async () => {
  // Only Date is faked. Real timers go on, so the requests to the server can still finish.
  vi.useFakeTimers({ toFake: ['Date'] })
  // Reset again, now under the frozen clock, because the gates count from the time at which the
  // event was set up.
  server.state.reset()
  const gate = async () => (await ask('event-yadan/stage-tasks')).json.tasks[2].visibility['roadbook.download']
  const { allowed, reason, opens_at: opensAt, message } = await gate()
  expect({ allowed, reason }).toEqual({ allowed: false, reason: 'not_yet_open' })
  expect(await ask(stageBook(3))).toEqual({ status: 403, json: { detail: message } })
  // Exactly the opening time and not a moment later: a gate is open from that millisecond on.
  vi.setSystemTime(Date.parse(opensAt))
  expect(await gate()).toMatchObject({ allowed: true, reason: 'allowed' })
  expect((await ask(stageBook(3))).status).toBe(200)
})

test('a new version has another checksum, one changed box and other pictures', async () => {
  const version = async () => (await ask('event-yadan/stage-tasks')).json.tasks[0].roadbook
  const pictures = (items: Item[]) =>
    Promise.all(
      items
        .filter((item) => item.tulip_image_url)
        .map(async (item) => (await fetch(server.url + item.tulip_image_url)).text()),
    )
  const before = { version: await version(), items: await itemsOf(1) }
  server.state.events.publishRoadbook('event-yadan', 'stage-yadan-1')
  const after = { version: await version(), items: await itemsOf(1) }
  expect(after.version.version_no).toBe(2)
  expect(after.version.version_id).not.toBe(before.version.version_id)
  expect(after.version.checksum).not.toBe(before.version.checksum)
  // Only the third box gets another title.
  expect(after.items.filter((item, index) => item.title !== before.items[index]?.title)).toHaveLength(1)
  const old = await pictures(before.items)
  // Both versions lack pictures at the same boxes, so equal indexes mean the same box.
  expect((await pictures(after.items)).filter((bytes, index) => bytes === old[index])).toEqual([])
})

// The same event answers one user and refuses the other, who does get the roadbook of another
// event.
test('a roadbook is for those who take part', async () => {
  expect((await ask('event-qilian/roadbook/current')).status).toBe(200)
  expect((await ask('event-qilian/roadbook/current', '13800000002')).status).toBe(403)
  expect((await ask('event-tengger/roadbook/current', '13800000002')).status).toBe(200)
})
