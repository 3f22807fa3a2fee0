/*
 * Fills an app's storage through its own stores and network calls, then reads it back as one plain
 * object. liveADay is the way in and runs the steps in a fixed order, since later ones build on
 * what earlier ones leave: the signed-in user, the running track, the loaded trip. The steps share
 * the dev server's moods, which they switch between reachable and unreachable so that some work is
 * sent and some stays waiting on the phone. whatIsThere enters as the same user with the server
 * unreachable and gathers what the stores and files give back.
 */
import { writeFileSync } from 'node:fs'
import { LINYUAN } from './accounts'
import { devServer } from './devServer'
import type { ExplorePhone } from './explorePhone'
import type { Phone } from './phone'
import * as disk from './platform/files'
import type { StagePhone } from './stagePhone'

// A phone that somebody has used for a day: each of the app's files has something in it.

export const USER = 'user-linyuan'
const EVENT = 'event-yadan'
/**
 * The first stage is finished without network, the second stays open. The const tuple lets
 * STAGES[0] and STAGES[1] be read without an undefined case.
 */
const STAGES = ['stage-yadan-1', 'stage-yadan-2'] as const
const ROUTE = 'route-yadan-sunset'
/**
 * The edit kept in writeAndChoose carries the same version 3, and whatIsThere looks up the edit by
 * this id.
 */
const STORY = { id: 'story-1', version: 3, status: 'ready', blocks: [] }

/**
 * The three handles have to belong to one phone: a step may drive through stage and then read the
 * track from phone.
 */
export interface UsedPhone {
  phone: Phone
  stage: StagePhone
  explore: ExplorePhone
}

/**
 * These imports run at each call, not when the module loads. After a module reset they give the
 * store of the app now running, where a static import would hold on to the old one.
 */
const photoStore = async () => (await import('@/capture/photos/photoStore')).usePhotoStore
const explorePhotoStore = async () => (await import('@/explore/photos/explorePhotoStore')).useExplorePhotoStore
const toolsStore = async () => (await import('@/tools/toolsStore')).useToolsStore
const tutorialStore = async () => (await import('@/support/tutorials/tutorialStore')).useTutorialStore
const authStore = async () => (await import('@/session/authStore')).useAuthStore

/**
 * With latin1 each character becomes one byte; UTF-8 would turn \xff into two. The bare name is
 * returned, not the path that disk.at makes of it.
 */
function picture(name: string): string {
  writeFileSync(disk.at(name), '\xff\xd8\xff picture', 'latin1')
  return name
}

async function signIn({ stage }: UsedPhone): Promise<void> {
  const auth = await authStore()
  await stage.untilDone(auth.getState().login({ identity: LINYUAN, password: 'ranvik-demo' }))
  await stage.enter(USER)
}

/** One stage that waits for the network, with a point that the server refused, and one that is being driven. */
async function driveStages({ phone, stage }: UsedPhone): Promise<void> {
  const { moods, state } = devServer()
  for (const stageId of STAGES) {
    const roadbook = state.events.roadbooks.get(EVENT, stageId)
    // Shortened on the server before the download, so the phone gets a roadbook of at most three
    // boxes.
    if (roadbook) roadbook.boxes = roadbook.boxes.slice(0, 3)
    await stage.download(EVENT, stageId)
  }
  const { loadStageTasks, selectStage } = stage.workbench.getState()
  await stage.untilDone(loadStageTasks(stage.accessToken, EVENT))
  selectStage(STAGES[0])
  await stage.check()
  await stage.start()
  await stage.drive(3)
  stage.pass(2)
  // One refusal, used up by the flush that follows, so the points of the first drive have to be
  // queued by then.
  moods.refuse(410, { path: '/points', times: 1 })
  await stage.untilDone(phone.state.flushQueue())
  // From here on the rest of the first stage, its finish and the whole second stage happen without
  // a server. It stays so until writeAndChoose calms the moods.
  moods.unreachable()
  await stage.drive(4)
  stage.pass(3)
  await stage.finish()
  // This stage is not finished here, so takePhotos still finds its track in phone.state.trackId.
  selectStage(STAGES[1])
  await stage.check()
  await stage.start()
  await stage.drive(5)
  stage.pass(1)
  stage.run.calibrateTotal(1500)
}

async function takePhotos({ phone }: UsedPhone): Promise<void> {
  const photos = await photoStore()
  await photos.getState().hydrate(USER)
  await photos.getState().capture(
    picture('camera.jpg'),
    { width: 2000, height: 1500 },
    {
      trackId: phone.state.trackId,
      eventId: EVENT,
      stageId: STAGES[1],
      roadbookVersionId: 'v1',
      nowMs: Date.now(),
      clockOffsetMs: 0,
      lastPoint: { lat: 40.5, lng: 93.1, accuracyM: 4, speedMps: 0, headingDeg: null },
      currentIndex: 6,
      odometerM: 8210,
    },
  )
  // The same file name is written anew for this capture, so it doesn't matter what the first one
  // did with its picture. This photo has no position, unlike the one above.
  const explorePhotos = await explorePhotoStore()
  await explorePhotos.getState().hydrate(USER)
  const route = { id: ROUTE, activityId: 'activity', name: '落日线', points: [] }
  await explorePhotos
    .getState()
    .capture({ rawUri: picture('camera.jpg'), size: { width: 2000, height: 1500 }, route, fix: null })
  const { recordDeviceEvent } = await import('@/capture/deviceEvents')
  recordDeviceEvent(phone.state.trackId, 'app_background', { battery: 40 })
}

async function goOnTrip({ stage, explore }: UsedPhone): Promise<void> {
  const { moods } = devServer()
  moods.calm()
  const { fetchTrip } = await import('@/explore/trip/tripApi')
  const whole = await stage.untilDone(fetchTrip(ROUTE, stage.accessToken))
  // Points without a task are dropped before the cut to two, so the task handed in below belongs
  // to a point that has one.
  const points = whole.points.filter(({ task }) => task !== null).slice(0, 2)
  const trip = { ...whole, points, line: whole.line.slice(0, 9) }
  await explore.enter(USER)
  await explore.state.cacheTrip(trip)
  explore.state.setLayout('book')
  explore.state.start(trip)
  await explore.drive(3)
  // What the first drive left is sent while the server still answers; the ten steps after it, the
  // photo, the check-in and the task come after the network is gone.
  await explore.flush()
  moods.unreachable()
  await explore.drive(10)
  const pointKey = trip.points[0]?.pointKey ?? ''
  const photo = { kind: 'task', pointKey, localUri: picture('trip.jpg'), lat: 40.5, lng: 93.1 } as const
  // The photo is added first because the task refers to it by the id that addMedia returns.
  const mediaClientIds = [explore.state.addMedia(photo) ?? '']
  explore.state.checkin({ pointKey, source: 'auto' })
  explore.state.submitTask({ pointKey, mediaClientIds })
  explore.state.pause()
}

async function writeAndChoose({ stage }: UsedPhone): Promise<void> {
  const { accessToken } = stage
  // driveStages left the server unreachable, and the tutorials and the activities below are
  // fetched from it.
  devServer().moods.calm()
  const { keptEdit } = await import('@/stories/story/keptEdit')
  const edit = { version: 3, before: [], blocks: [{ id: 'b1', type: 'text', text: '出发' }], unconfirmed: [] }
  // The edit and the story are cut down to a few fields; the cast to never lets them pass the full
  // types.
  await keptEdit(USER, STORY.id).save({ edit, story: STORY } as never)
  const { emptyDraft } = await import('@/stories/contributions/routeDraft')
  const { writeDraft } = await import('@/stories/contributions/draftFile')
  await writeDraft(USER, { ...emptyDraft(), name: '沙海环线', highlights: ['落日'] })
  const tools = await toolsStore()
  await tools.getState().hydrate()
  tools.getState().setCapTarget(123)
  // The function ignores the list it could be given, so the result is this one control whatever
  // was there before.
  tools.getState().setControls(() => [{ id: 'c1', name: 'TC1', targetAt: 1, driveMs: 60_000, actualAt: null }])
  const tutorials = await tutorialStore()
  await stage.untilDone(tutorials.getState().load({ accessToken, userId: USER }))
  tutorials.getState().dismissBanner()
  await (await import('@/consent/privacyConsent')).saveConsent()
  await (await import('@/stories/prompt/storyPrompt')).storyPromptDismissals.mark(STORY.id)
  ;(await import('@/ui/theme')).saveAppearancePreference('dark')
  const trips = await import('@/discover/trips/myExploreActivities')
  // A fetch that yields nothing is saved as an empty list.
  await trips.saveCachedExploreTrips(USER, (await stage.untilDone(trips.fetchMyExploreActivities(accessToken))) ?? [])
}

/** What was over before: a trip of which nothing was to be sent, and a stage that was ended early. */
async function rememberEarlierRuns({ explore }: UsedPhone): Promise<void> {
  const { trip, journey } = explore.state
  const earlier = { clientJourneyId: 'earlier', uploadScope: 'none', status: 'finished' } as const
  const { keepPrivate } = await import('@/explore/journey/privateJourneys')
  // The values of earlier are spread last, so they replace the id, scope and status of the current
  // journey in a copy, and the store's own journey stays as it is. Without a journey, null is
  // passed on.
  await keepPrivate(USER, trip, journey && { ...journey, ...earlier })
  const { stageEnds } = await import('@/execution/finish/confirmedEnd')
  await stageEnds.keep({ run: 'earlier', note: { early: true, reason: 'vehicle' }, at: Date.now() })
}

/**
 * Driving comes before the photos, which need its track, and the trip before the earlier runs,
 * which copy its journey.
 */
export async function liveADay(used: UsedPhone): Promise<void> {
  await signIn(used)
  await driveStages(used)
  await takePhotos(used)
  await writeAndChoose(used)
  await goOnTrip(used)
  await rememberEarlierRuns(used)
  await used.phone.wait(5000)
}

/** What the user finds after a start of the app without network. */
export async function whatIsThere({ phone, stage, explore }: UsedPhone) {
  // Set before anything is loaded, so an answer from the server can't stand in for something the
  // phone has lost.
  devServer().moods.unreachable()
  const session = await (await import('@/session/sessionStorage')).loadStoredSession()
  await stage.enter(USER)
  await explore.enter(USER)
  const [photos, explorePhotos, tools, tutorials] = await Promise.all([
    photoStore(),
    explorePhotoStore(),
    toolsStore(),
    tutorialStore(),
  ])
  // The records are read from these stores further down, so both have to be hydrated first.
  await Promise.all([photos, explorePhotos].map((store) => store.getState().hydrate(USER)))
  await tools.getState().hydrate()
  await stage.untilDone(tutorials.getState().load({ accessToken: null, userId: USER }))
  const { loadOfflineVault } = await import('@/capture/vault/vaultFile')
  const { keptEdit } = await import('@/stories/story/keptEdit')
  const { readDraft } = await import('@/stories/contributions/draftFile')
  const { loadCachedExploreTrips } = await import('@/discover/trips/myExploreActivities')
  // getState gives the state of that moment, so these reads come after the loading above. Taken
  // earlier, they would show the stores before their files were read.
  const { execution, odometer, nodePassQueue } = stage.run
  const { events, stageTasksByEvent, stageRoadbookCache, selectedStageId } = stage.workbench.getState()
  const { trip, journey, server, prepared, layout, lastUploadScope } = explore.state
  // Renamed because trip already stands for the explore trip here.
  const { trip: tripmaster, tripLayouts, regularity, controls, capTargetDeg } = tools.getState()
  // Picks data fields by name and leaves out the stores' functions, so the result can be compared
  // as plain values. A new persisted field shows up here only once it is added by hand.
  return {
    session,
    tracks: phone.state.collectUnsentJourneys(),
    vault: await loadOfflineVault(),
    run: { execution, odometer, nodePassQueue },
    workbench: { events, stageTasksByEvent, stageRoadbookCache, selectedStageId },
    photos: photos.getState().records,
    explorePhotos: explorePhotos.getState().records,
    trips: { trip, journey, server, prepared, layout, lastUploadScope },
    privateTrips: await (await import('@/explore/journey/privateJourneys')).loadPrivate(USER),
    end: await (await import('@/execution/finish/confirmedEnd')).stageEnds.leftOf('earlier'),
    tools: { tripmaster, tripLayouts, regularity, controls, capTargetDeg },
    tutorials: { list: tutorials.getState().list, flags: tutorials.getState().flags },
    story: await keptEdit(USER, STORY.id).load(),
    draft: await readDraft(USER),
    activities: await loadCachedExploreTrips(USER),
    consent: await (await import('@/consent/privacyConsent')).loadConsent(),
    dismissed: await (await import('@/stories/prompt/storyPrompt')).storyPromptDismissals.load(),
    appearance: (await import('@/ui/theme')).loadAppearancePreference(),
  }
}
