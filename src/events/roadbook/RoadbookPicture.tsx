import { lazy, Suspense, useEffect, useEffectEvent, useState } from 'react'
import { Image, type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native'
import { readPictureText, usePictureUri } from '@/platform/pictures/pictureFiles'
import { absoluteUrl } from '@/server/appConfig'
import { fetchDrawing } from './roadbookApi'
import { isStoredPicture, isSvgUri } from './roadbookPaths'

const SvgXml = lazy(async () => ({ default: (await import('react-native-svg')).SvgXml }))

interface Props {
  /** A drawing's own text, when the document holds it. */
  svgXml?: string | null
  /** The picture on the phone. A symbol's `icon_url` may be given here, wherever it leads. */
  localUri?: string | null
  /** Shown without a local picture, or when that one fails. */
  url?: string | null
  /** Gives the size; the picture is fitted into it. */
  style: StyleProp<ViewStyle>
  accessibilityLabel?: string
  /** Nothing of it can be shown. */
  onError?: () => void
}

/** A picture of a roadbook, from the phone when it is there. */
export function RoadbookPicture({ svgXml, localUri, url, style, accessibilityLabel, onError }: Props) {
  const sources = [svgXml, localUri, url].filter((source) => !!source)
  const all = sources.join('\n')
  const [failed, setFailed] = useState({ all, count: 0 })
  const count = failed.all === all ? failed.count : 0
  const source = sources[count]

  function tryNext() {
    setFailed({ all, count: count + 1 })
    if (count + 1 >= sources.length) onError?.()
  }

  return (
    <View style={style} role={accessibilityLabel ? 'img' : undefined} accessibilityLabel={accessibilityLabel}>
      <Suspense>
        {!source ? null : source === svgXml ? (
          <Drawing xml={source} onError={tryNext} />
        ) : (
          <PictureAt key={source} address={source} onError={tryNext} />
        )}
      </Suspense>
    </View>
  )
}

interface Source {
  address: string
  onError: () => void
}

function PictureAt({ address, onError }: Source) {
  if (isSvgUri(address)) return <DrawingAt address={address} onError={onError} />
  if (isStoredPicture(address)) return <StoredBitmap address={address} onError={onError} />
  return <Bitmap address={address} onError={onError} />
}

/** A symbol that was not downloaded keeps the address that the server sent. */
const Bitmap = ({ address, onError }: Source) => (
  <Image source={{ uri: absoluteUrl(address) }} resizeMode="contain" style={styles.bitmap} onError={onError} />
)

function StoredBitmap({ address, onError }: Source) {
  const uri = usePictureUri(address)
  return uri && <Bitmap address={uri} onError={onError} />
}

function DrawingAt({ address, onError }: Source) {
  const [xml, setXml] = useState<string | null>(null)
  const fail = useEffectEvent(onError)
  useEffect(() => {
    let isWanted = true
    const text = isStoredPicture(address) ? readPictureText(address) : fetchDrawing(absoluteUrl(address))
    text.then(
      (text) => isWanted && setXml(text),
      () => isWanted && fail(),
    )
    return () => {
      isWanted = false
    }
  }, [address])
  return xml && <Drawing xml={xml} onError={onError} />
}

/** The package reports a text that is no drawing while it renders, when no state may be set. */
const Drawing = ({ xml, onError }: { xml: string; onError: () => void }) => (
  <SvgXml xml={xml} width="100%" height="100%" onError={() => setTimeout(onError, 0)} />
)

const styles = StyleSheet.create({ bitmap: { width: '100%', height: '100%' } })
