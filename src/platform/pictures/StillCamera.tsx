import { CameraView } from 'expo-camera'
import { type Ref, useImperativeHandle, useRef } from 'react'
import type { StyleProp, ViewStyle } from 'react-native'
import type { Photo } from './photoPicker'

export interface StillCameraHandle {
  /** A new file that waits for `keepFile`; null when the camera gave none. To be called only while it is ready. */
  takePicture(): Promise<Photo | null>
}

export interface StillCameraProps {
  facing: 'back' | 'front'
  /** Pictures can be taken; after a change of `facing` this comes anew. */
  onReady: () => void
  ref: Ref<StillCameraHandle>
  style?: StyleProp<ViewStyle>
}

const QUALITY = 0.8
/** With this orientation or a higher one the camera's picture lies on its side. */
const SIDEWAYS = 5

/** The live picture of the camera in a 4:3 frame, for taking photos. `cameraPermission` comes first. */
export function StillCamera({ facing, onReady, ref, style }: StillCameraProps) {
  const camera = useRef<CameraView>(null)
  useImperativeHandle(ref, () => ({
    async takePicture() {
      const shot = await camera.current?.takePictureAsync({ quality: QUALITY, skipProcessing: true, exif: true })
      if (!shot?.uri) return null
      const sides = [Math.max(0, shot.width), Math.max(0, shot.height)]
      if (Number(shot.exif?.Orientation) >= SIDEWAYS) sides.reverse()
      const [width = 0, height = 0] = sides
      return { place: shot.uri, width, height }
    },
  }))
  return (
    <CameraView
      ref={camera}
      facing={facing}
      mode="picture"
      ratio="4:3"
      animateShutter={false}
      onCameraReady={onReady}
      style={style}
    />
  )
}
