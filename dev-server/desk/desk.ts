import { byId, choice, tell } from './controls'
import { Drive } from './drive'
import { drawMap } from './map'
import { messagesPanel } from './messagesPanel'
import { nativeSide } from './nativeSide'
import { phone } from './phone'
import { feel } from './phoneSensors'
import { type Fix, Receiver } from './receiver'
import { resultsPanel } from './resultsPanel'
import { storyButtons } from './reviewsPanel'
import { network, serverPanel } from './serverPanel'

const WINDS = ['北', '东北', '东', '东南', '南', '西南', '西', '西北']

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
    [1, '每秒 1 次'],
    [10, '每秒 10 次'],
  ],
  (rate) => desk.setRate(rate),
)
const showBattery = choice<number>(
  'battery',
  [
    [1, '电量 100%'],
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
/** The running app's ways to its capture tab: it isn't loaded anew, so a recording goes on. */
const captureOpeners = new Set<() => void>()
const stageBeginners = new Set<() => void>()

/** For tests, as `window.ranvikDesk`. The app itself uses position, sensors and network alone. */
const desk = {
  ...nativeSide(receiver),
  /** Battery, compass, barometer and tilt. */
  sensors: () => feel(drive, { level: batteryLevel, charging: charger.checked }),
  isOnline: network.isOnline,
  isOnWifi: () => wifi.checked,
  onNetworkReturn: network.onReturn,
  onOpenCapture(open: () => void) {
    captureOpeners.add(open)
    return () => captureOpeners.delete(open)
  },
  onBeginStage(begin: () => void) {
    stageBeginners.add(begin)
    return () => stageBeginners.delete(begin)
  },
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
    drive.place(0)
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

  /** The app drives the demo stage without the ways to its start. */
  beginStage() {
    for (const begin of stageBeginners) begin()
  },
  /** The organiser moves the demo stage's start. */
  startIn: (seconds: number) => tell('PUT', 'start', { stage: 'stage-yadan-1', in_s: seconds }),
  /** What the server tells the app with its next points. */
  endStage: (by: 'organizer' | 'other-phone') => tell('POST', `tracks/end?by=${by}`),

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
byId('go').addEventListener('click', () => (drive.running && !drive.finished ? desk.pause() : desk.start()))
byId('restart').addEventListener('click', desk.restart)
byId('turn-wrong').addEventListener('click', () => desk.turnWrong(WRONG_TURN_M))
byId('open-capture').addEventListener('click', () => {
  if (captureOpeners.size === 0) app.open('/capture')
  for (const open of captureOpeners) open()
})

byId('begin-stage').addEventListener('click', desk.beginStage)
byId('start-soon').addEventListener('click', () => desk.startIn(60))
byId('organizer-ends').addEventListener('click', () => desk.endStage('organizer'))
byId('other-phone').addEventListener('click', () => desk.endStage('other-phone'))

/** A drive that the app doesn't listen to shows nothing in it. */
function showListening(): void {
  const text = receiver.isHeard
    ? '应用正在接收这辆车的定位。'
    : '应用还没有记录，车怎么开它都不会有变化：登录后在采集页点“开始轨迹”。'
  if (byId('listening-text').textContent === text) return
  byId('listening-text').textContent = text
  byId('listening').classList.toggle('deaf', !receiver.isHeard)
}

const moveCar = drawMap(byId<SVGSVGElement>('map'), drive, desk.place)
byId('length').textContent = (drive.length / 1000).toFixed(1)

/** Writes only what has changed, or the browser lays the page out again each time. */
function show(id: string, text: string): void {
  const element = byId(id)
  if (element.textContent !== text) element.textContent = text
}

const timeOfDay = new Intl.DateTimeFormat('zh-CN', { hour: '2-digit', minute: '2-digit' })

/** On this map the car takes seconds from one pixel to the next. */
const DRAWS_PER_SECOND = 10

function draw(): void {
  receiver.catchUp()
  moveCar()
  showListening()
  const { heading } = drive.here()
  const driving = drive.running && !drive.finished
  show('speed', String(Math.round(drive.speed * 3.6)))
  show('heading', `${Math.round(heading) % 360}°`)
  show('wind', WINDS[Math.round(heading / 45) % 8] ?? '')
  show('distance', (drive.metres / 1000).toFixed(1))
  show('go', driving ? '停车' : drive.finished ? '再开一次' : drive.metres > 0 ? '继续' : '出发')
  show('stage-state', drive.finished ? '已到终点' : driving ? '行驶中' : drive.metres > 0 ? '停在路上' : '在起点')
  show('clock', timeOfDay.format(Date.now()))
}
draw()
setInterval(draw, 1000 / DRAWS_PER_SECOND)
serverPanel()
void resultsPanel()
messagesPanel()
storyButtons()
// The app looks for the desk when it starts, so it comes last.
app.open()
