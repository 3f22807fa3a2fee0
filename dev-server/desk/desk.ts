import { anewKey, meetServer } from './anew'
import { byId, choice, tell } from './controls'
import { demo, SOON_S } from './demo'
import { Drive } from './drive'
import { drawMap } from './map'
import { messagesPanel } from './messagesPanel'
import { nativeSide } from './nativeSide'
import { nextStep } from './nextStep'
import { phone } from './phone'
import { phoneLink } from './phoneLink'
import { feel } from './phoneSensors'
import { type Fix, Receiver } from './receiver'
import { release, resultsPanel } from './resultsPanel'
import { storyButtons } from './reviewsPanel'
import { network, type ServerState, serverPanel } from './serverPanel'
import { languageKey, type Words, write } from './words'

const WINDS: Words[] = [
  ['北', 'N'],
  ['东北', 'NE'],
  ['东', 'E'],
  ['东南', 'SE'],
  ['南', 'S'],
  ['西南', 'SW'],
  ['西', 'W'],
  ['西北', 'NW'],
]

const route: [number, number][] = await fetch('/dev/stage').then((answer) => answer.json())
const drive = new Drive(route)
const receiver = new Receiver(drive)

const showPace = choice<number>(
  'pace',
  [
    [1, '1×'],
    [2, '2×'],
    [3, '3×'],
  ],
  (pace) => desk.setPace(pace),
)
const showRate = choice<number>(
  'rate',
  [
    [1, ['每秒 1 次', '1 a second']],
    [10, ['每秒 10 次', '10 a second']],
  ],
  (rate) => desk.setRate(rate),
)
const showBattery = choice<number>(
  'battery',
  [
    [1, ['电量 100%', 'Battery 100%']],
    [0.5, '50%'],
    [0.12, '12%'],
  ],
  (level) => desk.setBattery(level),
)
const WRONG_TURN_M = 2000
const wifi = byId<HTMLInputElement>('wifi')
const charger = byId<HTMLInputElement>('charger')
const signal = byId<HTMLInputElement>('signal')
const noise = byId<HTMLInputElement>('noise')
const app = phone()
let batteryLevel = 1
const link = phoneLink()

/** For tests, as `window.ranvikDesk`. The app itself uses position, sensors and network alone. */
const desk = {
  ...nativeSide(receiver),
  /** Battery, compass, barometer and tilt. */
  sensors: () => feel(drive, { level: batteryLevel, charging: charger.checked }),
  isOnline: network.isOnline,
  isOnWifi: () => wifi.checked,
  onNetworkReturn: network.onReturn,
  connect: link.connect,
  onSignIn: link.onSignIn,
  /** Every fix that was delivered, oldest first. */
  log: receiver.log as readonly Fix[],

  start() {
    if (drive.finished) drive.place(0)
    drive.running = true
  },
  /** The car brakes to a stop; fixes go on. */
  pause() {
    drive.running = false
  },
  /** Back to the start, standing. */
  restart() {
    drive.running = false
    desk.place(0)
  },
  /** Puts the car somewhere on the route, in metres from the start. */
  place: (metres: number) => drive.place(metres),
  /** The car leaves the route, and comes back to it after twice so many metres. */
  turnWrong: (metres: number) => drive.turnWrong(metres),
  /** Metres from the start, speed in m/s, and whether the end is reached. */
  car: () => ({ metres: drive.metres, speed: drive.speed, finished: drive.finished, length: drive.length }),

  setRate(fixesPerSecond: number) {
    receiver.setRate(fixesPerSecond)
    showRate(fixesPerSecond)
  },
  /** How much faster than real time; 3 is the most that an odometer still believes. */
  setPace(pace: number) {
    receiver.catchUp()
    receiver.pace = pace
    showPace(pace)
  },
  /** Without a signal no fixes come, and the car drives on. */
  setSignal(on: boolean) {
    receiver.signal = signal.checked = on
    byId('gps-sign').classList.toggle('off', !on)
  },
  setNoise(on: boolean) {
    receiver.noisy = noise.checked = on
  },
  /** From 0 to 1. */
  setBattery(level: number) {
    batteryLevel = level
    showBattery(level)
  },

  /** The signed-in driver is on the demo stage, without the ways to its start; the car stands there. */
  beginStage() {
    toStart()
    void link.lead().then((lead) => lead.beginStage())
  },

  reloadApp: app.reload,
  /** Ends the app without a word, as the system does; `openApp()` or `openApp('/level')` starts it again. */
  killApp: app.kill,
  openApp: app.open,
}
declare global {
  interface Window {
    ranvikDesk: typeof desk
  }
}
window.ranvikDesk = desk

showPace(1)
showRate(1)
showBattery(batteryLevel)
signal.addEventListener('change', () => desk.setSignal(signal.checked))
noise.addEventListener('change', () => desk.setNoise(noise.checked))

// After a reload of the desk the car is where it was, as it is for the phone.
const PLACE = 'ranvik-desk-place'
drive.place(Number(sessionStorage.getItem(PLACE)))
addEventListener('pagehide', () => sessionStorage.setItem(PLACE, String(drive.metres)))

/** The phone feels at once that the car is elsewhere: what begins now begins there. */
function toStart(): void {
  desk.restart()
  receiver.deliver()
}

const keys = demo({ link, app, toStart, start: desk.start })

function go(): void {
  if (drive.finished) void keys.restart(desk.start)
  else if (drive.running && drive.stop !== null) drive.driveOn()
  else if (drive.running) desk.pause()
  else desk.start()
}

const press = (id: string, work: () => unknown) => byId(id).addEventListener('click', () => void work())
press('go', go)
press('restart', () => keys.restart(toStart))
press('turn-wrong', () => desk.turnWrong(WRONG_TURN_M))
press('begin-stage', keys.drive)
press('start-soon', startSoon)
press('publish', () => server?.run && release(server.run.stage, 'final'))
press('organizer-ends', () => tell('POST', 'tracks/end?by=organizer'))
press('other-phone', () => tell('POST', 'tracks/end?by=other-phone'))
anewKey(toStart)
languageKey(byId('language'))

/** Null while the server doesn't answer; not known yet at first. */
let server: ServerState | null | undefined

function showServer(state: ServerState | null): void {
  server = state
  const run = state?.run?.state
  byId<HTMLButtonElement>('publish').disabled = run !== 'arrived'
  for (const id of ['organizer-ends', 'other-phone']) byId<HTMLButtonElement>(id).disabled = run !== 'open'
  drive.stops = state?.stops.map(({ metres }) => metres) ?? []
  if (state) void meetServer(state.server, toStart)
}

const NOTICE_MS = 8000
/** What a press did, where the phone alone doesn't tell. */
let notice: { say: Words; isOver: () => boolean } | null = null

function note(say: Words, isDone = () => false, lastsMs = NOTICE_MS): void {
  const until = Date.now() + lastsMs
  notice = { say, isOver: () => isDone() || Date.now() > until }
}

function placeByHand(metres: number): void {
  desk.place(metres)
  const km = (metres / 1000).toFixed(1)
  note([`车移到了 ${km} 公里处，中间的路没有开过。`, `The car is at ${km} km now, and hasn't driven the way there.`])
}

async function startSoon(): Promise<void> {
  const say: Words = ['先在手机上点“开始检查”。', 'First press 开始检查 (begin the check) on the phone.']
  // Another key would take the phone from its start.
  if (await keys.startSoon()) note(say, () => receiver.isHeard, SOON_S * 1000)
}

function showNextStep(): void {
  if (notice?.isOver()) notice = null
  const next = nextStep({
    isServerGone: server === null,
    isAppClosed: app.isClosed(),
    isAppAwaited: link.isAwaited(),
    isHeard: receiver.isHeard,
    run: server?.run?.state ?? 'none',
    car: drive.finished ? 'finished' : drive.running ? 'driving' : 'standing',
    isFast: receiver.pace > 1,
    stop: server?.stops.find(({ metres }) => metres === drive.stop)?.name ?? null,
  })
  write(byId('next-step'), notice?.say ?? next.say)
  byId('next-step').classList.toggle('urgent', !notice && next.isUrgent === true)
  for (const id of ['begin-stage', 'go', 'publish']) byId(id).classList.toggle('main', id === next.key)
}

const moveCar = drawMap(byId<SVGSVGElement>('map'), drive, placeByHand)
byId('length').textContent = (drive.length / 1000).toFixed(1)

/** Writes only what has changed, or the browser lays the page out again each time. */
function show(id: string, text: string): void {
  const element = byId(id)
  if (element.textContent !== text) element.textContent = text
}

const timeOfDay = new Intl.DateTimeFormat('zh-CN', { hour: '2-digit', minute: '2-digit' })

/** On this map the car takes seconds from one pixel to the next. */
const DRAWS_PER_SECOND = 10

function goLabel(): Words {
  if (drive.finished) return ['再开一次', 'Drive again']
  if (drive.running && drive.stop === null) return ['停车', 'Stop']
  return drive.metres > 0 ? ['继续', 'Drive on'] : ['出发', 'Drive']
}

function draw(): void {
  receiver.catchUp()
  moveCar()
  showNextStep()
  const { heading } = drive.here()
  show('speed', String(Math.round(drive.speed * 3.6)))
  show('heading', `${Math.round(heading) % 360}°`)
  write(byId('wind'), WINDS[Math.round(heading / 45) % 8] ?? ['', ''])
  show('distance', (drive.metres / 1000).toFixed(1))
  write(byId('go'), goLabel())
  show('clock', timeOfDay.format(Date.now()))
}
draw()
setInterval(draw, 1000 / DRAWS_PER_SECOND)
serverPanel(keys.signIn, showServer)
resultsPanel()
messagesPanel()
storyButtons()
// The app looks for the desk when it starts, so it comes last.
app.open()
