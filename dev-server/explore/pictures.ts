/*
 * Describes the landscapes that stand in for photos and builds the addresses they are fetched
 * from. A scene is a recipe of sky, optional sun and ranges of hills; the seed in the address
 * makes different views of it. pictureUrl has to keep the scene-seed-size form that
 * pictureRoutes.ts reads back.
 */
import type { Scene } from '../pictures/landscape'

// Every route has its own views of the same few landscapes.

export const SCENES: Record<string, Scene> = {
  rocks: {
    sky: ['#4E6AA3', '#F4B07A'],
    sun: { x: 0.74, y: 0.5, radius: 0.06, color: '#FFE9C4' },
    ranges: [
      { foot: 0.8, top: 0.4, shape: 'mesa', hills: 2.4, color: '#B8653F' },
      { foot: 0.93, top: 0.6, shape: 'mesa', hills: 1.7, color: '#7C3B2B' },
      { foot: 1.02, top: 0.86, shape: 'dune', hills: 1.2, color: '#3F1F1D' },
    ],
  },
  dunes: {
    sky: ['#6FA8CF', '#FBE6C2'],
    ranges: [
      { foot: 0.7, top: 0.42, shape: 'dune', hills: 1.8, color: '#E3B071' },
      { foot: 0.88, top: 0.6, shape: 'dune', hills: 1.4, color: '#C98445' },
      { foot: 1.02, top: 0.8, shape: 'dune', hills: 2.4, color: '#56763B' },
    ],
  },
  mountains: {
    sky: ['#5E8DBE', '#EEF3F2'],
    ranges: [
      { foot: 0.8, top: 0.22, shape: 'peak', hills: 1.9, color: '#F2F7FA' },
      { foot: 0.9, top: 0.56, shape: 'peak', hills: 2.8, color: '#8A9C9F' },
      { foot: 1.02, top: 0.78, shape: 'dune', hills: 1.1, color: '#B99A62' },
    ],
  },
  evening: {
    sky: ['#30376B', '#F2A25C'],
    sun: { x: 0.36, y: 0.58, radius: 0.07, color: '#FFF0CF' },
    ranges: [
      { foot: 0.84, top: 0.6, shape: 'dune', hills: 2.2, color: '#9C5A3A' },
      { foot: 1.02, top: 0.74, shape: 'peak', hills: 7, color: '#2E2230' },
    ],
  },
}

/**
 * Keeps the order in which the scenes are written above. records.ts picks from it by remainder, so
 * adding or moving a scene changes which picture a place shows.
 */
export const SCENE_NAMES = Object.keys(SCENES)

/** "small" is for lists. */
export const pictureUrl = (origin: string, scene: string, seed: number, size: 'large' | 'small' = 'large'): string =>
  `${origin}/media/explore/${scene}-${seed}-${size}.png`
