/*
 * Fills a test phone's document folder with roadbooks, finished runs, photos and drives, then
 * returns its text files keyed by relative path. Roadbooks, runs and photos are written through
 * the app's own save functions, while the drives go through a simulated phone fix by fix. The
 * drives come last because they make the local server unreachable for a time, and the roadbooks
 * and the trip have to be fetched from it before that.
 */
import { readdir, readFile } from 'node:fs/promises'
import { join } from 'node:path'
import { buildPhotoRecord, type JourneyPhoto } from '@/capture/photos/journeyPhoto'
import { savePhotoIndex } from '@/capture/photos/photoFiles'
import { fetchCurrentStageRoadbook } from '@/events/roadbook/roadbookApi'
import { saveDownloadedRoadbook } from '@/events/roadbook/roadbookCache'
import type { RoadbookDocument } from '@/events/roadbook/roadbookDocument'
import { saveJourneys } from '@/explore/journey/journeysFile'
import { createLocalJourney, finishJourney, type LocalJourney, type TrackPoint } from '@/explore/journey/localJourney'
import { saveChoices, saveRoute } from '@/explore/journey/tripsFile'
import { fetchTrip } from '@/explore/trip/tripApi'
import { devServer } from '../test/devServer'
import { Phone } from '../test/phone'
import { documentFolder } from '../test/platform/files'

// A phone at the end of a week in the desert, as the app itself stores it.

const USER = 'user-linyuan'
export const ROADBOOKS = 10
const BOXES = 400
const PARKED_DRIVES = 3
const POINTS_OF_A_DRIVE = 7500
const RUNS = 5
const POINTS_OF_A_RUN = 2000
const PHOTOS = 500

/** The long stage ten times. */
async function storeRoadbooks(token: string): Promise<void> {
  const long = await fetchCurrentStageRoadbook(token, 'event-yadan', 'stage-yadan-4')
  for (let number = 1; number <= ROADBOOKS; number += 1) {
    const stage = { ...long.stage, id: `stage-${number}` } as RoadbookDocument['stage']
    const { items } = await saveDownloadedRoadbook({ ...long, stage }, USER)
    // The figures rest on this size, so a changed demo stage stops the run instead of quietly
    // measuring something else.
    if (items.length !== BOXES) throw new Error(`The long stage has ${items.length} boxes.`)
  }
}

function finishedRun(routeId: string, number: number): LocalJourney {
  // Each run begins a day before the previous one: run 0 started 24 hours ago, run 4 five days
  // ago.
  const startedAt = Date.now() - (number + 1) * 86_400_000
  const points = Array.from({ length: POINTS_OF_A_RUN }, (_, index): TrackPoint => {
    // Latitude grows steadily from 40.5 to just under 40.6, and the sine moves longitude by up to
    // 0.001° to either side, so the track isn't a straight line.
    const place = { lat: 40.5 + index / 20_000, lng: 93.1 + Math.sin(index) / 1000 }
    const sequenceNo = index + 1
    return {
      ...place,
      sequenceNo,
      deviceTime: startedAt + sequenceNo * 1000,
      accuracyM: 4.2,
      speedMps: 5.6,
      isMock: false,
    }
  })
  // The points are put in directly, so the next number is set by hand: the last point has 2000,
  // the next would get 2001.
  const journey = { ...createLocalJourney(routeId, startedAt), points, nextSequenceNo: POINTS_OF_A_RUN + 1 }
  return finishJourney(journey, startedAt + 3_600_000, { early: false, reason: null })
}

async function storeRuns(token: string): Promise<void> {
  const trip = await fetchTrip('route-yadan-sunset', token)
  const runs = Array.from({ length: RUNS }, (_, number) => finishedRun(trip.routeId, number))
  // The newest run becomes the current journey and the other four go in as refused ones.
  const [journey = null, ...earlier] = runs
  await saveJourneys(USER, { trip, journey, server: null, refused: earlier.map((one) => ({ trip, journey: one })) })
  await saveRoute(USER, trip)
  await saveChoices(USER, { lastUploadScope: 'full', layout: 'half' })
}

async function storePhotos(): Promise<void> {
  const lastPoint = { lat: 40.1, lng: 94.2, accuracyM: 4, speedMps: 12, headingDeg: 90 }
  const photos = Array.from({ length: PHOTOS }, (_, index): JourneyPhoto => {
    // 500 photos over ten tracks make 50 for each. The times go back a minute per photo, and the
    // box index starts again at 0 with photo 400.
    const trackId = `track-${index % 10}`
    const stage = { trackId, eventId: 'event-yadan', stageId: `stage-${index % 10}`, roadbookVersionId: 'v1' }
    const nowMs = Date.now() - index * 60_000
    const context = { ...stage, nowMs, clockOffsetMs: 0, lastPoint, currentIndex: index % BOXES, odometerM: index * 90 }
    const id = `photo-${index}`
    const size = { width: 4000, height: 3000 }
    return { ...buildPhotoRecord(id, `journey-photos/${trackId}/${id}.jpg`, context, size), status: 'ready' }
  })
  await savePhotoIndex(USER, photos, [])
}

/** Three drives that were ended, and the last one, which was not. Nothing of them has reached the server. */
async function storeDrives(): Promise<void> {
  const phone = new Phone()
  await phone.switchOn()
  // Set before the first drive starts, so that the points pile up on the phone.
  devServer().moods.unreachable()
  const accessToken = await phone.enter(USER)
  const drive = () => {
    const begun = Date.now()
    // The stamps lie a second apart though the loop doesn't wait: 7500 fixes stand for 2 hours and
    // 5 minutes.
    for (let second = 0; second < POINTS_OF_A_DRIVE; second += 1) phone.fix({ device_time: begun + second * 1000 })
  }
  for (let parked = 0; parked < PARKED_DRIVES; parked += 1) {
    await phone.state.start()
    drive()
    await phone.state.endJourney({ accessToken })
  }
  // This drive is stopped but never passed to endJourney, which sets it apart from the parked
  // ones.
  await phone.state.start()
  drive()
  await phone.state.stop()
  await phone.wait(5000)
  await phone.switchOff()
  // The server is shared with the other steps here, so its mood is put back for whoever uses it
  // next.
  devServer().moods.calm()
}

/** The texts among the phone's files, by their places. */
export async function filesOfFullPhone(): Promise<Record<string, string>> {
  const { accounts } = devServer().state
  const token = accounts.issueTokens(accounts.byId(USER) as never).access_token
  await storeRoadbooks(token)
  await storeRuns(token)
  await storePhotos()
  await storeDrives()
  const names = await readdir(documentFolder, { recursive: true, withFileTypes: true })
  // Pictures are left out, since their bytes can't be read as UTF-8 text.
  const texts = names.filter((entry) => entry.isFile() && !/\.(png|jpe?g|webp|svg)$/.test(entry.name))
  return Object.fromEntries(
    await Promise.all(
      texts.map(async ({ parentPath, name }) => {
        const path = join(parentPath, name)
        // The extra 1 drops the separator after the folder, so the keys are relative paths.
        return [path.slice(documentFolder.length + 1), await readFile(path, 'utf8')] as const
      }),
    ),
  )
}
