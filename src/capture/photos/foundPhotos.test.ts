/*
 * Plays through what is left of photos after the app was killed or the battery died, on a
 * simulated phone with a development server. Each test takes pictures during a started run,
 * interrupts the app in its own way, opens it again and compares the store's records with what
 * should have survived. The helpers reach the store through imports at the time of the call, and
 * the interruptions go through the same phone that holds the files.
 */
import { writeFileSync } from 'node:fs'
import { beforeEach, expect, test, vi } from 'vitest'
import { devServer } from '../../../test/devServer'
import { freshPhone } from '../../../test/phone'
import { at } from '../../../test/platform/files'
import { StagePhone } from '../../../test/stagePhone'

vi.mock('@/platform/permissions', () => ({}))
vi.mock('@/platform/sensors/location', () => ({}))
// Stands in for the real encoder with a plain copy, so the picture's bytes stay as they were and
// no native code is needed.
vi.mock('@/platform/pictures/jpeg', () => ({
  async encodeJpeg(from: string) {
    const { copyFile } = await import('@/platform/storage/byteFiles')
    await copyFile(from, 'smaller.jpg')
    return { place: 'smaller.jpg', width: 1, height: 1 }
  },
}))

const phone = freshPhone()
const stage = new StagePhone(phone)
const LIN = 'user-linyuan'
const EVENT = 'event-yadan'
const STAGE = 'stage-yadan-1'

const photos = async () => (await import('./photoStore')).usePhotoStore.getState()
const ids = async () => (await photos()).records.map(({ id }) => id)

async function take(): Promise<string> {
  // In latin1 each of these characters is one byte. In UTF-8 "\xff" would take two, and the file
  // would no longer begin with ff d8 ff as a JPEG does.
  writeFileSync(at('view'), '\xff\xd8\xff picture', 'latin1')
  // By the phone's own hand: what the camera has just written is not on the disk yet either.
  await (await import('@/platform/storage/byteFiles')).copyFile('view', 'shot.jpg')
  const { hydrate, capture } = await photos()
  await hydrate(LIN)
  // The run's ids match the stage started in beforeEach. The position is left out, as these tests
  // are about files and records.
  const context = {
    trackId: phone.state.trackId,
    eventId: EVENT,
    stageId: STAGE,
    roadbookVersionId: 'v1',
    nowMs: Date.now(),
    clockOffsetMs: 0,
    lastPoint: null,
    currentIndex: 0,
    odometerM: 0,
  }
  const photo = await stage.untilDone(capture('shot.jpg', null, context))
  await phone.settle()
  return photo?.id ?? ''
}

async function batteryDies(): Promise<void> {
  await phone.losePower()
  await openAgain()
}

async function openAgain(): Promise<void> {
  await phone.launch()
  await stage.enter(LIN)
  // Hydrated for the same user as before: when pictures are looked for, runs of other users are
  // passed over.
  await stage.untilDone((await photos()).hydrate(LIN))
}

beforeEach(async () => {
  await stage.enter(LIN)
  await stage.download(EVENT, STAGE)
  await stage.check()
  await stage.start()
})

test('pictures that were whole when the battery died are there, without consent; deleted ones are not', async () => {
  const first = await take()
  await stage.drive(70)
  const deleted = await take()
  await stage.drive(5)
  const second = await take()
  await (await photos()).remove(deleted, null)
  await stage.drive(33)
  // The id is not kept, because this picture comes too shortly before the power cut to be expected
  // afterwards.
  await take()
  await stage.drive(2)
  await batteryDies()
  expect(await ids()).toEqual([first, second])
  const { records } = await photos()
  // What a record rebuilt from the file alone looks like: ready, but without consent, so nothing
  // is uploaded unasked.
  expect(records[1]).toMatchObject({
    trackId: phone.state.trackId,
    stageId: STAGE,
    consentAt: null,
    status: 'ready',
    localUri: `journey-photos/${phone.state.trackId}/${second}.jpg`,
  })
})

test('a picture that a power cut has emptied is gone, also where the list still knows it', async () => {
  const empty = await take()
  // Empties the file but leaves the record, which isn't uploaded yet and so has to go along with
  // its picture.
  writeFileSync(at(`journey-photos/${phone.state.trackId}/${empty}.jpg`), '')
  await phone.kill()
  await openAgain()
  expect(await ids()).toEqual([])
})

test('a picture stays one, and with its run, when the app is killed while that gets another track', async () => {
  const id = await take()
  // The run itself has not been saved yet.
  const { renameTrack } = await import('../track/runTrack')
  // The run gets another id while the picture stays in the folder of the old one. Afterwards there
  // must be one record, under the id that the run has then.
  renameTrack('track-20260501T020030Z-def456', null)
  await phone.settle()
  await phone.kill()
  await openAgain()
  const { trackId } = phone.state
  expect((await photos()).records).toMatchObject([{ id, trackId }])
})

test('a picture stays one while the track that it was taken on waits for its end', async () => {
  const id = await take()
  // With the server out of reach the end of the track can't be delivered, so it is still pending
  // after the restart, as the length check below confirms.
  devServer().moods.unreachable()
  const { partFromTrack } = await import('@/execution/run/runActions')
  partFromTrack('track-20260501T010000Z-abc123')
  await phone.wait(10_000)
  await phone.kill()
  await openAgain()
  const { pendingJourneyTrackIds, trackId } = phone.state
  expect(pendingJourneyTrackIds).toHaveLength(1)
  // The pending run and the live one are both searched for pictures. An id already in the list is
  // not added again, whichever run it is listed under, so the array must hold exactly one record.
  expect((await photos()).records).toMatchObject([{ id, trackId }])
})
