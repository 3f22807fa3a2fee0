import { devServer } from '../test/devServer'
import { Phone } from '../test/phone'
import { type Figure, measure } from './figure'

// What a day without network does to the phone's storage, what a kill and a dying battery take of it, and what a server
// in trouble hears of a phone that waits with five drives. One fix a second.

const USER = 'user-linyuan'
const HOURS = 8
/** The day is cut into so many parts; each ends with a kill, every fourth one with the battery. */
const PARTS = 24
const PART_SECONDS = (HOURS * 3600) / PARTS
const MEGABYTE = 1e6

const phone = new Phone()
const server = devServer()
const drive = (seconds: number) => phone.wait(seconds * 1000, () => phone.fix())

async function offlineDay(): Promise<Figure[]> {
  await phone.switchOn()
  server.moods.unreachable()
  await phone.enter(USER)
  await phone.state.start()
  let lostByKill = 0
  let lostWithPower = 0
  phone.bytesWritten = 0
  for (let part = 1; part <= PARTS; part += 1) {
    // Kills come at any moment between two saves.
    await drive(PART_SECONDS + (part % 3))
    await phone.wait((part * 370) % 1000)
    const recorded = phone.state.pointsQueued
    const isPowerCut = part % 4 === 0
    if (isPowerCut) await phone.losePower()
    else await phone.kill()
    await phone.launch()
    await phone.enter(USER)
    const lost = recorded - phone.state.pointsQueued
    if (isPowerCut) lostWithPower = Math.max(lostWithPower, lost)
    else lostByKill = Math.max(lostByKill, lost)
    await phone.state.resumeCollecting()
  }
  const written = phone.bytesWritten / MEGABYTE
  await phone.switchOff()
  return [
    {
      name: `Written in ${HOURS} hours without network`,
      value: `${Math.round(written)} MB`,
      limit: '300 MB',
      ok: written > 0 && written <= 300,
    },
    { name: 'Lost of it by a kill, at most', value: `${lostByKill} s`, limit: '2 s', ok: lostByKill <= 2 },
    { name: 'Lost of it by a power cut, at most', value: `${lostWithPower} s`, limit: '90 s', ok: lostWithPower <= 90 },
  ]
}

async function serverInTrouble(): Promise<Figure> {
  await phone.switchOn()
  server.moods.calm()
  server.moods.unreachable()
  const accessToken = await phone.enter(USER)
  for (let parked = 0; parked < 5; parked += 1) {
    await phone.state.start()
    await drive(30)
    await phone.state.endJourney({ accessToken })
  }
  await phone.state.start()
  server.moods.calm()
  server.moods.refuse(503)
  const { flushDeviceEvents } = await import('@/capture/deviceEvents')
  const { deviceId } = phone.state
  // What the frame does every ten seconds.
  setInterval(() => {
    void flushDeviceEvents({ accessToken, deviceId })
    void phone.state.drainPendingJourneys({ accessToken })
  }, 10_000)
  let most = 0
  for (let minute = 0; minute < 10; minute += 1) {
    const before = server.state.requests.length
    await drive(60)
    most = Math.max(most, server.state.requests.length - before)
  }
  await phone.switchOff()
  return {
    name: 'Requests a minute to a server that answers 503, with five parked drives and a sixth being recorded',
    value: String(most),
    limit: '20',
    ok: most > 0 && most <= 20,
  }
}

measure('capture on a bad day', async () => [...(await offlineDay()), await serverInTrouble()])
