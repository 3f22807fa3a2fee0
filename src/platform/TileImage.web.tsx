/*
 * Shows one map tile as an absolutely placed image whose bytes come from a stored file or from a
 * request with a token. The effect takes a known object URL from the shared map or has load make
 * one, and the image's own events then report through onSettled.
 */
import { useEffect, useEffectEvent, useRef } from 'react'
import { readBlob } from './byteFiles.web'
import type { TileImageProps, TileSource } from './TileImage'

export type { TileImageProps, TileSource } from './TileImage'

// A browser's images can't send a token, so that the bytes are fetched first. The last ones stay at hand: a map shows
// the same places again and again.

const KEPT = 600
const addresses = new Map<string, string>()

const nameOf = (source: TileSource) => ('place' in source ? source.place : source.url)

async function fetchBlob(url: string, token: string, signal: AbortSignal): Promise<Blob> {
  const answer = await fetch(url, { headers: { authorization: `Bearer ${token}` }, signal })
  if (!answer.ok) throw new Error(`${answer.status}: ${url}`)
  return answer.blob()
}

async function load(source: TileSource, signal: AbortSignal): Promise<string> {
  const name = nameOf(source)
  const known = addresses.get(name)
  // A hit doesn't move the entry to the end, so that eviction goes by when a tile was added, not
  // by its last use.
  if (known) return known
  const blob = await ('place' in source ? readBlob(source.place) : fetchBlob(source.url, source.token, signal))
  const address = URL.createObjectURL(blob)
  addresses.set(name, address)
  const [oldest] = addresses.keys()
  // A Map keeps the order of insertion: the 601st entry pushes out the first. Without revoking,
  // the browser would hold the blob's bytes as long as the page lives.
  if (addresses.size > KEPT && oldest) {
    URL.revokeObjectURL(addresses.get(oldest) ?? '')
    addresses.delete(oldest)
  }
  return address
}

export function TileImage({ source, attempt, left, top, size, onSettled }: TileImageProps) {
  const image = useRef<HTMLImageElement>(null)
  const name = nameOf(source)
  // As an effect event it reads the latest source, so that a new token alone doesn't start the
  // load again.
  const start = useEffectEvent((signal: AbortSignal) => load(source, signal))
  const settle = useEffectEvent((isThere: boolean) => onSettled?.(isThere))

  // biome-ignore lint/correctness/useExhaustiveDependencies: another attempt tries again.
  useEffect(() => {
    const element = image.current
    // Both checks are needed: an image without a src, or with a broken one, is complete too, but
    // its width is 0.
    if (!element || (element.complete && element.naturalWidth > 0)) return
    const known = addresses.get(name)
    if (known) {
      element.src = known
      return
    }
    const abort = new AbortController()
    start(abort.signal).then(
      (address) => {
        // After a cleanup the element may already wait for another tile, so a late address is
        // dropped.
        if (!abort.signal.aborted) element.src = address
      },
      () => !abort.signal.aborted && settle(false),
    )
    return () => abort.abort()
  }, [name, attempt])

  return (
    <img
      ref={image}
      alt=""
      draggable={false}
      onLoad={({ currentTarget }) => {
        currentTarget.style.visibility = 'visible'
        settle(true)
      }}
      onError={() => settle(false)}
      // Browsers draw a frame around an image that isn't there yet.
      style={{ position: 'absolute', left, top, width: size, height: size, visibility: 'hidden' }}
    />
  )
}
