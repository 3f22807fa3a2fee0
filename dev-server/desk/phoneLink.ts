/** As its user types it into the sign-in form; the app's src/platform/desk.ts describes both records. */
export interface Account {
  identity: string
  password: string
}

/** What the running app does for the desk. */
interface AppLead {
  isSignedIn(): Promise<boolean>
  isDriving(): Promise<boolean>
  endRun(): Promise<void>
  leadToSignIn(): Promise<boolean>
  beginStage(): Promise<boolean>
  leadToStart(): Promise<boolean>
}

/** Something that comes and goes with the app's page, and can be waited for. */
function awaited<T>() {
  let current: T | null = null
  let wanted: ((value: T) => void)[] = []
  return {
    isThere: () => current !== null,
    isWanted: () => wanted.length > 0,
    get: () => (current ? Promise.resolve(current) : new Promise<T>((resolve) => wanted.push(resolve))),
    /** Gives what takes it away again. */
    come(value: T): () => void {
      current = value
      for (const go of wanted) go(value)
      wanted = []
      return () => {
        if (current === value) current = null
      }
    },
    /** Gives up what was asked: somebody wants something else by now. */
    forget() {
      wanted = []
    },
  }
}

/** The app in the phone's frame, as it makes itself known to the desk. */
export function phoneLink() {
  const app = awaited<() => Promise<AppLead>>()
  const form = awaited<(account: Account) => Promise<void>>()
  return {
    connect: app.come,
    onSignIn: form.come,
    isThere: app.isThere,
    isAwaited: app.isWanted,
    /** The latest wish counts: a page that is still loading would carry them all out. */
    async lead(): Promise<AppLead> {
      app.forget()
      return (await app.get())()
    },
    /** By the app's own page, with its question where something would be lost. */
    async signIn(lead: AppLead, account: Account): Promise<boolean> {
      if (!(await lead.leadToSignIn())) return false
      form.forget()
      const signIn = await form.get()
      return signIn(account).then(
        () => true,
        () => false,
      )
    },
  }
}
