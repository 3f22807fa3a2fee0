/*
 * Splits a tutorial's images by shape into a sideways pager and a column of tall ones under it.
 * The measured width of the outer view sizes the pages and turns the scroll offset into a page
 * number, which decides the wide dot. Pressing a page puts its image into state, and that mounts
 * PictureZoom until its onClose clears the state again. Tall images take no press.
 */
import { useState } from 'react'
import { Image, Pressable, ScrollView, StyleSheet, View } from 'react-native'
import { palette } from '@/ui/theme'
import type { TutorialImage } from '../tutorial'
import { PictureZoom } from './PictureZoom'

/**
 * An unknown or zero side gives 4 / 3, so nothing is divided by zero and such an image goes to the
 * pager. 600 by 1200 gives 0.5 and is still a page, drawn in a box of 0.6; 600 by 2400 gives 0.25
 * and goes to the column.
 */
const ratioOf = ({ width, height }: TutorialImage) => (width && height ? width / height : 4 / 3)

/** Higher than three times its width: it is read by scrolling down. */
const isLong = (image: TutorialImage) => ratioOf(image) < 1 / 3

/** Pictures to leaf through; long ones stand below them. */
export function TutorialGallery({ images }: { images: TutorialImage[] }) {
  // Zero until the first layout, which holds the pager back: its pages are this wide and onScroll
  // divides by it. At a width of 390 an offset of 200 rounds to page 1.
  const [width, setWidth] = useState(0)
  const [page, setPage] = useState(0)
  const [opened, setOpened] = useState<TutorialImage | null>(null)
  // The page number counts in this filtered array, not in images, so the dots must be drawn from
  // it too.
  const pages = images.filter((image) => !isLong(image))

  return (
    <View style={styles.gallery} onLayout={({ nativeEvent }) => setWidth(nativeEvent.layout.width)}>
      {pages.length > 0 && width > 0 ? (
        <ScrollView
          horizontal
          pagingEnabled
          showsHorizontalScrollIndicator={false}
          scrollEventThrottle={50}
          onScroll={({ nativeEvent }) => setPage(Math.round(nativeEvent.contentOffset.x / width))}
        >
          {pages.map((image, index) => (
            <Pressable
              key={image.url}
              role="button"
              aria-label={`第 ${index + 1} 张，点开全屏看`}
              onPress={() => setOpened(image)}
              style={[styles.page, { width }]}
            >
              <Image
                source={{ uri: image.url }}
                resizeMode="contain"
                style={[styles.picture, { width, aspectRatio: Math.min(2, Math.max(0.6, ratioOf(image))) }]}
              />
            </Pressable>
          ))}
        </ScrollView>
      ) : null}
      {pages.length > 1 ? (
        <View aria-hidden style={styles.dots}>
          {pages.map(({ url }, index) => (
            <View key={url} style={[styles.dot, index === page && styles.currentDot]} />
          ))}
        </View>
      ) : null}
      {images.filter(isLong).map((image) => (
        <Image
          key={image.url}
          role="img"
          aria-label="长图"
          source={{ uri: image.url }}
          style={[styles.picture, { width: '100%', aspectRatio: ratioOf(image) }]}
        />
      ))}
      {opened ? <PictureZoom url={opened.url} ratio={ratioOf(opened)} onClose={() => setOpened(null)} /> : null}
    </View>
  )
}

const styles = StyleSheet.create({
  gallery: { gap: 10 },
  page: { justifyContent: 'center' },
  picture: { borderRadius: 14, backgroundColor: palette.surfaceRaised },
  dots: { flexDirection: 'row', justifyContent: 'center', gap: 6 },
  dot: { width: 7, height: 7, borderRadius: 4, backgroundColor: palette.borderStrong },
  currentDot: { width: 18, backgroundColor: palette.accent },
})
