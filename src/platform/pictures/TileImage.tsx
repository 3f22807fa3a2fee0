import { useState } from 'react'
import { Image } from 'react-native'
import { addressOf, type FilePlace } from '../storage/filePlace'

/** A file of the phone, or an address that wants the user's token. */
export type TileSource = { place: FilePlace } | { url: string; token: string }

export interface TileImageProps {
  /** Only its token may change; another picture wants a key of its own. */
  source: TileSource
  /** Another number loads again what has failed; what is there stays as it is. */
  attempt: number
  left: number
  top: number
  size: number
  onSettled?: (isThere: boolean) => void
}

const imageSource = (source: TileSource) =>
  'place' in source
    ? { uri: addressOf(source.place) }
    : { uri: source.url, headers: { authorization: `Bearer ${source.token}` } }

/** A square piece of a map, shown as soon as it is there. */
export function TileImage({ source, attempt, left, top, size, onSettled }: TileImageProps) {
  const [held, setHeld] = useState(() => ({ attempt, source: imageSource(source), hasFailed: false }))
  // What is still loading goes on: one tile's failure must not cost the others their way so far.
  if (held.hasFailed && held.attempt !== attempt) setHeld({ attempt, source: imageSource(source), hasFailed: false })
  return (
    <Image
      key={held.attempt}
      source={held.source}
      fadeDuration={0}
      style={{ position: 'absolute', left, top, width: size, height: size }}
      onLoad={() => onSettled?.(true)}
      onError={() => {
        setHeld((before) => ({ ...before, hasFailed: true }))
        onSettled?.(false)
      }}
    />
  )
}
