import { afterEach, beforeEach, vi } from 'vitest'
import { devServer } from './devServer'
import { FAKE, Phone, realFetch, START } from './phone'
import { deleteFile } from './platform/files'
import { phoneInHand } from './platform/phoneInHand'
import { StagePhone } from './stagePhone'

// The driver's two phones, each with the app's own stores over its own files, in one car or in two pockets. Both live in
// the same time.

/** Timers end with the app that has set them, and go on on its phone. */
function keepTimersApart(): void {
  const { setTimeout, setInterval } = globalThis
  const onItsPhone = (callback: (...values: unknown[]) => void) => {
    const phone = phoneInHand.getStore()
    if (!(phone instanceof OneOfTwo)) return callback
    const isAlive = phone.thisRun()
    return (...values: unknown[]) => {
      if (isAlive()) phoneInHand.run(phone, () => callback(...values))
    }
  }
  Object.assign(globalThis, {
    setTimeout: (callback: () => void, ...rest: [number?]) => setTimeout(onItsPhone(callback), ...rest),
    setInterval: (callback: () => void, ...rest: [number?]) => setInterval(onItsPhone(callback), ...rest),
  })
}

export class OneOfTwo extends Phone {
  readonly secrets = new Map<string, string>()
  readonly stage = new StagePhone(this)
  network: 'there' | 'gone' | 'loses answers' = 'there'
  private readonly straight = this.reach

  constructor(
    readonly folder: string,
    private readonly both: () => OneOfTwo[],
  ) {
    super()
    this.reach = async (...request) => {
      if (this.network === 'gone') throw new TypeError('fetch failed')
      const answer = await this.straight(...request)
      if (this.network === 'loses answers') throw new TypeError('fetch failed')
      return answer
    }
  }

  /** Whatever is done with the app on this phone. */
  hold<T>(act: () => T): T {
    return phoneInHand.run(this, act)
  }

  override isNew(): void {
    super.isNew()
    this.secrets.clear()
    this.network = 'there'
  }

  override async launch(): Promise<void> {
    await super.launch()
    // The next phone that is switched on loads its own.
    await this.stage.load()
  }

  thisRun(): () => boolean {
    const { run } = this
    return () => run?.alive !== false
  }

  protected override stopTimers(): void {}

  override get isBusy(): boolean {
    return this.both().some(({ run }) => (run?.pending ?? 0) > 0)
  }
}

/** For a test file: before each test both are as new, and the server knows nothing. */
export function twoPhones(): [OneOfTwo, OneOfTwo] {
  const phones: OneOfTwo[] = []
  const other = (folder: string) => new OneOfTwo(folder, () => phones)
  const [one, two] = [other('one'), other('two')]
  phones.push(one, two)
  beforeEach(async () => {
    vi.useFakeTimers({ toFake: [...FAKE], now: START })
    keepTimersApart()
    devServer().state.reset()
    devServer().moods.calm()
    for (const phone of phones) {
      await deleteFile(phone.folder)
      phone.isNew()
      await phone.hold(() => phone.launch())
    }
  })
  afterEach(async () => {
    for (const phone of phones) await phone.kill()
    vi.useRealTimers()
    globalThis.fetch = realFetch
  })
  return [one, two]
}
