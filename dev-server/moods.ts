// How the server behaves towards the app, besides answering. In process: `server.moods`; over HTTP see devApi.ts.
//
//   moods.slow(800)                                        every answer waits 800 ms
//   moods.hold({ path: '/points' })                        the next answer waits until the test lets it go
//   moods.refuse(503, { path: '/points', times: 2 })       the next two requests to such a path get a 503
//   moods.loseAnswer({ path: '/points', times: 1 })        the data is stored, then the connection breaks
//   moods.unreachable()                                    every connection breaks before anything is read
//   moods.loginPage()                                      a hotel's Wi-Fi answers: 200 and a page, nothing is stored
//   moods.loginPage({ redirect: true })                    the same, after a redirect to that page
//   moods.loginPage({ status: 403 })                       the page comes as a refusal
//   moods.empty(204)                                       the data is stored, and the answer has no content
//   moods.empty(200)                                       somebody on the way answers with nothing, nothing is stored
//   moods.spoil(7)                                         answers have mistakes in them, the same ones for the same number
//   moods.calm()                                           all as it should be
//
// Each call gives a function that ends this one mood.

export interface Choice {
  /** A part of the path, or a pattern for it; every request when left out. */
  path?: string | RegExp
  method?: string
  /** How many requests it meets; all when left out. */
  times?: number
}

export interface Mood extends Choice {
  kind: 'slow' | 'refuse' | 'lose-answer' | 'unreachable' | 'login-page' | 'empty' | 'spoil'
  ms?: number
  /** Called when the answer is there; it leaves when this is done. */
  held?: () => Promise<void>
  status?: number
  detail?: string
  redirect?: boolean
  seed?: number
}

export class Moods {
  private current: Mood[] = []

  slow = (ms: number, choice?: Choice) => this.add({ ...choice, kind: 'slow', ms })
  refuse = (status: number, choice?: Choice & { detail?: string }) => this.add({ ...choice, kind: 'refuse', status })
  empty = (status: 200 | 204, choice?: Choice) => this.add({ ...choice, kind: 'empty', status })
  loseAnswer = (choice?: Choice) => this.add({ ...choice, kind: 'lose-answer' })
  spoil = (seed: number, choice?: Choice) => this.add({ ...choice, kind: 'spoil', seed })
  unreachable = (choice?: Choice) => this.add({ ...choice, kind: 'unreachable' })
  loginPage = (choice?: Choice & { redirect?: boolean; status?: number }) => this.add({ ...choice, kind: 'login-page' })

  /** Holds back one answer, or `times`. The data is stored when `arrived` is done; the answers leave after `letGo`. */
  hold({ times = 1, ...choice }: Choice = {}): { arrived: Promise<void>; letGo: () => void } {
    let letGo = () => {}
    const released = new Promise<void>((resolve) => {
      letGo = resolve
    })
    const arrived = new Promise<void>((resolve) => {
      let missing = times
      const held = () => {
        missing -= 1
        if (missing === 0) resolve()
        return released
      }
      this.add({ ...choice, kind: 'slow', times, held })
    })
    return { arrived, letGo }
  }

  calm(): void {
    this.current = []
  }

  list(): readonly Mood[] {
    return this.current
  }

  add(mood: Mood): () => void {
    const own = { ...mood }
    this.current.push(own)
    return () => {
      this.current = this.current.filter((one) => one !== own)
    }
  }

  /** The moods that a request meets, each counted as used. */
  meet(method: string, path: string): Mood[] {
    const met = this.current.filter(
      (mood) =>
        (!mood.method || mood.method === method) &&
        (!mood.path || (typeof mood.path === 'string' ? path.includes(mood.path) : mood.path.test(path))),
    )
    for (const mood of met) if (mood.times !== undefined) mood.times -= 1
    this.current = this.current.filter((mood) => mood.times === undefined || mood.times > 0)
    return met
  }
}
