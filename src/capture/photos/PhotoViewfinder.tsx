/*
 * Puts a camera on the whole screen, in a landscape and a portrait layout made of the same pieces.
 * CameraArea mounts the camera once the permission is granted and its own size is known; the
 * camera then reports that it is ready, which frees the shutter. A shot goes through shoot to the
 * caller's onShot, and the shutter stays blocked until the caller is done with it. The back
 * action, the close button and useViewfinderReturn all end in onClose, which leaves the closing to
 * the caller.
 */
import { type ReactNode, useEffect, useRef, useState } from 'react'
import { Image, StyleSheet, Text, View } from 'react-native'
import { requestCameraWithRationale } from '@/consent/permissions/permissions'
import { cameraPermission, type PermissionStatus } from '@/platform/permissions'
import { usePictureUri } from '@/platform/pictures/pictureFiles'
import { StillCamera, type StillCameraHandle } from '@/platform/pictures/StillCamera'
import type { FilePlace } from '@/platform/storage/byteFiles'
import { tapFeedback } from '@/ui/cues'
import { FixedText } from '@/ui/FixedText'
import { Glyph } from '@/ui/Glyph'
import { useInsets } from '@/ui/screen/insets'
import { FullModal } from '@/ui/sheets/FullModal'
import { Tappable } from '@/ui/Tappable'
import { fixedDarkPalette } from '@/ui/theme'
import { type CloseReason, useViewfinderReturn } from './useViewfinderReturn'
import { HudColumn, HudLine, type ViewfinderHud } from './viewfinderHud'

/** @public */
export type { CloseReason, ViewfinderHud }

interface PhotoViewfinderProps {
  hud: ViewfinderHud
  landscape: boolean
  /** Photos taken on this drive. */
  count: number
  lastThumbUri: FilePlace | null
  /** Why no photo can be taken. */
  blockedMessage: string | null
  /** The shutter is blocked until this resolves. Rejects when the picture couldn't be kept. */
  onShot: (shot: { uri: FilePlace; width: number; height: number }) => unknown
  /** Asks the caller to close the viewfinder, which never closes by itself. */
  onClose: (reason: CloseReason) => void
}

/**
 * Compared with "greater than": 10 km/h is not driving yet, 11 is.
 */
const DRIVING_KPH = 10
const NOT_KEPT = '照片没有存下来，手机可能没有空间了'

/** The whole screen as a camera. It keeps nothing: each picture goes to the caller. */
export function PhotoViewfinder(props: PhotoViewfinderProps) {
  const { hud, landscape, count, lastThumbUri, blockedMessage, onShot, onClose } = props
  const insets = useInsets()
  const camera = useRef<StillCameraHandle>(null)
  const permission = useCameraPermission()
  // Outside a race the hook gets null instead of the hud. shoot and flip both call noteUse, so
  // that the hook knows of the user's activity; a new control that counts as use has to do the
  // same.
  const noteUse = useViewfinderReturn(hud.kind === 'race' ? hud : null, onClose)
  const [facing, setFacing] = useState<'back' | 'front'>('back')
  // Set by the camera's onReady and taken back by flip, so no picture is asked of a camera that is
  // still starting.
  const [isReady, setReady] = useState(false)
  const [isShooting, setShooting] = useState(false)
  const [hasFailed, setFailed] = useState(false)
  // Doubles isShooting because state changes only with the next render: two quick taps would both
  // see isShooting as false, whereas the ref is already true for the second one.
  const shooting = useRef(false)
  const isBlocked = isShooting || !isReady || blockedMessage !== null

  async function shoot() {
    if (isBlocked || shooting.current) return
    shooting.current = true
    noteUse()
    setShooting(true)
    setFailed(false)
    try {
      // Without a mounted camera this gives undefined, which counts as a failed shot below, like a
      // camera that returns no picture.
      const photo = await camera.current?.takePicture()
      if (photo) {
        tapFeedback()
        // Waiting here keeps the shutter blocked while the caller stores the picture. If the
        // caller rejects, the catch shows the same message as for a failed camera.
        await onShot({ uri: photo.place, width: photo.width, height: photo.height })
      }
      setFailed(!photo)
    } catch {
      setFailed(true)
    } finally {
      // Runs after success and failure alike. The ref and the state have to be freed together, or
      // the shutter would stay dead for the rest of the session.
      shooting.current = false
      setShooting(false)
    }
  }

  const flip = () => {
    noteUse()
    // The camera for the other side has to report ready anew before the shutter works again.
    setReady(false)
    setFacing(facing === 'back' ? 'front' : 'back')
  }

  // An unknown speed counts as standing still, so the hint for the driver's side stays away until
  // there is a figure.
  const isDriving = hud.kind === 'race' && (hud.speedKph ?? 0) > DRIVING_KPH
  // One hint at a time, the most pressing first: why no photo can be taken, then that the last one
  // was lost, then the advice while driving. A failure is shown until the next shot begins.
  const hint =
    blockedMessage ?? (hasFailed ? NOT_KEPT : isDriving ? '行驶中请由领航员拍摄 · 离航点 300 m 自动回路书' : null)

  // Built once and placed in either layout below, like the buttons, so that both share the same
  // camera ref and state.
  const picture = (
    <CameraArea landscape={landscape} permission={permission} hint={hint}>
      <StillCamera ref={camera} facing={facing} onReady={() => setReady(true)} style={styles.fill} />
    </CameraArea>
  )
  const close = <CloseButton isRace={hud.kind === 'race'} onPress={() => onClose('manual')} />
  const shutter = (
    <Tappable aria-label="拍照" disabled={isBlocked} onPress={shoot} style={[styles.shutter, isBlocked && styles.off]}>
      <View style={styles.shutterDisc} />
    </Tappable>
  )
  const flipButton = (
    <Tappable aria-label="切换前后摄像头" onPress={flip} style={styles.round}>
      <Glyph name="camera-reverse-outline" size={26} color="#FFFFFF" />
    </Tappable>
  )
  const thumb = <LastPhoto place={lastThumbUri} count={count} />

  // In both layouts the picture is the second child of the page. React therefore keeps the camera
  // mounted when the phone is turned; at another position it would be mounted anew, while isReady
  // still spoke of the old one.
  return (
    <FullModal name="拍照" visible onBack={() => onClose('manual')}>
      {landscape ? (
        <View style={[styles.page, styles.row, { paddingLeft: insets.left }]}>
          <HudColumn hud={hud} />
          {picture}
          <View
            style={[
              styles.side,
              { marginRight: insets.right, paddingTop: insets.top + 12, paddingBottom: insets.bottom + 12 },
            ]}
          >
            {close}
            {shutter}
            <View style={styles.pair}>
              {thumb}
              {flipButton}
            </View>
          </View>
        </View>
      ) : (
        <View style={styles.page}>
          <View style={[styles.top, { paddingTop: insets.top + 8 }]}>
            <HudLine hud={hud} />
            {close}
          </View>
          {picture}
          <View style={[styles.bottom, { paddingBottom: insets.bottom + 20 }]}>
            {thumb}
            {shutter}
            {flipButton}
          </View>
        </View>
      )}
    </FullModal>
  )
}

/** Null until the phone has told. Asks the user once, with the reason. */
function useCameraPermission(): PermissionStatus | null {
  const [status, setStatus] = useState<PermissionStatus | null>(null)
  useEffect(() => {
    // The checks are asynchronous and may end after the viewfinder has gone; the cleanup clears
    // this, so that no state is set and no permission dialog opens by then.
    let isShown = true
    const check = async () => {
      const current = await cameraPermission.check()
      if (isShown) setStatus(current)
      return current.granted
    }
    const ask = async () => {
      // Asks nothing if the permission is already there or the viewfinder was closed during the
      // check.
      if ((await check()) || !isShown) return
      await requestCameraWithRationale()
      // The answer to the request is not used; the status is read again, which covers consent and
      // refusal alike.
      await check()
    }
    // If a check or the request fails, the status stays as last set: null when not even the first
    // check came through.
    ask().catch(() => {})
    return () => {
      isShown = false
    }
  }, [])
  return status
}

interface CameraAreaProps {
  landscape: boolean
  permission: PermissionStatus | null
  hint: string | null
  children: ReactNode
}

/** The largest 4:3 frame that fits between the controls. */
function CameraArea({ landscape, permission, hint, children }: CameraAreaProps) {
  // Null until the first layout, and measured again whenever the layout changes, for instance when
  // the phone is turned.
  const [area, setArea] = useState<{ width: number; height: number } | null>(null)
  const ratio = landscape ? 4 / 3 : 3 / 4
  // Compares the shape of the area with the ratio to find the side that limits the frame.
  // Portrait, 400 × 600: 600 × 3/4 = 450 is wider than 400, so the width decides and the frame is
  // 400 × 533. Landscape, 600 × 360: 360 × 4/3 = 480 fits, so the height decides and the frame is
  // 480 × 360.
  const frame =
    area &&
    (area.width > area.height * ratio
      ? { width: area.height * ratio, height: area.height }
      : { width: area.width, height: area.width / ratio })
  // As long as this is false the children aren't mounted, so the camera never starts without
  // permission or without a size. The hint is part of the open frame as well; until then the
  // notice takes its place.
  const isOpen = permission?.granted === true && frame !== null
  return (
    <View
      style={[styles.area, isOpen && !landscape && styles.atTop]}
      onLayout={({ nativeEvent }) => setArea(nativeEvent.layout)}
    >
      {isOpen ? (
        <View style={[styles.frame, frame]}>
          {children}
          {hint ? (
            <View style={styles.hint}>
              <Text style={styles.hintText}>{hint}</Text>
            </View>
          ) : null}
        </View>
      ) : (
        <Text style={styles.notice}>{noticeOf(permission)}</Text>
      )}
    </View>
  )
}

function noticeOf(permission: PermissionStatus | null): string {
  // A granted permission gets here too, in the short time before the area has been measured.
  if (!permission || permission.granted) return '正在打开相机…'
  // Once the system won't ask again, the settings are the one way left, hence the different words.
  return permission.canAskAgain ? '需要相机权限才能拍照' : '相机权限已关闭，请到系统设置里打开'
}

const CloseButton = ({ isRace, onPress }: { isRace: boolean; onPress: () => void }) => (
  <Tappable
    aria-label={isRace ? '收起取景框，回到路书' : '关闭相机'}
    onPress={onPress}
    style={isRace ? styles.back : styles.round}
  >
    <Glyph name="close" size={22} color="#FFFFFF" />
    {isRace ? <Text style={styles.backLabel}>路书</Text> : null}
  </Tappable>
)

/**
 * The frame is drawn even without a picture, which keeps the other buttons in their places. The
 * badge is left out at zero, but the label still tells the count.
 */
function LastPhoto({ place, count }: { place: FilePlace | null; count: number }) {
  const uri = usePictureUri(place)
  return (
    <View role="img" aria-label={`已拍 ${count} 张`} style={styles.last}>
      {uri ? <Image source={{ uri }} style={styles.lastPicture} /> : null}
      {count > 0 ? (
        <View style={styles.count}>
          <FixedText style={styles.countText}>{count}</FixedText>
        </View>
      ) : null}
    </View>
  )
}

/**
 * The shutter's border and padding lie within its 76 points, so the disc inside measures 76 − 2 ×
 * 4 − 2 × 6 = 56. Its radius of 30 is more than half of that, which makes it a full circle; a
 * change of one figure needs a look at the others.
 */
const styles = StyleSheet.create({
  page: { flex: 1, backgroundColor: '#000000' },
  row: { flexDirection: 'row' },
  fill: { flex: 1 },
  top: { flexDirection: 'row', alignItems: 'center', gap: 12, paddingHorizontal: 16, paddingBottom: 10 },
  area: { flex: 1, alignItems: 'center', justifyContent: 'center', overflow: 'hidden' },
  atTop: { justifyContent: 'flex-start' },
  frame: { overflow: 'hidden', backgroundColor: '#111111' },
  notice: { padding: 24, textAlign: 'center', fontSize: 15, lineHeight: 22, color: fixedDarkPalette.textSoft },
  hint: {
    position: 'absolute',
    left: 0,
    right: 0,
    bottom: 0,
    paddingHorizontal: 14,
    paddingVertical: 10,
    backgroundColor: 'rgba(0, 0, 0, 0.6)',
    pointerEvents: 'none',
  },
  hintText: { textAlign: 'center', fontSize: 13, lineHeight: 19, color: '#FFFFFF' },
  bottom: {
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'space-between',
    paddingHorizontal: 32,
    paddingTop: 16,
  },
  side: { width: 136, alignItems: 'center', justifyContent: 'space-between' },
  pair: { flexDirection: 'row', alignItems: 'center', gap: 12 },
  shutter: {
    width: 76,
    height: 76,
    padding: 6,
    borderRadius: 38,
    borderWidth: 4,
    borderColor: '#FFFFFF',
  },
  shutterDisc: { flex: 1, borderRadius: 30, backgroundColor: '#FFFFFF' },
  off: { opacity: 0.35 },
  round: {
    width: 52,
    height: 52,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: 26,
    backgroundColor: 'rgba(255, 255, 255, 0.16)',
  },
  back: {
    minHeight: 44,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 6,
    paddingHorizontal: 14,
    borderRadius: 22,
    backgroundColor: 'rgba(255, 255, 255, 0.16)',
  },
  backLabel: { fontSize: 15, fontWeight: '700', color: '#FFFFFF' },
  last: { width: 52, height: 52, borderRadius: 10, borderWidth: 1, borderColor: 'rgba(255, 255, 255, 0.4)' },
  lastPicture: { width: '100%', height: '100%', borderRadius: 9 },
  count: {
    position: 'absolute',
    top: -8,
    right: -8,
    minWidth: 22,
    height: 22,
    paddingHorizontal: 5,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: 11,
    backgroundColor: fixedDarkPalette.accent,
  },
  countText: { fontSize: 12, fontWeight: '800', color: '#FFFFFF' },
})
