import { useVideoPlayer, VideoView } from 'expo-video'
import { useEffect, useRef } from 'react'
import type { StyleProp, ViewStyle } from 'react-native'

export interface VideoPlayerProps {
  url: string
  /** 1 is as recorded. */
  rate: number
  /** Once a second; the duration is null until it is known. */
  onProgress: (positionS: number, durationS: number | null) => void
  onEnd: () => void
  style?: StyleProp<ViewStyle>
}

/** Plays a video from the moment it is shown, whole in its box, with the system's own controls. */
export function VideoPlayer({ url, rate, onProgress, onEnd, style }: VideoPlayerProps) {
  const player = useVideoPlayer(url, (one) => {
    one.timeUpdateEventInterval = 1
    one.play()
  })
  const told = useRef({ onProgress, onEnd })
  useEffect(() => {
    told.current = { onProgress, onEnd }
  })
  useEffect(() => {
    player.playbackRate = rate
  }, [player, rate])
  useEffect(() => {
    const subscriptions = [
      player.addListener('timeUpdate', ({ currentTime }) =>
        told.current.onProgress(currentTime, player.duration > 0 ? player.duration : null),
      ),
      player.addListener('playToEnd', () => told.current.onEnd()),
    ]
    return () => {
      for (const subscription of subscriptions) subscription.remove()
    }
  }, [player])
  return <VideoView player={player} contentFit="contain" nativeControls style={style} />
}
