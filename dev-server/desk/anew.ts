import { ask, byId, tell } from './controls'
import type { Words } from './words'

// The phone lives in this browser and outlasts the server, whose memory ends with it.

const OWN_KEYS = 'ranvik-desk'
const SERVER = `${OWN_KEYS}-server`

const ALL_ANEW: Words = ['全部重来', 'All anew']
const REALLY: Words = [
  '手机和服务器都会清空，从头开始。',
  'The phone and the server are emptied, and everything begins anew.',
]
const OTHER_SERVER: Words = [
  '服务器重新启动过，什么都不记得了。手机里还是以前的登录和赛段，它们在这里不算数。要全部重来吗？',
  'The server has been restarted and remembers nothing. What the phone still holds, a sign-in or a stage, means nothing to it. Begin all anew?',
]

async function beginAnew(toStart: () => void): Promise<void> {
  toStart()
  // With its page the app's hold on its files ends.
  byId('app').remove()
  await tell('POST', 'reset')
  for (const key of Object.keys(localStorage)) if (!key.startsWith(OWN_KEYS)) localStorage.removeItem(key)
  for (const { name = '' } of await indexedDB.databases()) {
    await new Promise((done) => {
      const request = indexedDB.deleteDatabase(name)
      request.onsuccess = request.onerror = request.onblocked = done
    })
  }
  location.reload()
}

export function anewKey(toStart: () => void): void {
  byId('begin-anew').addEventListener('click', async () => {
    if (await ask(REALLY, ALL_ANEW)) await beginAnew(toStart)
  })
}

let met = localStorage.getItem(SERVER)

/** Offers to begin anew when the phone was used with another server. */
export async function meetServer(id: string, toStart: () => void): Promise<void> {
  if (met === id) return
  const isOther = met !== null
  met = id
  const isWanted = isOther && (await ask(OTHER_SERVER, ALL_ANEW))
  localStorage.setItem(SERVER, id)
  if (isWanted) await beginAnew(toStart)
}
