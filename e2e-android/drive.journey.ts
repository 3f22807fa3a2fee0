/*
 * Records drives through a dead zone and a kill, checks that nothing is recorded without
 * permission or location services, and that the screen is kept on until the stage ends. The
 * timestamp of a fix serves as its identity: drive collects them from phone.position, and
 * storedTimes gives those that have reached the server.
 */
import {
  beginDemoStage,
  expect,
  kill,
  moveTo,
  openRoute,
  phone,
  press,
  pressBack,
  see,
  server,
  start,
  startSignedIn,
  stored,
  test,
  until,
  wait,
  watched,
} from './app'

async function openCapture(): Promise<void> {
  await openRoute('/capture')
  await see('正在执行 · 雅丹魔鬼城穿越体验赛')
}

/** Drives east, ten fixes a second; gives the times of the fixes. */
async function drive(fixes: number): Promise<number[]> {
  const times: number[] = []
  for (let fix = 0; fix < fixes; fix += 1) {
    // Goes on from the last position, so several drives form one line. Ten fixes from 94 end near
    // 94.002.
    const from = phone.position?.coords.longitude ?? 94
    moveTo(40.5, from + 0.0002)
    times.push(phone.position?.timestamp ?? 0)
    await wait(100)
  }
  return times
}

const storedTimes = () => server.state.tracks.list().flatMap(({ points }) => points.map((point) => point.device_time))

test('a drive is recorded through a dead zone and a kill, and arrives whole', async () => {
  await startSignedIn()
  await openCapture()
  await press('开始轨迹')
  await press('好的，去授权')
  await watched()
  const first = await drive(10)
  await until('the first points at the server', () => storedTimes().length > 0)

  const reachable = server.moods.unreachable()
  const second = await drive(20)
  // The server was out of reach for these fixes, so the last one must be stored before the kill.
  await stored(new RegExp(String(second.at(-1))))
  await kill()
  await start()
  reachable()
  await press('接着记录')
  await openCapture()
  await watched()
  const third = await drive(10)
  // A car that stands has no course, which the phone tells as due north.
  moveTo(40.5, phone.position?.coords.longitude ?? 94, { heading: 0, speed: 0 })
  const stop = phone.position?.timestamp ?? 0
  await press('停止轨迹')
  await until('everything at the server', () =>
    [...first, ...second, ...third, stop].every((time) => storedTimes().includes(time)),
  )
  // Recording after the restart has to continue the same track, not open a second one.
  expect(server.state.tracks.list()).toHaveLength(1)
  const courseAt = (time = 0) =>
    server.state.tracks.list()[0]?.points.find((point) => point.device_time === time)?.bearing ?? null
  // Driving east is a bearing of 90. The standing fix was sent with heading 0 and must arrive
  // without a bearing. It is known to have arrived, so null doesn't stand for a missing point
  // here.
  expect([courseAt(third[0]), courseAt(stop)]).toEqual([90, null])
})

test('a refused permission and switched-off location services are said, and nothing is recorded', async () => {
  await startSignedIn()
  await openCapture()
  phone.permissions.location.answer = 'refuse'
  await press('开始轨迹')
  await press('好的，去授权')
  await see('前台定位权限被拒绝。')

  // Granted directly, so that the next attempt gets past the permission and meets the switched-off
  // services.
  phone.permissions.location.granted = true
  phone.locationOn = false
  await press('开始轨迹')
  await see(/定位服务/)
  await drive(3)
  expect(server.state.tracks.list().flatMap(({ points }) => points)).toEqual([])
})

test('the screen stays on until the stage has ended, whatever page is in front', async () => {
  await startSignedIn()
  await beginDemoStage()
  moveTo(40.516, 93.09)
  await pressBack()
  await press(/^消息/)
  await wait(100)
  expect(phone.keptOn.size).toBe(1)
  const [track] = server.state.tracks.list()
  // The stage ends in the server's state alone; the app has to learn of it from there.
  if (track) track.endedByOrganizer = true
  moveTo(40.5161, 93.0901)
  await until('the screen to be let go', () => phone.keptOn.size === 0)
})
