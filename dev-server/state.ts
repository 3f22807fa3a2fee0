import { randomUUID } from 'node:crypto'
import { Accounts } from './accounts/accounts'
import { Deletions } from './accounts/deletion'
import { Contributions } from './contributions/contributions'
import { Devices } from './devices/devices'
import { Events } from './events/events'
import { NodePasses } from './execution/nodePasses'
import { renewActivities } from './explore/catalogue'
import { Journeys } from './explore/journeys'
import { Growth } from './growth/growth'
import { ChatService } from './messaging/chatService'
import { Groups } from './messaging/groups'
import { Notices } from './messaging/notices'
import type { Report } from './messaging/report'
import { Photos } from './photos/photos'
import { Profiles } from './profile/profiles'
import { Registrations } from './registration/registrations'
import { Captions } from './results/captions'
import { Results } from './results/results'
import { SiteSubmissions } from './stories/siteSubmissions'
import { Stories } from './stories/stories'
import { AppVersions } from './support/appVersions'
import { Feedback } from './support/feedback'
import { Tracks } from './tracks/tracks'

export interface ReceivedRequest {
  method: string
  path: string
  /** The JSON body, or a form's parts; undefined without one. */
  body?: unknown
  /** The answer's status; 0 when the connection was broken instead. */
  status: number
}

const REQUESTS_KEPT = 2000

/** Everything the server knows. Kept in memory: a restart or `reset` begins again with the demo content. */
export class DevState {
  /** Tells one start of the server from the next. */
  readonly id = randomUUID()
  accounts!: Accounts
  deletions!: Deletions
  devices!: Devices
  profiles!: Profiles
  growth!: Growth
  events!: Events
  registrations!: Registrations
  /** Runs of explore routes. */
  journeys!: Journeys
  tracks!: Tracks
  nodePasses!: NodePasses
  photos!: Photos
  results!: Results
  captions!: Captions
  groups!: Groups
  /** Stands in for the service that carries the groups' messages. */
  chat!: ChatService
  notices!: Notices
  stories!: Stories
  /** Stories that were sent to the website. */
  siteSubmissions!: SiteSubmissions
  /** Routes that users offer. */
  contributions!: Contributions
  reports: Report[] = []
  feedback!: Feedback
  versions!: AppVersions
  /** What the app asked for, oldest first. */
  requests: ReceivedRequest[] = []
  /** Requests that the app should never have sent as they were, with the reason. */
  mistakes: string[] = []

  constructor(private readonly print: (line: string) => void) {
    this.reset()
  }

  reset(): void {
    renewActivities()
    this.accounts = new Accounts(this.print)
    this.deletions = new Deletions(this.print)
    this.devices = new Devices()
    this.profiles = new Profiles()
    this.growth = new Growth()
    this.events = new Events()
    this.registrations = new Registrations()
    this.journeys = new Journeys()
    this.tracks = new Tracks()
    this.nodePasses = new NodePasses()
    this.photos = new Photos()
    this.results = new Results(this)
    this.captions = new Captions()
    this.groups = new Groups(this)
    this.chat = new ChatService(this.groups)
    this.notices = new Notices(this)
    this.stories = new Stories()
    this.siteSubmissions = new SiteSubmissions()
    this.contributions = new Contributions()
    this.reports = []
    this.feedback = new Feedback()
    this.versions = new AppVersions()
    this.requests = []
  }

  /** For tests, after each one: what the app should never have sent is a fault, also where nobody looks at the answer. */
  checkMistakes(): void {
    const mistakes = this.mistakes.splice(0)
    if (mistakes.length > 0) throw new Error(`The server can't take what the app has sent:\n${mistakes.join('\n')}`)
  }

  /** The requests whose path holds this text. */
  requestsTo(path: string): ReceivedRequest[] {
    return this.requests.filter((request) => request.path.includes(path))
  }

  note(request: ReceivedRequest): void {
    this.requests.push(request)
    if (this.requests.length > REQUESTS_KEPT) this.requests.shift()
  }
}
