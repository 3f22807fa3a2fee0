// One run of the app, from its start to its kill. A killed app gets no answer any more, from nobody, so it can't do
// anything either.

interface Run {
  alive: boolean
  /** Native calls that are under way. */
  pending: number
}

let run: Run = { alive: true, pending: 0 }
const timers = new Set<unknown>()
const system = { setTimeout, setInterval, setImmediate, clearTimeout }

/** Time that passes whether the app lives or not. */
export const wait = (ms: number) => new Promise<void>((done) => void system.setTimeout(done, ms))

type Callback = (...args: unknown[]) => void

/** The app's timers end with it; those of the tests are others. */
function takeOverTimers(): void {
  const once =
    (set: (step: Callback, ms?: number) => unknown) =>
    (step: Callback, ms?: number, ...args: unknown[]) => {
      if (!run.alive) return undefined
      const timer = set(() => {
        timers.delete(timer)
        step(...args)
      }, ms)
      timers.add(timer)
      return timer
    }
  Object.assign(globalThis, {
    setTimeout: once(system.setTimeout),
    setImmediate: (step: Callback, ...args: unknown[]) => once(system.setImmediate as never)(step, undefined, ...args),
    setInterval: (step: Callback, ms?: number, ...args: unknown[]) => {
      if (!run.alive) return undefined
      const timer = system.setInterval(step, ms, ...args)
      timers.add(timer)
      return timer
    },
  })
}

/** What the system reports comes as an error of the app's own world, with its code, and with words for developers. */
const asNativeError = (error: unknown, name: string): Error => {
  const { message, code } = (error ?? {}) as { message?: string; code?: string }
  const text = `Call to function '${name}' has been rejected.\n→ Caused by: ${message ?? String(error)}`
  return Object.assign(new Error(text), { code: code?.startsWith('E') && code.includes('_') ? code : 'ERR_UNEXPECTED' })
}

const isPromise = (value: unknown): value is Promise<unknown> =>
  typeof (value as { then?: unknown } | null)?.then === 'function'

/** A function of the phone, as the app may call it. */
export const answering =
  (native: (...args: never[]) => unknown, name = 'native') =>
  (...args: unknown[]): unknown => {
    const own = run
    if (!own.alive) return new Promise(() => {})
    const answer = native(...(args as never[]))
    if (!isPromise(answer)) return answer
    own.pending += 1
    return new Promise((resolve, reject) => {
      const settle =
        <T>(then: (value: T) => void) =>
        (value: T) => {
          own.pending -= 1
          if (own.alive) then(value)
        }
      answer.then(
        settle(resolve),
        settle((error) => reject(asNativeError(error, name))),
      )
    })
  }

/** What the app has put into its world, which ends with it. */
let before: Set<string | symbol> = new Set()

function forgetGlobals(): void {
  for (const name of Reflect.ownKeys(globalThis)) {
    if (!before.has(name)) Reflect.deleteProperty(globalThis, name)
  }
}

/** From one moment to the next. What the phone was doing for the app is done. */
export async function endRun(): Promise<void> {
  run.alive = false
  for (const timer of timers) system.clearTimeout(timer as never)
  timers.clear()
  for (let quiet = 0; quiet < 5; quiet += 1) {
    await wait(0)
    if (run.pending > 0) quiet = -1
  }
  Object.assign(globalThis, system)
  forgetGlobals()
}

export function beginRun(): void {
  run = { alive: true, pending: 0 }
  before = new Set(Reflect.ownKeys(globalThis))
  takeOverTimers()
}
