import { ask, tell } from './controls'
import type { Account, phoneLink } from './phoneLink'
import { askServer } from './serverPanel'
import type { Words } from './words'

const STAGE = 'stage-yadan-1'
export const SOON_S = 60

const UNDER_WAY: Words = [
  '手机上的赛段还没有跑完。重新开始会提前结束它，车回到起点。',
  'A stage is under way on the phone. To begin anew ends it early, and the car goes back to the start.',
]

interface Desk {
  link: ReturnType<typeof phoneLink>
  app: { isClosed: () => boolean; open: () => void }
  /** Puts the car there, standing. */
  toStart: () => void
  start: () => void
}

/** What keys do that lead the car, the phone and the server together. */
export function demo({ link, app, toStart, start }: Desk) {
  /** The number of the last press: each new one makes the one before come to nothing. */
  let latest = 0

  function reachApp() {
    latest += 1
    const own = latest
    if (app.isClosed()) app.open()
    return link.lead().then((lead) => ({ lead, isWanted: () => own === latest }))
  }

  /** The car at the start, a driver signed in, and no stage under way; null when that isn't wanted. */
  async function atStart() {
    const { lead, isWanted } = await reachApp()
    if (await lead.isDriving()) {
      if (!isWanted() || !(await ask(UNDER_WAY, ['重新开始', 'Begin anew']))) return null
      await lead.endRun()
    }
    if (!(await lead.isSignedIn())) {
      const [first] = (await askServer()).accounts
      const driver = { identity: first?.phone ?? '', password: first?.password ?? '' }
      if (!isWanted() || !(await link.signIn(lead, driver))) return null
    }
    if (!isWanted()) return null
    toStart()
    return lead
  }

  async function drive(): Promise<void> {
    const lead = await atStart()
    if (await lead?.beginStage()) start()
  }

  return {
    drive,
    /** Gives whether the phone is at the start. */
    async startSoon(): Promise<boolean> {
      const lead = await atStart()
      if (!lead) return false
      await tell('PUT', 'start', { stage: STAGE, in_s: SOON_S })
      return lead.leadToStart()
    },
    /** A car that is taken back spoils the stage that is driven with it. */
    async restart(goesOn: () => void): Promise<void> {
      const isOpen = link.isThere() || (await askServer()).run?.state === 'open'
      if (isOpen && (await (await reachApp()).lead.isDriving())) await drive()
      else goesOn()
    },
    async signIn(account: Account): Promise<void> {
      const { lead } = await reachApp()
      await link.signIn(lead, account)
    },
  }
}
