/*
 * Paints a small scene from a code: a vertical gradient as the sky and a darker silhouette in
 * front of it. The table holds two colours and a skyline for each known code, and `Landscape`
 * completes that open line into a filled area. The grid is stretched to the box without keeping
 * its proportions, so skylines widen or flatten with it.
 */
import { useId } from 'react'
import Svg, { Defs, LinearGradient, Path, Rect, Stop } from 'react-native-svg'
import { ofTable } from '@/server/readers'

interface Scene {
  light: string
  dark: string
  /** The upper edge of the silhouette on a grid of 100 by 100, from the left border to the right one. */
  skyline: string
}

/**
 * Each skyline has to start at x 0 and end at x 100, because the drawing goes on from its last
 * point straight down to the bottom and back to the left. The coast gets there with eight waves of
 * 12.5.
 */
const SCENES: Record<string, Scene> = {
  terrain_mountain: {
    light: '#8FA27A',
    dark: '#5B6B4E',
    skyline: 'M0 70 L10 60 L16 64 L32 38 L39 49 L43 46 L54 62 L60 57 L72 42 L79 53 L84 50 L100 68',
  },
  terrain_desert: {
    light: '#E8B77A',
    dark: '#C98A4B',
    skyline: 'M0 64 C16 52 30 50 42 60 C50 67 58 72 66 70 C78 64 88 56 100 58',
  },
  terrain_grassland: { light: '#A6CB7E', dark: '#5E8F4E', skyline: 'M0 70 C28 54 62 54 100 68' },
  terrain_coast: {
    light: '#7FB6D9',
    dark: '#2F6E99',
    skyline: 'M0 68 q6.25 -5 12.5 0 t12.5 0 t12.5 0 t12.5 0 t12.5 0 t12.5 0 t12.5 0 t12.5 0',
  },
  terrain_forest: {
    light: '#5E8C5A',
    dark: '#2E5A3A',
    skyline: 'M0 62 L7 46 L14 63 L21 52 L27 64 L36 40 L45 64 L52 50 L59 64 L67 44 L75 65 L82 53 L88 64 L95 48 L100 58',
  },
  terrain_plateau: {
    light: '#C9D6E6',
    dark: '#6B7F99',
    skyline: 'M0 54 L12 40 L18 46 L34 22 L42 36 L48 31 L58 46 L70 28 L78 40 L84 36 L100 52',
  },
  terrain_valley: {
    light: '#8CC0C9',
    dark: '#3D6F7F',
    skyline: 'M0 30 C12 34 20 46 32 54 C42 61 54 62 64 54 C76 44 86 34 100 26',
  },
  terrain_countryside: { light: '#D2BE6A', dark: '#8A7A3A', skyline: 'M0 66 C16 58 28 52 44 56 C62 61 76 72 100 62' },
}

/**
 * Used for codes that have no entry in the table.
 */
const ELSEWHERE: Scene = { light: '#9AA39B', dark: '#5F6660', skyline: 'M0 72 Q50 56 100 72' }

/** A view of a kind of landscape that fills its box. */
export function Landscape({ code }: { code: string }) {
  // Gives each mounted landscape its own gradient id, so that several on one screen do not share a
  // name.
  const sky = useId()
  const { light, dark, skyline } = ofTable(SCENES, code) ?? ELSEWHERE
  return (
    <Svg width="100%" height="100%" viewBox="0 0 100 100" preserveAspectRatio="none">
      <Defs>
        <LinearGradient id={sky} x1="0" y1="0" x2="0" y2="1">
          <Stop offset="0" stopColor={light} />
          <Stop offset="1" stopColor={dark} />
        </LinearGradient>
      </Defs>
      <Rect width={100} height={100} fill={`url(#${sky})`} />
      <Path d={`${skyline} V100 H0 Z`} fill={dark} fillOpacity={0.9} />
    </Svg>
  )
}
