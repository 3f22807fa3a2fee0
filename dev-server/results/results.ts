import { type Account, type Accounts, DEMO_ACCOUNTS } from '../accounts/accounts'
import { DAY_MS, HOUR_MS } from '../events/catalogue'
import type { Events } from '../events/events'
import { startOfDrive } from '../events/plannedStarts'
import { boxesOf } from '../events/roadbooks'
import type { Registrations } from '../registration/registrations'
import type { Tracks } from '../tracks/tracks'
import { Refusal } from '../wire/answers'
import { type Crew, isIn, type Row, rankedRows, type Score, scoreOf, strangers, totalOf } from './boards'
import { type Drive, NOT_DRIVEN, type Ruling, recordedDrive, sampleDrive } from './drives'
import { demoRace, OLD_HAND, pastRaces, type Race, type RaceGroup, type RaceStage, type Release } from './races'

interface Released {
  release: Release
  at: number
}

const DEMO = 'event-yadan'

/** Crews of the demo have made-up results where they sent no track, so that there is something to look at. */
const hasSamples = (crewId: string) => crewId.startsWith('crew-') || DEMO_ACCOUNTS.some(({ id }) => id === crewId)

export const isOut = ({ release }: Released) => release === 'preliminary' || release === 'final'

/** The referees' office: who drove how, and what of it is out. */
export class Results {
  /** What the demo event has published, by the id of the stage; the total by the event's. */
  private released = new Map<string, Released>()
  private past = pastRaces(Date.now())
  private pastRows = new Map<string, Row[]>()
  /** What the referees decided by hand, by stage and crew. */
  private rulings = new Map<string, Ruling[]>()

  constructor(
    private readonly state: { accounts: Accounts; events: Events; registrations: Registrations; tracks: Tracks },
  ) {}

  private demo(): Race {
    const event = this.state.events.list().find((one) => one.id === DEMO)
    if (!event) throw new Error('the demo event is gone')
    return demoRace(event)
  }

  /** The newest first. */
  racesOf(user: Account): Race[] {
    if (this.state.events.mayPreview(user)) return []
    const event = this.state.events.get(DEMO)
    const takesPart = event !== undefined && this.state.events.takesPart(user, event)
    return [...(takesPart ? [this.demo()] : []), ...(user.id === OLD_HAND ? this.past : [])]
  }

  raceOf(user: Account, eventId = ''): Race {
    const race = this.racesOf(user).find((one) => one.id === eventId)
    if (race) return race
    const event = this.state.events.of(user).find((one) => one.id === eventId)
    if (!event) throw new Refusal(404, '活动不存在。')
    const { id, name, status, startTime } = event
    return { id, name, status, startTime, scoring: 'race', crews: 0, groups: [], stages: [] }
  }

  /** Gives out the result of a stage of the demo event, or its total, which takes the stages that wait along. */
  release(stageId: string | null, release: Release, at = Date.now()): void {
    const { stages } = this.demo()
    if (stageId !== null && !stages.some((stage) => stage.id === stageId)) throw new Refusal(404, 'no such stage')
    const givesOut = release === 'preliminary' || release === 'final'
    for (const { id } of stageId === null && givesOut ? stages : []) {
      if (!isOut(this.releaseOf(this.demo(), id))) this.released.set(id, { release, at })
    }
    this.released.set(stageId ?? DEMO, { release, at })
  }

  /** The organiser adds time to a crew's result of a stage, whether it is out or not. */
  penalise(stageId: string, userId: string, ruling: Ruling): void {
    const race = this.demo()
    if (!race.stages.some(({ id }) => id === stageId)) throw new Refusal(404, 'no such stage')
    const crewId = this.state.registrations.driverOf(DEMO, userId)
    if (!this.users(race).some(({ id }) => id === crewId)) throw new Refusal(404, 'no such crew')
    const key = `${stageId} ${crewId}`
    this.rulings.set(key, [...(this.rulings.get(key) ?? []), ruling])
  }

  /** The crews that can be penalised, with their numbers. */
  crews = () => this.users(this.demo()).map(({ id, name, bib }) => ({ id, name: `#${bib} ${name}` }))

  list() {
    const race = this.demo()
    const entry = (id: string, name: string) => ({ id, name, release: this.releaseOf(race, id).release })
    return [...race.stages.map(({ id, no, name }) => entry(id, `SS${no} ${name}`)), entry(DEMO, '活动总成绩')]
  }

  /** How a stage's results are published; with the event's id, the total. */
  releaseOf(race: Race, id: string): Released {
    if (!race.releases) return this.released.get(id) ?? { release: 'waiting', at: 0 }
    const index = race.stages.findIndex((stage) => stage.id === id)
    const start = race.stages[index]?.startTime ?? race.startTime + race.stages.length * DAY_MS
    return { release: race.releases.stages[index] ?? race.releases.total, at: start + 13 * HOUR_MS }
  }

  private users(race: Race): Crew[] {
    const { accounts, events, registrations } = this.state
    const all = accounts.list()
    const event = events.get(race.id)
    const drives = (one: Account) =>
      event !== undefined &&
      events.takesPart(one, event) &&
      !events.mayPreview(one) &&
      registrations.driverOf(race.id, one.id) === one.id
    const own = all.filter(race.releases ? (one) => one.id === OLD_HAND : drives)
    return own.map((one, order) => ({
      id: one.id,
      name: one.displayName,
      bib: String(100 + all.indexOf(one) + 1),
      order,
    }))
  }

  /** A navigator shares the driver's result. */
  crewOf(race: Race, user: Account): Crew {
    const driver = this.state.registrations.driverOf(race.id, user.id)
    const crew = this.users(race).find((one) => one.id === driver)
    if (!crew) throw new Refusal(403, '你没有参加这场活动。')
    return crew
  }

  private trackOf(userId: string, stageId: string) {
    const mine = this.state.tracks.list().filter((one) => one.userId === userId && one.stageId === stageId)
    return mine.findLast((one) => one.finished && one.points.length > 1)
  }

  /** Whether the crew drove the stage; in the archive they always did. */
  hasDriven = (race: Race, crewId: string, stageId: string) =>
    race.releases !== undefined || this.trackOf(crewId, stageId) !== undefined

  /** Whether there is, or will be, a result of the stage for the crew. */
  isKnown = (race: Race, crewId: string, stageId: string) =>
    this.hasDriven(race, crewId, stageId) || (hasSamples(crewId) && this.releaseOf(race, stageId).release !== 'waiting')

  driveOf(race: Race, stage: RaceStage, crew: Crew): Drive {
    const drive = this.drivenBy(race, stage, crew)
    const rulings = this.rulings.get(`${stage.id} ${crew.id}`)
    return rulings ? { ...drive, rulings: [...drive.rulings, ...rulings] } : drive
  }

  private drivenBy(race: Race, stage: RaceStage, crew: Crew): Drive {
    const own = !crew.id.startsWith('crew-')
    const track = own && !race.releases && this.trackOf(crew.id, stage.id)
    const event = this.state.events.get(race.id)
    if (track && event) {
      const run = { points: this.state.tracks.pointsOfRun(track), finishNote: track.finishNote }
      const start = startOfDrive(this.state, { userId: crew.id, stageId: stage.id }, event, run.points)
      return recordedDrive(run, boxesOf(race.id, stage.id), start)
    }
    if (!race.releases && !hasSamples(crew.id)) return NOT_DRIVEN
    const { at } = this.releaseOf(race, stage.id)
    const startedAt = race.releases ? stage.startTime + crew.order * 120_000 : at - (stage.km / 40) * HOUR_MS
    return sampleDrive(`${race.id} ${crew.id}`, stage, { startedAt: Math.round(startedAt), own })
  }

  /** The crew's score on one stage, or on all whose results are out. */
  private scoreOf(race: Race, stages: RaceStage[], crew: Crew): Score {
    const scores = stages.map((stage) => ({
      stage: `SS${stage.no}`,
      score: scoreOf(this.driveOf(race, stage, crew), stage.km),
    }))
    const [only] = scores
    return scores.length === 1 && only ? only.score : totalOf(scores)
  }

  /** The board of a group: of a stage, or of the event. */
  rows(race: Race, group: RaceGroup, stageId: string | null): Row[] {
    const key = `${group.id} ${stageId}`
    const known = this.pastRows.get(key)
    if (known) return known
    const stages = race.stages.filter(({ id }) =>
      stageId ? id === stageId : group.stageIds.includes(id) && isOut(this.releaseOf(race, id)),
    )
    const users = this.users(race)
    const crews = [...users, ...strangers(race, users.length)].filter((crew) => isIn(group, crew, users.length))
    const entries = crews
      .filter((crew) => stages.some(({ id }) => this.isKnown(race, crew.id, id)))
      .map((crew) => ({ crew, score: this.scoreOf(race, stages, crew) }))
    const rows = rankedRows(entries, race.scoring)
    if (race.releases) this.pastRows.set(key, rows)
    return rows
  }

  myScore = (race: Race, stageId: string | null, crew: Crew): Score =>
    this.scoreOf(
      race,
      race.stages.filter(({ id }) => (stageId ? id === stageId : isOut(this.releaseOf(race, id)))),
      crew,
    )
}
