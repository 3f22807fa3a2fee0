import { Accounts } from './accounts/accounts'
import { Tracks } from './tracks/tracks'

export interface ReceivedRequest {
  method: string
  path: string
  /** The JSON body; undefined without one. */
  body?: unknown
  /** The answer's status; 0 when the connection was broken instead. */
  status: number
}

const REQUESTS_KEPT = 2000

/** Everything the server knows. Kept in memory: a restart or `reset` begins again with the demo content. */
export class DevState {
  accounts!: Accounts
  tracks!: Tracks
  /** What the app asked for, oldest first. */
  requests: ReceivedRequest[] = []

  constructor(private readonly print: (line: string) => void) {
    this.reset()
  }

  reset(): void {
    this.accounts = new Accounts(this.print)
    this.tracks = new Tracks()
    this.requests = []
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
