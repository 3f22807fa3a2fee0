import { lazy, Suspense, useEffect, useEffectEvent, useState } from 'react'
import { Image, type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native'
import { readPictureText, usePictureUri } from '@/platform/pictures/pictureFiles'
import { absoluteUrl } from '@/server/appConfig'
import { fetchDrawing } from './roadbookApi'
import { isStoredPicture, isSvgUri } from './roadbookPaths'

const Drawing = lazy(async () => ({ default: (await import('@/platform/pictures/Drawing')).Drawing }))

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
  /** A picture that isn't part of the document has come. */
  onLoad?: () => void
  /** None of the sources can be shown. */
  onError?: () => void
}

/** A picture of a roadbook, from the phone when it is there. */
export function RoadbookPicture({ svgXml, localUri, url, style, accessibilityLabel, onLoad, onError }: Props) {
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
          <Drawing xml={source} width="100%" height="100%" onError={tryNext} />
        ) : (
          <PictureAt key={source} address={source} onLoad={onLoad} onError={tryNext} />
        )}
      </Suspense>
    </View>
  )
}

interface Source {
  address: string
  onLoad?: () => void
  onError: () => void
}

function PictureAt(source: Source) {
  if (isSvgUri(source.address)) return <DrawingAt {...source} />
  return isStoredPicture(source.address) ? <StoredBitmap {...source} /> : <Bitmap {...source} />
}

/** A symbol that was not downloaded keeps the address that the server sent. */
const Bitmap = ({ address, ...events }: Source) => (
  <Image source={{ uri: absoluteUrl(address) }} resizeMode="contain" style={styles.bitmap} {...events} />
)

function StoredBitmap({ address, ...events }: Source) {
  const uri = usePictureUri(address)
  return uri && <Bitmap address={uri} {...events} />
}

function DrawingAt({ address, onLoad, onError }: Source) {
  const [xml, setXml] = useState<string | null>(null)
  const fail = useEffectEvent(onError)
  const load = useEffectEvent((text: string) => {
    setXml(text)
    onLoad?.()
  })
  useEffect(() => {
    let isWanted = true
    const text = isStoredPicture(address) ? readPictureText(address) : fetchDrawing(absoluteUrl(address))
    text.then(
      (text) => isWanted && load(text),
      () => isWanted && fail(),
    )
    return () => {
      isWanted = false
    }
  }, [address])
  return xml && <Drawing xml={xml} width="100%" height="100%" onError={onError} />
}

const styles = StyleSheet.create({ bitmap: { width: '100%', height: '100%' } })
