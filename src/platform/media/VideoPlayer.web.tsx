/*
 * Shows a video in the browser's own element and passes its time updates on, thinned to one for
 * each second of the recording.
 */
import { useEffect, useRef } from 'react'
import { View } from 'react-native'
import type { VideoPlayerProps } from './VideoPlayer'

const FILL = { width: '100%', height: '100%', objectFit: 'contain' } as const

export function VideoPlayer({ url, rate, onProgress, onEnd, style }: VideoPlayerProps) {
  const video = useRef<HTMLVideoElement>(null)
  const lastSecond = useRef(-1)
  useEffect(() => {
    if (video.current) video.current.playbackRate = rate
  }, [rate])

  const tell = ({ currentTarget: { currentTime, duration } }: { currentTarget: HTMLVideoElement }) => {
    // The browser fires several times a second: 3.1 and 3.6 both floor to 3, so only the first is
    // told. The initial -1 lets second 0 through.
    if (Math.floor(currentTime) === lastSecond.current) return
    lastSecond.current = Math.floor(currentTime)
    onProgress(currentTime, Number.isFinite(duration) ? duration : null)
  }
  return (
    <View style={style}>
      {/* biome-ignore lint/a11y/useMediaCaption: the videos come without a text track. */}
      <video ref={video} src={url} controls autoPlay playsInline style={FILL} onTimeUpdate={tell} onEnded={onEnd} />
    </View>
  )
}
