/*
 * Checks the order in which a phone sends its journeys, and that one refused point or one refused
 * trip doesn't cost or delay the rest. Before each test the user enters and a trip is prepared;
 * the test then changes the server's moods, lets time pass and compares the server's journeys and
 * its log of requests with what was recorded. The last two tests share a beginning: setAsideTrip
 * leaves a refused journey on the phone, and closeFirst ends it on the server, which has to come
 * before the next start.
 */
import { writeFileSync } from 'node:fs'
import { beforeEach, expect, test } from 'vitest'
import { devServer, takeMistakes } from '../../../test/devServer'
import { ExplorePhone, journeysOf } from '../../../test/explorePhone'
import { freshPhone } from '../../../test/phone'
import * as disk from '../../../test/platform/files'
import type { ExploreTrip } from '../trip/exploreTrip'

// What is new and small stands behind nothing that is old, large or refused.

const server = devServer()
const phone = freshPhone()
const explore = new ExplorePhone(phone)
const LIN = 'user-linyuan'
let trip: ExploreTrip

beforeEach(async () => {
  await explore.enter(LIN)
  trip = await explore.prepare()
})

const checkin = (place: number) =>
  explore.state.checkin({ pointKey: trip.points[place]?.pointKey ?? '', source: 'manual' })
const finish = () => explore.state.finish({ early: false, reason: null })

async function takePhotos(count: number): Promise<void> {
  for (let photo = 0; photo < count; photo += 1) {
    const localUri = `explore-photos/r/${photo}.jpg`
    // The file has to be there before its bytes are written over the empty text.
    await disk.writeText(localUri, '')
    writeFileSync(disk.at(localUri), Buffer.from('ffd8ffe000104a46', 'hex'))
    explore.state.addMedia({ kind: 'free', pointKey: null, localUri, lat: null, lng: null })
  }
}

/** Which journey was sent what, in this order, each once in a row. */
const sentSince = (first: number) =>
  server.state.requests
    .slice(first)
    .flatMap(({ method, path }) => (method === 'POST' ? (/journey-\d\/\w+/.exec(path) ?? []) : []))
    .filter((sent, at, all) => sent !== all[at - 1])

test.each([422, 400])('one point that the server refuses with a %i costs no other', async (status) => {
  const ask = globalThis.fetch
  // The server's own answer to such a point is 422. For the other case the same body is passed on
  // under the status 400, so that the phone sees nothing but a different number.
  globalThis.fetch = async (...request) => {
    const answer = await ask(...request)
    return answer.status === 422 ? new Response(answer.body, { status }) : answer
  }
  // Without network the bad point waits between good ones from before and after it, so the phone
  // has to single it out when all of them are sent.
  server.moods.unreachable()
  explore.state.start(trip)
  await explore.drive(90)
  explore.fix({ lat: 40.516, lng: 93.2, accuracyM: -1 })
  await explore.drive(90)
  const recorded = explore.journey.points.length
  finish()
  server.moods.calm()
  // A 400 may also come from a service that is being replaced.
  await explore.waitInFront(status === 400 ? 2_400_000 : 10_000)
  const [journey] = journeysOf(LIN)
  expect(explore.journey.refusedPoints.map(({ accuracyM }) => accuracyM)).toEqual([-1])
  // The bad point was counted among the recorded ones, so exactly one is missing on the server,
  // and the finish has arrived as well.
  expect([journey?.points.size, journey?.finish === null]).toEqual([recorded - 1, false])
  expect(takeMistakes()).toContainEqual(expect.stringContaining('accuracy_m: expected a number'))
})

/** Of an earlier trip everything still waits, and the server takes none of it. */
async function setAsideTrip(): Promise<() => void> {
  explore.state.start(trip)
  await explore.drive(20)
  // The journey has to be on the server first: the refusal below covers only what lies under its
  // path.
  await explore.flush()
  const calm = server.moods.refuse(404, { path: 'journey-1/' })
  for (const place of [0, 1, 2]) checkin(place)
  await takePhotos(3)
  finish()
  // Forty minutes, ten more than the half hour after which Troubles gives up or sets aside what
  // keeps failing.
  await explore.waitInFront(2_400_000)
  expect(explore.journey.refusal).not.toBeNull()
  return calm
}

/** The organiser has closed it by hand, so that the next one may begin. */
function closeFirst(): void {
  const [journey] = journeysOf(LIN)
  if (journey) journey.finish = { ended_at: new Date().toISOString(), early: true, reason: null }
}

test('a trip that the server refuses waits its time, whatever the user does on the next one', async () => {
  await setAsideTrip()
  closeFirst()
  expect(explore.state.start(trip)).toBe(true)
  await explore.flush()
  const first = server.state.requests.length
  // Ten rounds of a minute's drive, each with a check-in, a pause, a resumption and a timed flush:
  // many occasions on which the refused trip could wrongly be tried again.
  for (let minute = 0; minute < 10; minute += 1) {
    checkin(minute % 3)
    await explore.drive(30)
    explore.state.pause()
    explore.state.resume()
    await explore.drive(30)
    await explore.state.flush({ isTimed: true })
  }
  // The ten check-ins come from three places only, so a second one at the same place counts as a
  // record of its own.
  expect(journeysOf(LIN)[1]?.checkins.size).toBe(10)
  const again = server.state.requests.slice(first).filter(({ path }) => path.endsWith('/journey-1/media'))
  expect(again.length).toBeGreaterThan(0)
  // Some tries are wanted, but fewer than the ten rounds: the waits have to grow apart whatever
  // else is sent.
  expect(again.length).toBeLessThan(7)
})

test("today's check-ins go before all that an earlier trip still has, also when they come in the middle of it", async () => {
  const calm = await setAsideTrip()
  closeFirst()
  explore.state.start(trip)
  await explore.flush()
  server.moods.unreachable()
  checkin(0)
  await takePhotos(2)
  await phone.settle()
  calm()
  server.moods.calm()
  const first = server.state.requests.length
  // The first photo of the earlier trip is held on its way, so that the next check-in surely falls
  // into the middle of that trip's sending.
  const photo = server.moods.hold({ path: 'journey-1/media' })
  explore.state.retryRejected()
  const sending = explore.state.flush()
  await photo.arrived
  checkin(1)
  photo.letGo()
  await sending
  await explore.flush()
  const sent = sentSince(first)
  expect(sent[0]).toBe('journey-2/checkins')
  // Splitting gives what was sent between the first photo upload and the next one. From
  // "journey-1/media,journey-2/checkins,journey-1/media" the second piece is
  // "journey-2/checkins,", so the new check-in didn't wait for the remaining photos.
  const [, afterwards] = sent.join().split('journey-1/media,')
  expect(afterwards).toMatch(/^journey-2\/checkins/)
  expect(journeysOf(LIN).map(({ checkins, media }) => [checkins.size, media.size])).toEqual([
    [3, 3],
    [2, 2],
  ])
})
