import { useWindowDimensions } from 'react-native'

/** Below this height there is none to spare. */
const LOW = 500

/** A phone that lies in its holder: what stands below a page elsewhere has to stand beside it. */
export function useIsLying(): boolean {
  const { width, height } = useWindowDimensions()
  return width > height && height < LOW
}
