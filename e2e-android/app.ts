import { afterAll, afterEach, beforeEach, expect, jest, test } from '@jest/globals'
import type { TestInstance as HostElement } from 'test-renderer'
import type { DevServer } from '../dev-server/server'
import { moveClock, untilHour } from '../e2e/clock'
import './device/constants'
import './device/pictures'
import { turnTo } from './device/reactNative'
import './device/services'
import { eraseFiles, isStored, removeFiles, storedFile } from './device/files'
import { endWatches, isWatched, moveTo, resumeWatches } from './device/location'
import { forgetListeners } from './device/nativeModules'
import { setConnected } from './device/network'
import { forgetPhone, phone } from './device/phone'
import { beginRun, endRun, wait } from './device/run'
import { installWebClasses } from './device/webClasses'
import { findElement, findInput, findPressable, shownTexts, showTree, until } from './screen'

export { expect, moveTo, phone, setConnected, shownTexts, storedFile, test, until, wait }

// What every journey stands on: the app's Android half on a phone that device/ makes up, with a local server of the
// journey's own.

const given = globalThis as unknown as { devServer: DevServer; serverWorld: typeof globalThis }
export const server = given.devServer

let setClocksRight = () => {}

/** It is this hour in Beijing for the journey, its phone and its server. For journeys that midnight would come between. */
export function setHour(hour: number): void {
  const byMs = untilHour(hour)
  const steps = [globalThis, given.serverWorld].map((world) => moveClock(world, byMs))
  setClocksRight = () => {
    for (const step of steps) step()
  }
  server.state.reset()
}

const complaints: string[] = []

beforeEach(() => {
  server.moods.calm()
  server.state.reset()
  forgetPhone()
  eraseFiles()
  complaints.length = 0
  jest.spyOn(console, 'error').mockImplementation((...words) => void complaints.push(words.map(String).join(' ')))
})

/** What goes wrong inside the app fails the journey. */
afterEach(async () => {
  await kill()
  setClocksRight()
  jest.restoreAllMocks()
  server.state.checkMistakes()
  if (complaints.length > 0) throw new Error(`The app reported an error:\n${complaints.join('\n')}`)
})

afterAll(removeFiles)

type Library = typeof import('@testing-library/react-native/pure')
type Router = typeof import('expo-router').router

/** The parts of this run of the app that the journey needs itself. */
let run: { router: Router; emit: (event: string, value?: unknown) => void } | null = null

const current = () => {
  if (!run) throw new Error('The app is not running: start it first.')
  return run
}

/** Starts the app as after its installation, or over what an earlier run left on the phone. */
export async function start({ link = null }: { link?: string | null } = {}): Promise<void> {
  await kill()
  beginRun()
  phone.link = link
  phone.state = 'active'
  jest.resetModules()
  jest.doMock('expo-router/_ctx', () => ({
    ctx: require('expo-router/build/testing-library/mock-config').getMockContext('./src/app'),
  }))
  installWebClasses()
  const library: Library = require('@testing-library/react-native/pure')
  const { createElement } = require('react')
  const { App } = require('expo-router/build/qualified-entry')
  const { DeviceEventEmitter } = require('react-native')
  const emit = (event: string, value?: unknown) => DeviceEventEmitter.emit(event, value)
  run = { router: require('expo-router').router, emit }
  showTree((await library.render(createElement(App))).container as HostElement)
}

/** The app's process ends from one moment to the next. */
export async function kill(): Promise<void> {
  if (!run) return
  run = null
  showTree(null)
  server.state.chat.hangUp()
  await endRun()
  forgetListeners()
  endWatches()
  phone.keptOn.clear()
}

/** What a handler gets of a touch or a change. */
const eventOf = (target: HostElement, nativeEvent: object = {}) => {
  const nothing = () => {}
  return {
    target,
    currentTarget: target,
    nativeEvent,
    persist: nothing,
    preventDefault: nothing,
    stopPropagation: nothing,
  }
}

/** Until the app has drawn what was done to it. On a busy machine that takes more than one turn. */
const drawn = () =>
  new Promise<void>((done) => {
    const { unstable_scheduleCallback: schedule, unstable_IdlePriority: last } = require('scheduler')
    schedule(last, () => done())
  })

/** A button, tab, choice, switch or link of this name, as soon as it can be pressed. */
export async function press(name: string | RegExp): Promise<void> {
  touch(await until(`press ${name}`, () => findPressable(name)))
  await drawn()
}

/** Two taps in a row, both on the same spot: the second one comes before the phone shows what the first one did. */
export async function pressTwice(name: string | RegExp): Promise<void> {
  const element = await until(`press ${name}`, () => findPressable(name))
  touch(element)
  await wait(50)
  touch(element)
  await drawn()
}

function touch(element: HostElement): void {
  // What lies above an element may take its touches.
  for (let above = element.parent; above; above = above.parent) {
    if (above.props.onStartShouldSetResponderCapture?.(eventOf(element))) return
  }
  const { onClick, onChange, value } = element.props
  // The phone doesn't wait for what a press sets off either.
  if (onClick) onClick(eventOf(element))
  else onChange?.(eventOf(element, { value: !value }))
}

export async function fill(name: string | RegExp, text: string): Promise<void> {
  const element = await until(`fill ${name}`, () => findInput(name))
  element.props.onChangeText(text)
  await drawn()
}

/** Waits for a text, the whole of a text element or a pattern for it. */
export const see = (text: string | RegExp): Promise<string> =>
  until(`see ${text}`, () =>
    shownTexts().find((shown) => (typeof text === 'string' ? shown === text : text.test(shown))),
  )

/** Until a kill can't take it any more. */
export const stored = (text: RegExp): Promise<true> => until(`${text} in the phone's files`, () => isStored(text))

/** Until the app gets each position that the phone comes to. */
export const watched = (): Promise<true> => until('the app to ask for positions', isWatched)

/** Goes to a page by its address, as links and notifications do. */
export async function openRoute(path: string): Promise<void> {
  current().router.navigate(path as never)
  await drawn()
}

export async function pressBack(): Promise<void> {
  current().emit('hardwareBackPress')
  await drawn()
}

/** To the home screen, or back from there. */
export async function switchApp(state: typeof phone.state): Promise<void> {
  turnTo(state)
  if (state === 'active') resumeWatches()
  await drawn()
}

/** Until the first element that fits is there; for what has neither a name nor a text. */
export const element = (what: string, is: (element: HostElement) => boolean): Promise<HostElement> =>
  until(what, () => findElement(is))

/** With the camera that is open, as soon as its picture has come up. */
export async function takePhoto(): Promise<void> {
  const camera = await element('the live picture', ({ type }) => type === 'ViewManagerAdapter_ExpoCamera')
  camera.props.onCameraReady()
  await press('拍照')
}

// What people do again and again.

/** The demo accounts of the local server share a password. */
export async function signIn(identity: string): Promise<void> {
  await press('我的')
  await fill('邮箱或手机号', identity)
  await fill('密码', 'ranvik-demo')
  await press('继续')
  await press('同意并继续')
  await see('报名资料')
}

/** A new phone whose user agreed to the policies and signed in. */
export async function startSignedIn(identity = '13800000001'): Promise<void> {
  await start()
  await press('同意')
  await signIn(identity)
}

/** Onto the demo stage, as the button of the local server's desk does it. The first time, the phone asks for the position. */
export async function beginDemoStage(): Promise<void> {
  const { beginStage } = require('../src/frame/tabs/demoStage')
  const begun = beginStage()
  await press('好的，去授权')
  await begun
}
