/*
 * Takes a signed-in user from finding an event to signing up, then kills the app and starts it
 * offline to see that the next stage is still shown.
 */
import { readFileSync } from 'node:fs'
import {
  expect,
  fill,
  kill,
  openRoute,
  press,
  see,
  server,
  setConnected,
  setHour,
  start,
  startSignedIn,
  storedFile,
  test,
  until,
} from './app'

test('an event is found and signed up for, and the next stage is still there without network', async () => {
  // Only a start on the same day has a countdown.
  setHour(10)
  await startSignedIn()
  await press('发现')
  await see('近期可报名')
  await openRoute('/event-detail?eventId=event-kumtag')
  await press('报名')
  await see('报名 · 库木塔格星空夜航训练')
  await fill('姓名', '林远')
  await press(/仅用于为我办理本次活动的保险/)
  await press('提交报名')
  await see('报名成功')
  await press('知道了')
  expect(server.state.events.get('event-kumtag')?.members).toContain('user-linyuan')

  await openRoute('/events')
  await see('V1 · 42 个节点')
  await openRoute('/trips')
  await see('魔鬼城环线')
  const snapshot = storedFile('ranvik-workbench-user-linyuan.json')
  // The kill comes next, so the stage must already be in the file; the offline start has no server
  // to get it from.
  await until('the stages on the phone', () => readFileSync(snapshot, 'utf8').includes('魔鬼城环线'))
  await kill()
  setConnected(false)
  await start()
  await press('行程')
  await see('魔鬼城环线')
  await see('距发车')
})
