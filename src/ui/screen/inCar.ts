import { createContext, useContext } from 'react'
import { useWindowDimensions } from 'react-native'
import { isTablet } from './isTablet'

/** Around what is read and pressed while driving. */
export const InCar = createContext(false)

/** In a car a tablet stands farther away than a phone is held, and is pressed over rough ground. */
export const TABLET_TIMES = 1.5

const SIZES = /^(fontSize|lineHeight|minHeight|minWidth|height|width|gap|borderRadius|(padding|margin).*)$/

const grown = new WeakMap<object, object>()

function grow<Styles extends object>(styles: Styles, times: number): Styles {
  const growStyle = (style: object) =>
    Object.fromEntries(
      Object.entries(style).map(([name, value]) => [
        name,
        SIZES.test(name) && typeof value === 'number' ? value * times : value,
      ]),
    )
  const found =
    grown.get(styles) ?? Object.fromEntries(Object.entries(styles).map(([key, one]) => [key, growStyle(one)]))
  grown.set(styles, found)
  return found as Styles
}

/** How many times as large as on a phone something is drawn. */
export function useCarTimes(onTablets: number = TABLET_TIMES): number {
  const isLarge = isTablet(useWindowDimensions())
  return useContext(InCar) && isLarge ? onTablets : 1
}

/** The styles of a phone; on a tablet in the car what they make is larger, though not wider than it may be. */
export function useCarStyles<Styles extends object>(styles: Styles, onTablets?: number): Styles {
  const times = useCarTimes(onTablets)
  return times === 1 ? styles : grow(styles, times)
}
