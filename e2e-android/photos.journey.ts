/*
 * Follows one photo from the camera over a kill to the album and the cloud. The journey plays both
 * sides: it presses what a user would, and changes the phone and the server's track directly in
 * between.
 */
import {
  beginDemoStage,
  element,
  expect,
  kill,
  moveTo,
  openRoute,
  phone,
  press,
  see,
  server,
  start,
  startSignedIn,
  takePhoto,
  test,
  until,
} from './app'

test('a photo of a stage outlasts a kill, stands in the album, and is sent after a yes', async () => {
  await startSignedIn()
  await beginDemoStage()
  moveTo(40.516, 93.09)
  await press('拍照')
  await press('知道了')
  await press('好的，去授权')
  // The photo gets the position that the app knows by then.
  await see(/^43 km\/h/)
  await takePhoto()
  await element('the first photo', ({ props }) => props['aria-label'] === '已拍 1 张')
  await kill()

  await start({ link: 'ranvik://roadbook-mode' })
  await press('拍照，本段已拍 1 张')
  // This second picture finds no room, so the count stays at one for the album and the upload.
  phone.hasRoomForPictures = false
  await takePhoto()
  await see('照片没有存下来，手机可能没有空间了')
  await press('收起取景框，回到路书')
  const [track] = server.state.tracks.list()
  if (track) track.endedByOrganizer = true
  moveTo(40.5161, 93.0901)
  await press('知道了')

  await openRoute('/stage-complete')
  await press('看照片，第 1 张')
  await press('存相册')
  await press('好的，去授权')
  await see('已存到相册')
  await press(/^(好|知道了|确定)/)
  await press('关闭')
  expect(phone.album).toHaveLength(1)
  await press('选择这张上传')
  await press('同意并上传选中的 1 张')
  await until('the photo in the cloud', () => server.state.photos.list().length === 1)
  await see('已上传 1 张')
  // The position is that of the first move. The later one, 40.5161, must not replace it.
  expect(server.state.photos.list()[0]).toMatchObject({ lat: 40.516, lng: 93.09 })
})
