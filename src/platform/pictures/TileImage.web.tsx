import { useEffect, useEffectEvent, useRef } from 'react'
import { readBytes } from '../storage/byteFiles.web'
import { severalAtOnce } from '../turns'
import { fetchPicture } from './pictureAddress.web'
import type { TileImageProps, TileSource } from './TileImage'

// The bytes of a tile become part of its address: an address of a blob costs more time than all the rest of a tile. The
// last ones stay at hand, since a map shows the same places again and again.

const KEPT = 600
const addresses = new Map<string, string>()

const nameOf = (source: TileSource) => ('place' in source ? source.place : source.url)

/** Arguments of one call are limited. */
const PIECE = 16_384

function addressOf(bytes: ArrayBuffer): string {
  const all = new Uint8Array(bytes)
  let text = ''
  for (let at = 0; at < all.length; at += PIECE) text += String.fromCharCode(...all.subarray(at, at + PIECE))
  return `data:image/png;base64,${btoa(text)}`
}

/** A browser has no more connections, and each request takes its moment: what has gone by meanwhile is left out. */
const inTurn = severalAtOnce(6)

async function load(source: TileSource, signal: AbortSignal): Promise<string> {
  const name = nameOf(source)
  const known = addresses.get(name)
  if (known) return known
  const bytes = await inTurn(async () => {
    // Never within the page's drawing, which brings many tiles at once.
    await null
    signal.throwIfAborted()
    if ('place' in source) return readBytes(source.place)
    return (await fetchPicture(source.url, source.token, signal)).arrayBuffer()
  })
  const address = addressOf(bytes)
  addresses.set(name, address)
  const [oldest] = addresses.keys()
  if (addresses.size > KEPT && oldest) addresses.delete(oldest)
  return address
}

export function TileImage({ source, attempt, left, top, size, onSettled }: TileImageProps) {
  const image = useRef<HTMLImageElement>(null)
  const loading = useRef<AbortController | null>(null)
  const name = nameOf(source)
  const settle = useEffectEvent((isThere: boolean) => onSettled?.(isThere))
  const start = useEffectEvent((element: HTMLImageElement) => {
    const abort = new AbortController()
    loading.current = abort
    load(source, abort.signal).then(
      (address) => {
        if (!abort.signal.aborted) element.src = address
      },
      () => {
        if (abort.signal.aborted) return
        loading.current = null
        settle(false)
      },
    )
  })

  // biome-ignore lint/correctness/useExhaustiveDependencies: another attempt tries again.
  useEffect(() => {
    const element = image.current
    // What is still loading goes on: one tile's failure must not cost the others their way so far.
    if (!element || loading.current || (element.complete && element.naturalWidth > 0)) return
    const known = addresses.get(name)
    if (known) element.src = known
    else start(element)
  }, [name, attempt])

  useEffect(
    () => () => {
      loading.current?.abort()
      loading.current = null
    },
    [],
  )

  return (
    <img
      ref={image}
      alt=""
      draggable={false}
      onLoad={({ currentTarget }) => {
        loading.current = null
        currentTarget.style.visibility = 'visible'
        settle(true)
      }}
      onError={() => {
        // The answer was no image, such as the page of a network that wants a login: the next attempt asks again.
        loading.current = null
        addresses.delete(name)
        settle(false)
      }}
      // Browsers draw a frame around an image that isn't there yet.
      style={{ position: 'absolute', left, top, width: size, height: size, visibility: 'hidden' }}
    />
  )
}
