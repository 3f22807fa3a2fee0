/*
 * Draws a banner whose picture lies behind a heading and a smaller text, both handed in by the
 * caller.
 */
import { Image, StyleSheet, Text, View } from 'react-native'
import routePicture from '../../../assets/home-brand-route.png'

/** Opens a page about the way ahead. */
export const RouteHero = ({ title, text }: { title: string; text: string }) => (
  <View style={styles.hero}>
    <Image aria-hidden source={routePicture} resizeMode="cover" style={styles.picture} />
    <Text role="heading" style={styles.title}>
      {title}
    </Text>
    <Text style={styles.text}>{text}</Text>
  </View>
)

/**
 * The picture is out of the flow, so `justifyContent` moves just the two texts to the bottom;
 * `overflow` cuts the picture to the round corners.
 */
const styles = StyleSheet.create({
  hero: { aspectRatio: 2.72, justifyContent: 'flex-end', gap: 2, padding: 18, overflow: 'hidden', borderRadius: 24 },
  picture: { ...StyleSheet.absoluteFill, width: '100%', height: '100%' },
  title: { fontSize: 24, lineHeight: 32, fontWeight: '800', color: '#F5F1E8' },
  text: { fontSize: 13, lineHeight: 19, color: '#E4DCCF' },
})
