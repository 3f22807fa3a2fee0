import { StyleSheet, View } from 'react-native'

/** How far in from its edge a tablet is held. */
const REST_WIDTH = 48

/** Lies over keys at a tablet's edge: where it is held in a shaking car, touches do nothing. */
export const ThumbRest = ({ side }: { side: 'left' | 'right' }) => <View style={[styles.rest, styles[side]]} />

const styles = StyleSheet.create({
  rest: { position: 'absolute', top: 0, bottom: 0, width: REST_WIDTH },
  left: { left: 0 },
  right: { right: 0 },
})
