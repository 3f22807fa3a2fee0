/*
 * Runs whole journeys through the app's store against a development server, on a simulated phone
 * that can be killed, filled up, cut off or signed in to another user. A test starts a prepared
 * trip, drives, checks in, takes photos, then flushes and compares the phone's journey with what
 * the server holds. The server's moods decide which requests fail, and some tests change its
 * records directly to play another phone or the operator. Tests share the one server and phone,
 * but each begins by signing in and preparing a trip.
 */
import { writeFileSync } from 'node:fs'
import { beforeEach, describe, expect, test, vi } from 'vitest'
import { moveEnd } from '../../../dev-server/explore/catalogue'
import type { Journey } from '../../../dev-server/explore/journeys'
import { devServer } from '../../../test/devServer'
import { ExplorePhone, journeysOf } from '../../../test/explorePhone'
import { freshPhone } from '../../../test/phone'
import * as disk from '../../../test/platform/files'
import type { ExploreTrip } from '../trip/exploreTrip'

const server = devServer()
const phone = freshPhone()
const explore = new ExplorePhone(phone)
const LINYUAN = 'user-linyuan'
const SUHE = 'user-suhe'
const JPEG = Buffer.from('ffd8ffe000104a46', 'hex')

let trip: ExploreTrip

/**
 * An unknown name gives an empty key and no error, so a point renamed in the catalogue shows up
 * later as a mismatch in some test.
 */
const keyOf = (name: string) => trip.points.find((point) => point.name === name)?.pointKey ?? ''

/**
 * Gives back the client id of the photo. A check-in or task has to name it in mediaClientIds, or
 * the photo counts as a free one that nothing waits for.
 */
async function takePhoto(name: string, kind: 'free' | 'task' = 'free', pointKey: string | null = null) {
  const localUri = `explore-photos/r/${name}.jpg`
  // writeFileSync makes no folders, so the file is first created through the fake disk and then
  // filled with raw bytes at its real path.
  await disk.writeText(localUri, '')
  writeFileSync(disk.at(localUri), JPEG)
  return explore.state.addMedia({ kind, pointKey, localUri, lat: 40.5, lng: 93.1 }) ?? ''
}

const finish = () => explore.state.finish({ early: false, reason: null })

/** Every number once, and none with two positions. */
function storedPoints(userId = LINYUAN) {
  // Reads the user's first journey alone, so it suits tests that leave one on the server.
  const [journey] = journeysOf(userId)
  return [...(journey?.points.values() ?? [])].sort((a, b) => a.device_time - b.device_time)
}

beforeEach(async () => {
  await explore.enter(LINYUAN)
  trip = await explore.prepare()
})

test('a day without network, with kills and a pause, is on the server once in the evening', async () => {
  server.moods.unreachable()
  expect(explore.state.start(trip)).toBe(true)
  const driven: number[] = []
  const drive = async (seconds: number) => {
    const from = Date.now()
    await explore.drive(seconds)
    // One point is expected for each driven second, stamped from the beginning of the stretch.
    // Pauses and waits stay out of the list, as nothing is recorded then.
    for (let second = 0; second < seconds; second += 1) driven.push(from + second * 1000)
  }
  await drive(300)
  explore.state.checkin({ pointKey: keyOf('金狮迎宾'), source: 'auto' })
  explore.state.submitTask({ pointKey: keyOf('金狮迎宾'), mediaClientIds: [await takePhoto('lion', 'task')] })
  await takePhoto('view')
  explore.state.pause()
  // Lets the saving of the pause come through before the kill. The restart after the next drive
  // has no such wait and may cost the last seconds.
  await phone.settle()
  await explore.restart(LINYUAN)
  expect(explore.journey.status).toBe('paused')
  await phone.wait(60_000)
  explore.state.resume()
  await drive(400)
  await explore.restart(LINYUAN)
  await drive(20)
  finish()
  await phone.settle()
  await explore.restart(LINYUAN)

  server.moods.calm()
  await explore.flush()
  const [journey, ...others] = journeysOf(LINYUAN)
  // Three restarts and a late start on the server must still lead to one journey.
  expect(others).toEqual([])
  expect(journey).toMatchObject({ uploadScope: 'full', pausedMs: 60_000, finish: { early: false } })
  expect([journey?.checkins.size, journey?.tasks.size, journey?.media.size]).toEqual([1, 1, 2])
  const times = storedPoints().map((point) => point.device_time)
  expect(new Set(times).size).toBe(times.length)
  const lost = driven.filter((time) => !times.includes(time))
  // 300 + 400 + 20 s were driven. Up to ten of these 720 points may be lost, for fixes that
  // weren't saved yet when the app was killed.
  expect(lost.length).toBeLessThanOrEqual(10)
  expect(explore.state.journey?.lastError).toBeNull()
  // A finished journey that has been sent doesn't stand in the way of a new one.
  expect(explore.state.start(trip)).toBe(true)
})

test('what was stored though its answer was lost is there once', async () => {
  explore.state.start(trip)
  await explore.drive(30)
  for (const path of ['/journeys', '/points', '/checkins', '/task-results', '/media', '/pause', '/resume', '/finish']) {
    // The server stores the request and the phone takes it for failed, so the phone sends it again
    // and the server must know it by its client id.
    server.moods.loseAnswer({ path, method: 'POST', times: 1 })
  }
  const proof = await takePhoto('lion', 'task')
  explore.state.checkin({ pointKey: keyOf('金狮迎宾'), source: 'auto' })
  explore.state.submitTask({ pointKey: keyOf('金狮迎宾'), mediaClientIds: [proof] })
  explore.state.pause()
  explore.state.resume()
  finish()
  // A lost answer can end a pass early. There are eight paths that lose one answer, so ten passes
  // leave room for a pass per loss and two more.
  for (let pass = 0; pass < 10; pass += 1) await explore.flush()
  const [journey, ...others] = journeysOf(LINYUAN)
  expect(others).toEqual([])
  expect([journey?.checkins.size, journey?.tasks.size, journey?.media.size]).toEqual([1, 1, 1])
  expect(journey?.finish).not.toBeNull()
  expect(new Set(storedPoints().map((point) => point.device_time)).size).toBe(storedPoints().length)
  expect(explore.state.start(trip)).toBe(true)
})

describe('what the server refuses for good holds up nothing', () => {
  // The number is what failedCount gives afterwards. Refused points count once however many they
  // are, and a pause counts 0 because events aren't part of that sum. The finish isn't either, so
  // its 1 comes from the refusal of the journey as a whole. The pattern for the journey itself
  // ends in $, so that requests below that path still go through.
  test.each([
    ['the journey itself', /\/me\/journeys$/, 1],
    ['points', '/points', 1],
    ['a pause', '/pause', 0],
    ['a check-in', '/checkins', 1],
    ['a task', '/task-results', 1],
    ['a photo', '/media', 1],
    ['the finish', '/finish', 1],
  ])('%s', async (_, path, left) => {
    const calm = server.moods.refuse(422, { path, method: 'POST', detail: '不收。' })
    explore.state.start(trip)
    await explore.drive(12)
    explore.state.checkin({ pointKey: keyOf('金狮迎宾'), source: 'auto' })
    explore.state.submitTask({ pointKey: keyOf('金狮迎宾'), mediaClientIds: [await takePhoto('lion', 'task')] })
    explore.state.pause()
    finish()
    await explore.flush()
    const { failedCount } = await import('./journeyCounts')
    // One refusal must not spread: a refused photo, for instance, leaves its task free to go,
    // since waitingOnMedia passes over photos that have failed.
    expect(failedCount(explore.journey)).toBe(left)

    // Another day, another journey; what was refused is still there after a kill, and goes when it may.
    expect(explore.state.start(trip)).toBe(true)
    // This second journey is left without check-ins, by which the first one is told apart further
    // down.
    finish()
    await explore.flush()
    await explore.restart(LINYUAN)
    // The refusal is lifted after the restart, so what is retried has been read back from the
    // phone's storage.
    calm()
    explore.state.retryRejected()
    await explore.flush()
    expect(explore.state.refused).toEqual([])
    const first = journeysOf(LINYUAN).find(({ checkins }) => checkins.size > 0)
    expect([first?.tasks.size, first?.media.size, first?.finish?.early]).toEqual([1, 1, false])
    // Twelve seconds were driven, and a few fixes may be missing at the edges.
    expect(first?.points.size).toBeGreaterThan(9)
  })
})

test('a journey whose finish was refused is gone on with, and nothing of it stays behind', async () => {
  explore.state.start(trip)
  await explore.drive(15)
  // Refusing the finish leaves the journey open on the server, which is what makes it possible to
  // adopt it below. The refused check-in is the part that might get lost on the way.
  const calm = server.moods.refuse(422, { path: /\/(finish|checkins)$/, method: 'POST' })
  explore.state.checkin({ pointKey: keyOf('金狮迎宾'), source: 'auto' })
  const { tripEnds } = await import('@/execution/finish/confirmedEnd')
  // The confirmed end is kept under this journey's id, and the journey goes on later under the
  // same id. The restarts below must not let that old end cut off the new part.
  void tripEnds.keep({ run: explore.journey.clientJourneyId, note: null, at: Date.now() })
  finish()
  await explore.flush()
  calm()
  explore.state.clearFinished()
  await explore.restart(LINYUAN)
  const { activeJourney } = await explore.prepare()
  if (!activeJourney) throw new Error('The server has ended the journey')
  // Adopting joins the server's record with what the phone still has of the journey: refused
  // check-ins stay in the list, and the numbering of the track goes on.
  expect(explore.state.adopt(trip, activeJourney)).toBe(true)
  await explore.drive(15)
  await explore.restart(LINYUAN)
  await explore.drive(15)
  explore.state.checkin({ pointKey: keyOf('舰队出海'), source: 'auto' })
  finish()
  explore.state.retryRejected()
  await explore.flush()
  const [journey, ...others] = journeysOf(LINYUAN)
  expect(others).toEqual([])
  // Two check-ins: the one refused at first, sent again by retryRejected(), and the one made after
  // adopting.
  expect([journey?.checkins.size, journey?.finish === null, explore.state.refused]).toEqual([2, false, []])
  // Three stretches of 15 s make 45 points at most, and 35 can't be reached without points from
  // all three.
  expect(storedPoints().length).toBeGreaterThanOrEqual(35)
})

test('refused points outlast a kill, also those that were sent before they were saved', async () => {
  explore.state.start(trip)
  // The journey has to be on the server first, so that the points are what gets refused.
  await explore.flush()
  const calm = server.moods.refuse(422, { path: '/points', method: 'POST' })
  await explore.drive(8)
  await explore.flush()
  const { refusedPoints } = explore.journey
  expect(refusedPoints.length).toBeGreaterThanOrEqual(7)
  await explore.restart(LINYUAN)
  // The whole list is compared, so a point that was lost, doubled or changed in the restart shows
  // up.
  expect(explore.journey.refusedPoints).toEqual(refusedPoints)
  calm()
})

test('a trip whose activity was extended overnight goes on, once the server can say so', async () => {
  // The phone's copy says that the activity ends in a minute, while the server knows a later end.
  // After the two minutes of pause only the server can tell that the trip may go on.
  const asOfYesterday = { ...trip, activityEndTime: new Date(Date.now() + 60_000).toISOString() }
  void explore.state.cacheTrip(asOfYesterday)
  explore.state.start(asOfYesterday)
  explore.state.pause()
  await phone.wait(120_000)
  const goOn = async () => {
    const done = explore.state.resume()
    await phone.settle()
    // What resume() answers is put beside the journey, so that one object shows both the answer
    // and the state it has left.
    return { said: await done, ...explore.journey }
  }
  const ended = '活动已经结束，这趟旅程只能结束'
  server.moods.unreachable()
  // Without network the phone's own copy decides. The journey stays paused, and the reason is both
  // returned and kept in lastError.
  expect(await goOn()).toMatchObject({ status: 'paused', lastError: ended, said: ended })
  server.moods.calm()
  // The same call now succeeds and must also clear the error of the first attempt.
  expect(await goOn()).toMatchObject({ status: 'running', lastError: null, said: null })
})

test('positions come as soon as location is switched on, without leaving the app', async () => {
  explore.switchLocation('off')
  explore.state.start(trip)
  await explore.drive(5)
  explore.switchLocation('on')
  await explore.drive(20)
  // The next number grows with each recorded fix, sent or not. The length of points would shrink
  // as passes send them.
  expect(explore.journey.nextSequenceNo).toBeGreaterThan(10)
})

test('a journey is on the phone before the server hears of it', async () => {
  explore.state.start(trip)
  // Goes round the event loop until the first request has left, and no further, so that the file
  // is looked for at the moment the server first hears of the journey.
  while (server.state.requestsTo('/me/journeys').length === 0) await new Promise(setImmediate)
  expect(await disk.listFiles('explore-trips')).toContain(`run-${LINYUAN}.json`)
})

test('another user gets nothing of it, and the first one has it again', async () => {
  explore.state.start(trip)
  await explore.drive(15)
  const sending = explore.state.flush()
  // The user must change while points are under way. If the first pass were already through, the
  // test would prove nothing.
  while (server.state.requestsTo('/points').length === 0) await new Promise(setImmediate)
  phone.signIn(SUHE)
  void explore.state.flush()
  await phone.settle()
  await explore.enter(SUHE)
  // The first user's pass has to end by itself, without an error, though its user has left.
  await sending
  await explore.drive(5)
  await explore.flush()
  // Neither the app's state nor the server may show the second user anything of the first one's
  // trip, even after driving and flushing.
  expect([explore.state.journey, journeysOf(SUHE)]).toEqual([null, []])

  await explore.enter(LINYUAN)
  expect(explore.journey.status).toBe('running')
  finish()
  await explore.flush()
  // 15 s were driven before the change of user. The 5 s driven under the other name belong to
  // nobody's track.
  expect(storedPoints().length).toBeGreaterThanOrEqual(14)
  expect(journeysOf(LINYUAN)).toHaveLength(1)
})

test('a trip whose way can no longer be read goes on with the copy from before its start', async () => {
  await explore.state.cacheTrip(trip)
  explore.state.start(trip)
  await explore.drive(10)
  // Half a JSON text, as a broken write would leave it. The journey itself lies in another file
  // and stays readable.
  await disk.writeText(`explore-trips/trip-${explore.journey.clientJourneyId}.json`, '{"routeId":')
  // The second round shows that the copy is still found after a restart that has already used it.
  for (let start = 0; start < 2; start += 1) {
    await explore.restart(LINYUAN)
    expect(explore.state.trip?.points).toHaveLength(trip.points.length)
  }
})

test('a full phone says so, and has everything once there is room', async () => {
  server.moods.unreachable()
  explore.state.start(trip)
  await explore.drive(15)
  phone.diskFull = true
  await explore.drive(60)
  explore.state.checkin({ pointKey: keyOf('金狮迎宾'), source: 'auto' })
  await phone.settle()
  expect(explore.state.isUnsaved).toBe(true)
  phone.diskFull = false
  // Driving on gives the app new fixes to save, and with them the older ones that found no room.
  await explore.drive(15)
  expect(explore.state.isUnsaved).toBe(false)
  await explore.restart(LINYUAN)
  expect(explore.journey.checkins).toHaveLength(1)
  // 15 + 60 + 15 s make 90 points. At least 80 means that those recorded while the phone was full
  // were kept in memory and saved later. Without network none of them has left the list.
  expect(explore.journey.points.length).toBeGreaterThanOrEqual(80)
})

test('after a kill no number is given to two points', async () => {
  explore.state.start(trip)
  for (let part = 0; part < 6; part += 1) {
    await explore.drive(13)
    await explore.flush()
    await explore.drive(4)
    // The kill comes right after sending, when the server may have points that the phone hasn't
    // saved yet. Numbering from the last save would then give their numbers out again.
    await explore.flush()
    await explore.restart(LINYUAN)
  }
  // Six rounds of 17 s make 102 points, and one may be lost per kill, which leaves 96. A number
  // used twice would cost further points.
  expect(storedPoints().length).toBeGreaterThanOrEqual(6 * 17 - 6)
})

test('a track that shall stay on the phone stops in the middle of a pass', async () => {
  server.moods.unreachable()
  explore.state.start(trip)
  // 1400 points are more than one request takes, so the pass has to send them in several parts.
  await explore.drive(1400)
  server.moods.calm()
  const stop = explore.store.subscribe(({ journey }, before) => {
    // The list gets shorter when the server has taken a part, which places the user's wish between
    // two requests of the same pass.
    if (journey && before.journey && journey.points.length < before.journey.points.length) {
      // Unsubscribed first, because stopUploadingTrack() changes the store too and would call this
      // listener again.
      stop()
      explore.state.stopUploadingTrack()
    }
  })
  await explore.flush()
  finish()
  await explore.flush()
  // The one part that had arrived stays on the server, and the other 900 points don't follow.
  expect(storedPoints()).toHaveLength(500)
  // The distance still goes with the finish, as a single number without positions.
  expect(journeysOf(LINYUAN)[0]).toMatchObject({ uploadScope: 'checkins', finish: { distance_m: expect.any(Number) } })
})

test('photos that are missing or slow hold up neither check-ins nor the finish', async () => {
  // From the beginning: a pass that the start began may still go on when the first photos are taken.
  server.moods.refuse(503, { path: '/media' })
  explore.state.start(trip)
  const missing = await takePhoto('missing', 'task')
  // The journey still lists this photo, but its file is gone; the next one has a file with nothing
  // in it. Both must be given up, since no retry can help them.
  await disk.deleteFile('explore-photos/r/missing.jpg')
  await takePhoto('emptied')
  await disk.writeText('explore-photos/r/emptied.jpg', '')
  await takePhoto('slow')
  await takePhoto('free')
  // This check-in names the missing photo. Once that has failed it isn't waited for any more, and
  // the check-in goes without it.
  explore.state.checkin({ pointKey: keyOf('金狮迎宾'), source: 'manual', mediaClientIds: [missing] })
  explore.state.checkin({ pointKey: keyOf('舰队出海'), source: 'auto' })
  finish()
  await explore.flush()
  const [journey] = journeysOf(LINYUAN)
  // Both check-ins and the finish are there while the server still turns photos away:
  // readyToFinish() doesn't wait for media.
  expect([journey?.checkins.size, journey?.media.size, journey?.finish === null]).toEqual([2, 0, false])
  expect(explore.journey).toMatchObject({ syncIssue: 'server' })
  server.moods.calm()
  await explore.flush()
  // The two good photos follow after the finish. A 503 is temporary and must not mark them as
  // refused.
  expect(journey?.media.size).toBe(2)
  const refused = explore.journey.media.flatMap(({ failed }) => failed ?? [])
  expect(refused).toEqual(['照片已不在手机上', '照片已不在手机上'])
})

test('an end that was confirmed before the app died holds, and the way home is not recorded', async () => {
  explore.state.start(trip)
  await explore.drive(20)
  const { tripEnds } = await import('@/execution/finish/confirmedEnd')
  const at = Date.now()
  // The end is confirmed but finish() isn't called, as if the app had died between the two. After
  // the restart this note is all that tells of the end.
  void tripEnds.keep({ run: explore.journey.clientJourneyId, note: { early: true, reason: null }, at })
  await phone.settle()
  await explore.restart(LINYUAN)
  await explore.drive(60)
  await explore.flush()
  const [journey] = journeysOf(LINYUAN)
  // The end has the time of the confirmation, not that of the restart or of the pass that sent it.
  expect(journey?.finish).toMatchObject({ early: true, ended_at: new Date(at).toISOString() })
  expect(storedPoints().every((point) => point.device_time <= at)).toBe(true)
})

test('a trip that another phone has ended ends here as well, with what was checked there', async () => {
  explore.state.start(trip)
  await explore.flush()
  explore.state.checkin({ pointKey: keyOf('金狮迎宾'), source: 'auto' })
  await explore.drive(12)
  await explore.flush()
  explore.state.pause()
  // This pause is still unsent when the other phone ends the trip. Such events are then marked as
  // synced, since they change nothing any more.
  explore.state.resume()
  const [journey] = journeysOf(LINYUAN)
  const [sent] = journey?.checkins.values() ?? []
  const other =
    trip.points.find(({ kind, pointKey }) => kind === 'point' && pointKey !== sent?.point_key)?.pointKey ?? ''
  if (!journey || !sent) throw new Error('Nothing was sent')
  // A copy of the sent check-in under another id and point plays the one made on the other phone.
  journey.checkins.set('there', { ...sent, client_checkin_id: 'there', point_key: other, lat: null, lng: null })
  journey.finish = { ended_at: new Date().toISOString(), early: true, reason: null }

  await explore.drive(90)
  await explore.flush()
  expect(explore.journey).toMatchObject({ status: 'finished', finish: { early: true, isFromElsewhere: true } })
  // What was checked there is appended after the phone's own, so the order is fixed.
  expect(explore.journey.checkins.map(({ pointKey }) => pointKey)).toEqual([sent.point_key, other])
  expect(explore.state.start(trip)).toBe(true)
})

describe('a trip that another phone has ended', () => {
  const endThere = (): Journey => {
    const [journey] = journeysOf(LINYUAN)
    if (!journey) throw new Error('The server has no journey')
    const there = { client_checkin_id: 'there', point_key: keyOf('舰队出海'), checkin_at: new Date().toISOString() }
    const place = { lat: null, lng: null, accuracy_m: null, source: 'auto' as const, media_client_ids: [] }
    // With a smaller scope the server gets the end alone.
    if (journey.uploadScope === 'full') journey.checkins.set('there', { ...there, ...place })
    journey.finish = { ended_at: new Date().toISOString(), early: true, reason: null }
    return journey
  }

  test.each([
    ['checkins', 'route-yadan-sunset'],
    ['none', 'route-dunhuang-town'],
  ] as const)('ends here within a minute, though nothing is sent: %s', async (scope, routeId) => {
    explore.state.start(await explore.prepare(routeId), scope)
    await explore.drive(70)
    endThere()
    // Seven rounds of 10 s cover a little more than a minute. With nothing to send, the end can
    // become known only because a timed pass asks for the journey now and then.
    for (let time = 0; time < 7; time += 1) {
      await explore.drive(10)
      void explore.state.flush({ isTimed: true })
    }
    await phone.settle()
    expect(explore.journey).toMatchObject({ status: 'finished', finish: { isFromElsewhere: true } })
  })

  test('has that end, also when it was ended here later without network', async () => {
    explore.state.start(trip)
    await explore.drive(20)
    await explore.flush()
    server.moods.unreachable()
    // Made without network, so the server knows nothing of this pause when the other phone ends
    // the trip.
    explore.state.pause()
    const journey = endThere()
    const { finish: end } = journey
    await phone.wait(60_000)
    explore.state.resume()
    await explore.drive(30)
    finish()
    await phone.settle()
    server.moods.calm()
    await explore.flush()
    // Neither the late pause nor the later end may alter what the server has.
    expect(journey).toMatchObject({ pausedMs: 0, finish: end })
    const { finish: own, checkins } = explore.journey
    // The phone gives up its own unsent end, some 90 s later, for the server's. Ends close enough
    // together would be taken for one and the same.
    expect(own).toMatchObject({ at: Date.parse(end?.ended_at ?? ''), early: true, isFromElsewhere: true })
    expect(checkins.map(({ pointKey }) => pointKey)).toEqual([keyOf('舰队出海')])
    expect(explore.state.start(trip)).toBe(true)
  })
})

describe('the operator decides while somebody is on the way', () => {
  test('an activity that ends in the middle of a pause keeps no trip from ending, nor the next one from beginning', async () => {
    explore.state.start(trip)
    await explore.drive(12)
    explore.state.pause()
    await explore.flush()
    // The phone still holds the old end of the activity, so resume() goes ahead here and it is the
    // server that objects.
    moveEnd('activity-yadan', Date.now())
    await phone.wait(10_000)
    void explore.state.resume()
    await explore.drive(12)
    await explore.flush()
    // The refused resume leaves its reason in lastError, but somebody who is already driving isn't
    // put back into the pause.
    expect(explore.journey).toMatchObject({ status: 'running', lastError: '活动已经结束。' })
    finish()
    await explore.flush()
    const [journey] = journeysOf(LINYUAN)
    // Two drives of 12 s: at least 20 points means that those after the refused resume arrived as
    // well.
    expect([journey?.finish?.early, journey?.points.size]).toEqual([false, expect.toSatisfy((size) => size >= 20)])
    moveEnd('activity-yadan', Date.now() + 3_600_000)
    expect(explore.state.start(trip)).toBe(true)
    await explore.flush()
    expect(journeysOf(LINYUAN)).toHaveLength(2)
  })

  test('a check-in is as the operator has decided, a minute later, and after the end as soon as the result is asked for', async () => {
    explore.state.start(trip)
    const [lion, fleet] = [keyOf('金狮迎宾'), keyOf('舰队出海')]
    // Nothing has been driven yet, so the check-ins carry no position and the server leaves them
    // to the operator.
    for (const pointKey of [lion, fleet]) explore.state.checkin({ pointKey, source: 'auto' })
    await explore.flush()
    const verdicts = () => explore.journey.checkins.map(({ status, note }) => [status, note])
    const waits = ['pending', '没有位置，等待人工确认']
    expect(verdicts()).toEqual([waits, waits])

    const [journey] = journeysOf(LINYUAN)
    journey?.decisions.set(lion, { status: 'valid', verdict_note: null })
    // Nothing is left to send, so the new verdict comes from the app asking again while it is in
    // front.
    await explore.waitInFront(60_000)
    expect(verdicts()).toEqual([['valid', null], waits])

    finish()
    await explore.flush()
    // A verdict can turn from valid to invalid, even after the finish, and the phone has to follow
    // it.
    journey?.decisions.set(lion, { status: 'invalid', verdict_note: '照片里没有狮子' })
    journey?.decisions.set(fleet, { status: 'valid', verdict_note: null })
    const { fetchJourney } = await import('../trip/tripApi')
    const { currentAccessToken } = await import('@/session/signedInUser')
    // The record is fetched as a result page might do it and handed to the store through hear(),
    // without a pass.
    const asked = fetchJourney(journey?.id ?? '', currentAccessToken()).then(explore.state.hear)
    await phone.settle()
    await asked
    // The verdicts must have been saved, not just shown.
    await explore.restart(LINYUAN)
    expect(verdicts()).toEqual([
      ['invalid', '照片里没有狮子'],
      ['valid', null],
    ])
  })

  test('a check-in that the server has taken and not listed yet waits for its verdict, and gets it', async () => {
    explore.state.start(trip)
    await explore.flush()
    const [journey] = journeysOf(LINYUAN)
    if (!journey) throw new Error('No journey')
    // The server answers as usual, but its list stays empty, because the call that would store the
    // check-in does nothing.
    const listing = vi.spyOn(journey.checkins, 'set').mockReturnValue(journey.checkins)
    const lion = keyOf('金狮迎宾')
    explore.state.checkin({ pointKey: lion, source: 'auto' })
    await explore.flush()
    // For a point without any listed check-in verdictOn() gives 'pending', so the phone takes the
    // missing entry neither for a refusal nor for a success.
    expect(explore.journey.checkins).toMatchObject([{ synced: true, status: 'pending', note: null }])

    const [[id, checkin] = []] = listing.mock.calls
    // The real set() has to be back before the held check-in is put in, or it would be swallowed
    // once more.
    listing.mockRestore()
    if (id && checkin) journey.checkins.set(id, checkin)
    journey.decisions.set(lion, { status: 'valid', verdict_note: null })
    await explore.waitInFront(60_000)
    expect(explore.journey.checkins).toMatchObject([{ status: 'valid' }])
  })
})
