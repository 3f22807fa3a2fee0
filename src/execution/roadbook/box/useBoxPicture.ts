import { useState } from 'react'
import { isStoredPicture } from '@/events/roadbook/roadbookPaths'

interface Addresses {
  svgXml?: string | null
  localUri?: string | null
  url?: string | null
}

/**
 * Whether a picture of a box stands there. One that has to come over the air counts as missing until it has come: in
 * weak signal that takes minutes, and the driver needs what stands in for it now.
 */
export function useBoxPicture({ svgXml, localUri, url }: Addresses) {
  const address = svgXml || localUri || url || null
  const [seen, setSeen] = useState<{ address: string | null; isHere: boolean } | null>(null)
  const isHere = seen?.address === address ? seen.isHere : null
  const isOnPhone = !!svgXml || isStoredPicture(localUri ?? '')
  return {
    isShown: address !== null && (isHere ?? isOnPhone),
    isTried: address !== null && isHere !== false,
    onLoad: () => setSeen({ address, isHere: true }),
    onError: () => setSeen({ address, isHere: false }),
  }
}
