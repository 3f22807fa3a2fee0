/*
 * Shows a camera stream in a video element and takes a photo by drawing the present frame onto a
 * canvas. One effect owns the stream: it opens one for the current `facing` and stops it when that
 * changes or the component goes. The handle only reads the video, so it gives null until the size
 * of a frame is known.
 */
import { useEffect, useImperativeHandle, useRef } from 'react'
import { View } from 'react-native'
import { desk } from '../desk'
import { photoOf } from './jpeg.web'
import type { StillCameraProps } from './StillCamera'

const QUALITY = 0.8
const FILL = { width: '100%', height: '100%', objectFit: 'cover' } as const

const FACING = { back: 'environment', front: 'user' }

async function openCamera(facing: 'back' | 'front'): Promise<MediaStream> {
  if (desk) return (await import('./deskCamera.web')).deskCamera(desk, facing)
  // Plain values are wishes, not conditions: a laptop with a single camera opens it for either
  // `facing`.
  const video = { facingMode: FACING[facing], aspectRatio: 4 / 3, width: { ideal: 2048 } }
  return navigator.mediaDevices.getUserMedia({ video })
}

export function StillCamera({ facing, onReady, ref, style }: StillCameraProps) {
  const video = useRef<HTMLVideoElement>(null)

  useEffect(() => {
    let stream: MediaStream | null = null
    let isShown = true
    const stop = () => {
      for (const track of stream?.getTracks() ?? []) track.stop()
    }
    openCamera(facing)
      .then((opened) => {
        stream = opened
        // Opening may end after the clean-up; the stream is then stopped here, or the camera would
        // stay on.
        if (isShown && video.current) video.current.srcObject = opened
        else stop()
      })
      // Without a camera the picture stays dark, and nothing is ready.
      .catch(() => {})
    return () => {
      isShown = false
      stop()
    }
  }, [facing])

  useImperativeHandle(ref, () => ({
    async takePicture() {
      const { current: view } = video
      if (!view?.videoWidth) return null
      const canvas = document.createElement('canvas')
      // The stream's own size, so the photo also holds what `cover` cuts off on the screen.
      canvas.width = view.videoWidth
      canvas.height = view.videoHeight
      canvas.getContext('2d')?.drawImage(view, 0, 0)
      return photoOf(canvas, QUALITY)
    },
  }))
  return (
    <View style={style}>
      <video ref={video} autoPlay playsInline muted style={FILL} onPlaying={onReady} />
    </View>
  )
}
