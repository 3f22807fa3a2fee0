import type { LocationOrigin } from '@/capture/sources/systemGnss'
import { LastFix } from '@/execution/setReadings'
import { onAppStateChange } from '@/platform/appState'
import { phoneStart as clockStart, phoneNow as now } from '@/platform/clock'
import type { LocationReading } from '@/platform/sensors/location'
import type { Acceleration } from '@/platform/sensors/motionSensors'
import { readTextNow, writeTextNow } from '@/platform/storage/files'
import { jsonFile } from '@/platform/storage/jsonFile'
import { untilSaved } from '@/platform/storage/unsaved'
import { create } from '@/platform/store'
import { correctedNow, isClockCorrected, isClockSetSince, useClockStore } from './clock/clockStore'
import { EMPTY_HEADING, type HeadingState, stepHeading } from './heading/heading'
import { advanceRegularity, type RegularityState } from './regularity/regularity'
import { NO_PATH, positionAge, type SectionPath, stepPath } from './regularity/sectionPath'
import { hasUncorrected, moveUncorrected } from './stamps'
import type { TimeControl } from './timeCards/timeCards'
import { type ToolLocation, toLocation } from './toolLocation'
import { EMPTY_SNAPSHOT, type KeptTools, parseSnapshot, type ToolsSnapshot, toSnapshot } from './toolsSnapshot'
import type { TripLayouts } from './tripmaster/tripLayouts'
import { applyTripSample, type TripmasterState } from './tripmaster/tripmaster'

interface ToolsState extends KeptTools {
  hydrated: boolean
  location: ToolLocation | null
  heading: HeadingState
  path: SectionPath
  hydrate(): Promise<void>
  /**
   * What was stamped before the clock was right moves along when somebody sets the phone's clock, and for the last time
   * with the first correction, so that the time since then stays what it is.
   */
  correctStamps(): void
  onLocation(position: LocationReading, origin?: LocationOrigin): void
  updateTrip(update: (trip: TripmasterState) => TripmasterState): void
  setTripLayouts(layouts: TripLayouts): void
  updateRegularity(update: (regularity: RegularityState) => RegularityState): void
  setControls(update: (controls: TimeControl[]) => TimeControl[]): void
  setCapTarget(deg: number | null): void
  setInclineZero(zero: Acceleration | null): void
  setSeaLevel(hpa: number | null): void
  markPanelSeen(): void
}

const SAVE_AFTER_MS = 2000

/** The last fix, by which the tripmaster knows how far the car was when something was set. */
export const lastTripFix = new LastFix()

const file = jsonFile('ranvik-tools.json', parseSnapshot, { hasLog: true })

/** What the driver has set last. It is written within the tap, so that no kill comes before it. */
const JUST_SET = 'ranvik-tools-just-set.json'

/** How often was saved, counted through all runs of the app. */
let saves = 0

const textNow = () => JSON.stringify(toSnapshot(useToolsStore.getState(), ++saves))

function readJustSet(): ToolsSnapshot | null {
  try {
    return parseSnapshot(JSON.parse(readTextNow(JUST_SET) ?? 'null'))
  } catch {
    // The write was cut off in the middle: the other file has the state before.
    return null
  }
}

async function loadLatest(): Promise<ToolsSnapshot> {
  const stored = (await file.load()) ?? EMPTY_SNAPSHOT
  const justSet = readJustSet()
  return justSet && justSet.saves > stored.saves ? justSet : stored
}

type Change = (tools: KeptTools) => Partial<KeptTools>

/** Changes that were made before the stored state was read, and are made again on it. */
let early: Change[] = []
let reading: Promise<void> | null = null
let saveTimer: ReturnType<typeof setTimeout> | null = null
/** The phone's clock as the uncorrected stamps know it. */
let phoneStart = clockStart()

/** Whether a write waits for the one before it. It takes everything that is there when its turn comes. */
let isQueued = false

const saving = untilSaved()

/** Writes what is unsaved. */
function save(): void {
  if (saveTimer === null) return
  clearTimeout(saveTimer)
  saveTimer = null
  if (isQueued) return
  isQueued = true
  const build = () => {
    isQueued = false
    return textNow()
  }
  void saving.save(() => file.saveText(build))
}

function scheduleSave(): void {
  saveTimer ??= setTimeout(save, SAVE_AFTER_MS)
}

interface Step {
  deviceTime: number
  /** Along the section's own path, not calibrated. */
  movedM: number
  isUncorrected: boolean
}

/** Moves tripmaster and regularity section on by one position. */
function drive({ lat, lng, accuracyM, speedMps, at }: ToolLocation, { deviceTime, movedM, isUncorrected }: Step) {
  const sample = { lat, lng, accuracyM, speedMps, deviceTime }
  lastTripFix.see(sample)
  return (tools: Pick<KeptTools, 'trip' | 'regularity'>) => {
    const trip = applyTripSample(tools.trip, sample, at)
    const begins = tools.trip.startedAt === null
    return {
      trip: begins && isUncorrected ? { ...trip, startsUncorrected: true as const } : trip,
      regularity: advanceRegularity(tools.regularity, movedM * tools.trip.factor, at),
      isNews: begins || movedM !== 0,
    }
  }
}

export const useToolsStore = create<ToolsState>((set, get) => {
  const { v: _, saves: __, ...nothing } = EMPTY_SNAPSHOT

  function apply(make: Change): void {
    set(make(get()))
    if (!get().hydrated) {
      early.push(make)
      return
    }
    try {
      writeTextNow(JUST_SET, textNow())
    } catch {
      // Without room on the phone, the file tries as well.
    }
    scheduleSave()
    save()
  }

  /**
   * Saved at once: a total set at a board, a start, a stamped control, nobody can do these again. What is driven has two
   * seconds.
   */
  function change(make: Change): void {
    get().correctStamps()
    apply(make)
  }

  async function read(): Promise<void> {
    const { v: _, saves: known, ...stored } = await loadLatest()
    saves = known
    const tools: KeptTools = stored
    for (const make of early) Object.assign(tools, make(tools))
    set({ ...tools, hydrated: true })
    if (early.length > 0) scheduleSave()
    early = []
    save()
    get().correctStamps()
  }

  return {
    ...nothing,
    hydrated: false,
    location: null,
    heading: EMPTY_HEADING,
    path: NO_PATH,

    hydrate() {
      reading ??= read()
      return reading
    },

    correctStamps() {
      const isSet = isClockSetSince(phoneStart)
      const setByMs = isSet ? clockStart() - phoneStart : 0
      phoneStart += setByMs
      const isCorrected = isClockCorrected()
      if (!(isSet || isCorrected) || !hasUncorrected(get())) return
      const byMs = setByMs - (isCorrected ? now() - correctedNow() : 0)
      apply((tools) => moveUncorrected(tools, byMs, isCorrected))
    },

    onLocation(position, origin = 'fused') {
      get().correctStamps()
      const location = toLocation(position, origin, correctedNow())
      const deviceTime = position.timestamp
      const madeAt = location.at - positionAge(deviceTime, [now(), location.at])
      const { path, movedM } = stepPath(get().path, location, { deviceTime, madeAt })
      const { headingDeg, speedMps, at } = location
      const heading = stepHeading(get().heading, { gpsDeg: headingDeg, speedMps, at })
      const step = drive(location, { deviceTime, movedM, isUncorrected: !isClockCorrected() })
      const { isNews, ...driven } = step(get())
      set({ location, heading, path, ...driven })
      if (!get().hydrated) {
        early.push((tools) => {
          const { trip, regularity } = step(tools)
          return { trip, regularity }
        })
      } else if (isNews) scheduleSave()
    },

    setTripLayouts: (tripLayouts) => change(() => ({ tripLayouts })),
    updateTrip: (update) => change(({ trip }) => ({ trip: update(trip) })),
    updateRegularity: (update) => change(({ regularity }) => ({ regularity: update(regularity) })),
    setControls: (update) => change(({ controls }) => ({ controls: update(controls) })),
    setCapTarget: (capTargetDeg) => change(() => ({ capTargetDeg })),
    setInclineZero: (inclineZero) => change(() => ({ inclineZero })),
    setSeaLevel: (seaLevelHpa) => change(() => ({ seaLevelHpa })),
    markPanelSeen: () => get().panelSeen || change(() => ({ panelSeen: true })),
  }
})

useClockStore.subscribe(() => useToolsStore.getState().correctStamps())
onAppStateChange((state) => state !== 'active' && save())
