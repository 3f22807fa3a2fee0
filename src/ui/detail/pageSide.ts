import { useWindowDimensions } from 'react-native'
import { READABLE_WIDTH } from '../screen/readableWidth'
import { PAGE_SIDE } from './detailStyles'

/** The space at both sides of a detail page: on a tablet the text stays in a column under the wide picture. */
export function usePageSide(): number {
  const { width } = useWindowDimensions()
  return PAGE_SIDE + Math.max(0, (width - READABLE_WIDTH) / 2)
}
