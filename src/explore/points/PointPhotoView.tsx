/*
 * Draws a point's photo from the phone's pack if it is there and from its address otherwise, once
 * the pack's folder has been looked through.
 */
import { useEffect, useState } from 'react'
import { Image, type ImageStyle, type StyleProp } from 'react-native'
import { usePictureUri } from '@/platform/pictures/pictureFiles'
import { hasLocalPhoto, lookUpPhotos, packPhotoPlace } from '../packs/photoFiles'

interface PointPhotoViewProps {
  url: string
  style: StyleProp<ImageStyle>
}

/** A point's photo: the one that was taken along, else the one on the server. */
export function PointPhotoView({ url, style }: PointPhotoViewProps) {
  const [isLookedUp, setLookedUp] = useState(false)
  useEffect(() => {
    void lookUpPhotos().then(() => setLookedUp(true))
  }, [])
  const isLocal = isLookedUp && hasLocalPhoto(url)
  const local = usePictureUri(isLocal ? packPhotoPlace(url) : null)
  const uri = isLocal ? local : url
  // Without a source until the lookup is done, so that a kept photo isn't needlessly requested
  // from the server.
  return <Image aria-hidden source={isLookedUp && uri ? { uri } : undefined} resizeMode="cover" style={style} />
}
