import { lazy, Suspense, useEffect, useState } from 'react'
import { Image, type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native'
import { readPictureText, usePictureUri } from '@/platform/pictureFiles'
import { pictureUrl } from './roadbookApi'
import { isStoredPicture } from './roadbookPaths'

const SvgXml = lazy(async () => ({ default: (await import('react-native-svg')).SvgXml }))
const SvgUri = lazy(async () => ({ default: (await import('react-native-svg')).SvgUri }))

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
          <SvgXml xml={source} width="100%" height="100%" onError={tryNext} />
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
  const isDrawing = /\.svg([?#].*)?$/i.test(address)
  if (isStoredPicture(address)) {
    return isDrawing ? (
      <StoredDrawing address={address} onError={onError} />
    ) : (
      <StoredBitmap address={address} onError={onError} />
    )
  }
  const uri = address.startsWith('/') ? (pictureUrl(address) ?? '') : address
  return isDrawing ? (
    <SvgUri uri={uri} width="100%" height="100%" onError={onError} />
  ) : (
    <Image source={{ uri }} resizeMode="contain" style={styles.bitmap} onError={onError} />
  )
}

function StoredBitmap({ address, onError }: Source) {
  const uri = usePictureUri(address)
  return uri ? <Image source={{ uri }} resizeMode="contain" style={styles.bitmap} onError={onError} /> : null
}

function StoredDrawing({ address, onError }: Source) {
  const [xml, setXml] = useState<string | null>(null)
  // biome-ignore lint/correctness/useExhaustiveDependencies: the file is read once for each address
  useEffect(() => {
    let isWanted = true
    readPictureText(address).then(
      (text) => isWanted && setXml(text),
      () => isWanted && onError(),
    )
    return () => {
      isWanted = false
    }
  }, [address])
  return xml && <SvgXml xml={xml} width="100%" height="100%" onError={onError} />
}

const styles = StyleSheet.create({ bitmap: { width: '100%', height: '100%' } })
