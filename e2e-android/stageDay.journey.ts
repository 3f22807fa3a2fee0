import { readFileSync } from 'node:fs'
import { itemIdOf } from '../dev-server/events/roadbookRecord'
import type { Roadbook } from '../dev-server/events/roadbooks'
import {
  expect,
  kill,
  moveTo,
  openRoute,
  phone,
  press,
  see,
  server,
  shownTexts,
  start,
  startSignedIn,
  stored,
  storedFile,
  test,
  until,
} from './app'

const EVENT = 'event-yadan'
const STAGE = 'stage-yadan-1'
/** The latest of the stage. A check that was given up for another run is no more than a free recording. */
const ownTrack = () =>
  server.state.tracks
    .list()
    .filter(({ stageId }) => stageId === STAGE)
    .at(-1)

async function openStart(): Promise<void> {
  await openRoute('/stage-tasks?tab=stages')
  await see('魔鬼城环线')
  await press('开始赛事')
  await press('直接开始')
  await see('赛前检查')
}

const standAtStart = () => moveTo(40.516, 93.09)

test('a start with everything wrong says what to do about each', async () => {
  await startSignedIn()
  await openStart()
  phone.permissions.location.answer = 'refuse'
  phone.battery = { level: 0.12, charging: false, optimized: true }
  server.moods.unreachable()
  await press('开始检查')
  await press('好的，去授权')
  await see('不建议发车，请先处理以下问题')
  for (const label of ['定位权限未授予', '电量 12%，没在充电', '会被省电限制', '当前没有网络']) await see(label)
  await see('锁屏或切到别的 App 会中断记录。')
  expect(shownTexts()).not.toContain('立即发车')

  server.moods.calm()
  Object.assign(phone.permissions.location, { granted: true, answer: 'allow' })
  phone.locationAccuracy = 'coarse'
  phone.battery = { level: 0.9, charging: true, optimized: false }
  standAtStart()
  await press('重新检查')
  await see('只给了大概位置')
  expect(shownTexts()).not.toContain('立即发车')
  await press('改为精确')
  await see('检查通过，可以发车')
  await see('立即发车')
})

/** The driver's first phone has died after these boxes. */
function otherPhone(passed: number[]) {
  const { tracks, nodePasses, events } = server.state
  const roadbook = events.roadbooks.get(EVENT, STAGE) as Roadbook
  const track = tracks.create({
    id: 'track-20260314T081502Z-k3x9q2',
    userId: 'user-linyuan',
    eventId: EVENT,
    deviceId: 'dev-android-0000000000000001',
    sourceMode: 'gps_connector_mock',
    title: null,
    stageId: STAGE,
    roadbookVersionId: roadbook.versionId,
    continuesTrackId: null,
  })
  const passes = passed.map((seqNo) => ({
    roadbook_item_id: itemIdOf(roadbook, seqNo),
    seq_no: seqNo,
    waypoint_type: 'WPV',
    pass_device_time: Date.now(),
    lat: 40.5,
    lng: 93.1,
    accuracy_m: 4,
    distance_m: 10,
    match_source: 'mobile_waypoint_v1',
    client_created_at: new Date().toISOString(),
  }))
  nodePasses.store(track.id, passes, roadbook)
  return track
}

/** Whether a kill leaves a stage that waits for its start. A check before that may have been passed as well. */
function isPassedSince(time: number): boolean {
  const { state } = JSON.parse(readFileSync(storedFile('ranvik-stage-execution.json'), 'utf8'))
  return ['ready', 'waiting_start'].includes(state.status) && state.updatedAt >= time
}

test('the second phone goes on at the last waypoint of the first', async () => {
  await startSignedIn()
  const first = otherPhone([1, 5, 8])
  await openStart()
  standAtStart()
  // Nobody knows of the first phone yet, so the server must not get a second run of the stage.
  server.moods.refuse(503, { path: '/handover', times: 3 })
  await press('开始检查')
  await press('好的，去授权')
  await see('3 个，到第 8 格')
  expect(ownTrack()).toBe(first)
  // The car is still on the stage with the first phone, which must not end before this one is fit.
  phone.locationAccuracy = 'coarse'
  await press('接着跑')
  await see('只给了大概位置')
  expect(first.handedOver).toBe(false)
  expect(ownTrack()).toBe(first)
  const askedAt = Date.now()
  await press('改为精确')
  await see('可以发车，但有以下提醒')
  expect(ownTrack()).toMatchObject({ continuesTrackId: first.id })
  expect(first.handedOver).toBe(true)

  // A kill in the start queue: the GPS goes on unasked, and the run is still the one that was taken over.
  await stored(new RegExp(`"continuesTrackId":"${first.id}"`))
  await until('the passed check in the phone’s files', () => isPassedSince(askedAt))
  await kill()
  await start()
  await openRoute('/stage-tasks?tab=stages')
  await press('回到发车页')
  const before = ownTrack()?.points.length ?? 0
  standAtStart()
  await until('the GPS going on', () => (ownTrack()?.points.length ?? 0) > before)
  expect(shownTexts()).not.toContain('轨迹记录中断了')

  server.moods.refuse(503, { path: '/roadbook-node-passes', times: 1 })
  await press('回到路书，接着跑')
  await see('没有取到已过的航点')
  await press('再试一次')
  // The box of the furthest waypoint, three kilometres into the stage.
  await until('the roadbook at the eighth box', () => shownTexts().some((text) => text.startsWith('3.')))
  await until('the stage being recorded', () => (ownTrack()?.points.length ?? 0) > 0)
})
