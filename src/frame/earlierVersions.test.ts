import { existsSync, mkdirSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { expect, test, vi } from 'vitest'
import { version } from '../../package.json'
import { devServer, takeMistakes } from '../../test/devServer'
import { ExplorePhone } from '../../test/explorePhone'
import { freshPhone } from '../../test/phone'
import { at, documentFolder } from '../../test/platform/files'
import { secrets } from '../../test/platform/secureStore'
import { StagePhone } from '../../test/stagePhone'
import { liveADay, USER, whatIsThere } from '../../test/usedPhone'

// What a released version has left on phones, as its own code wrote it. Each later one finds all of it. 1.18.0 has two
// records: its later builds keep some things in files of their own, and some that the first ones didn't keep.

const RELEASED = 'test/released'
const own = `${RELEASED}/${version}.json`
const FIRST = '1.18.0.json'

vi.mock('@/platform/pictures/jpeg', () => ({ encodeJpeg: async (place: string) => ({ place, width: 1, height: 1 }) }))

const phone = freshPhone()
const used = { phone, stage: new StagePhone(phone), explore: new ExplorePhone(phone) }

type Found = Awaited<ReturnType<typeof whatIsThere>>

interface Kept {
  files: Record<string, string>
  secrets: Record<string, string>
}

const namesBelow = (folder: string): string[] =>
  readdirSync(join(documentFolder, folder), { withFileTypes: true })
    .map((entry) => [entry, join(folder, entry.name)] as const)
    .flatMap(([entry, path]) => (entry.isDirectory() ? namesBelow(path) : [path]))

const isText = (name: string) => !/\.(jpg|png|svg)$/.test(name)

function readPhone(): Kept {
  const names = namesBelow('').filter((name) => isText(name) && !/-copy-\d/.test(name))
  return {
    files: Object.fromEntries(names.map((name) => [name, readFileSync(at(name), 'utf8')])),
    secrets: Object.fromEntries(secrets),
  }
}

function fillPhone({ files, secrets: kept }: Kept): void {
  secrets.clear()
  for (const [key, value] of Object.entries(kept)) secrets.set(key, value)
  // Pictures are not kept with the texts that name them.
  const pictures = Object.values(files).flatMap((text) => text.match(/[\w-]+-photos\/[\w/-]+\.jpg/g) ?? [])
  for (const [name, text] of [...Object.entries(files), ...pictures.map((picture) => [picture, 'picture'] as const)]) {
    mkdirSync(dirname(at(name)), { recursive: true })
    writeFileSync(at(name), text)
  }
}

/** Optional in their records: whoever reads them knows that they may be missing. Anything else needs a default. */
const OPTIONAL = ['wayOffsetsM', 'setAt', 'countsFromIndex', 'placeBefore']

/** The names that records of today have and those have not. Of a list, the first entry stands for all. */
function lacks(today: unknown, found: unknown, path = ''): string[] {
  if (Array.isArray(today) && Array.isArray(found)) return lacks(today[0], found[0], `${path}[]`)
  if (typeof today !== 'object' || today === null || typeof found !== 'object' || found === null) return []
  return Object.entries(today).flatMap(([name, value]) => {
    if (OPTIONAL.includes(name)) return []
    const other = (found as Record<string, unknown>)[name]
    return other === undefined ? [`${path}.${name}`] : lacks(value, other, `${path}.${name}`)
  })
}

/** What the user would miss first. */
const countsOf = ({ session, tracks, vault, run, photos, explorePhotos, trips, ...rest }: Found) => ({
  user: session?.user.id,
  points: tracks.map(({ points }) => points.length),
  refusedPoints: vault.owners.flatMap(({ journeys }) => journeys.map(({ points }) => points.length)),
  run: run.execution.status,
  metres: Math.round(run.odometer.rawTraveledM - run.odometer.totalOffsetM),
  passes: [run.nodePassQueue, ...run.nodePassQueue.parked].map(({ pending }) => pending.length),
  roadbooks: Object.keys(rest.workbench.stageRoadbookCache).length,
  photos: [photos.length, explorePhotos.length],
  trip: [trips.journey?.status, trips.journey?.points.length, trips.journey?.checkins.length],
  routes: Object.keys(trips.prepared).length,
  texts: [rest.story?.edit.blocks.length, rest.draft?.name],
  tools: [rest.tools.capTargetDeg, rest.tools.controls.length],
  choices: [rest.consent?.version, rest.dismissed, rest.appearance],
})

const keptSinceFirst = ({ privateTrips, end }: Found) => ({
  trips: privateTrips.map(({ trip, journey }) => [trip.points.length, journey.points.length]),
  end: end?.note,
})

/**
 * The evening after that: the network is back, and the stage ends. Gives the points of each track that is over then, and
 * those of the trip that had waited.
 */
async function sendAll() {
  const { state, moods } = devServer()
  const { stage, explore } = used
  moods.calm()
  // It knows the trip since that began.
  const { clientJourneyId: clientId = '', routeId = '' } = explore.state.journey ?? {}
  const startedAt = new Date().toISOString()
  const trip = state.journeys.start(USER, { clientId, routeId, uploadScope: 'full', startedAt })
  await stage.resume()
  await stage.finish()
  await stage.sync()
  await explore.flush()
  const tracks = state.tracks.list().filter(({ finished }) => finished)
  return { tracks: tracks.map(({ points }) => points.length).sort(), trip: trip.points.size }
}

test('what each released version has left is found by this one', async () => {
  await liveADay(used)
  if (!existsSync(own) && process.env.KEEP) writeFileSync(own, `${JSON.stringify(readPhone(), null, 2)}\n`)
  // Once for each release, with the code that is released.
  expect(existsSync(own), `KEEP=1 npx vitest run src/frame/earlierVersions.test.ts writes ${own}`).toBe(true)
  await phone.restart()
  const today = await whatIsThere(used)
  for (const name of readdirSync(RELEASED)) {
    await phone.switchOff()
    devServer().state.reset()
    for (const file of readdirSync(documentFolder)) rmSync(at(file), { recursive: true })
    fillPhone(JSON.parse(readFileSync(`${RELEASED}/${name}`, 'utf8')))
    await phone.switchOn()
    await phone.wait(60_000)
    const found = await whatIsThere(used)
    expect(lacks(today, found), name).toEqual([])
    expect(countsOf(found), name).toEqual(countsOf(today))
    if (name !== FIRST) expect(keptSinceFirst(found), name).toEqual(keptSinceFirst(today))
    expect(namesBelow('').filter((path) => path.includes('.damaged'))).toEqual([])
    expect(await sendAll(), name).toEqual({ tracks: [4, 5], trip: 10 })
    // Its trip has a task where the server's route has none by now.
    if (name === FIRST) expect(takeMistakes()).toEqual([expect.stringContaining('this point has no task')])
  }
})
