/*
 * Holds the demo's ready-made avatars and the cover pictures, both built from a handful of shared
 * landscapes. An avatar may lay a line drawing over its landscape, and the builder then takes the
 * sun away. The picture route looks up scenes here by id, while the profile code reads titles,
 * locks and the list of what each account has earned.
 */
import type { Scene } from '../pictures/landscape'
import type { Strokes } from '../pictures/strokes'
import { VEHICLES } from './vehicles'

/**
 * Whether an item is locked hangs on unlockText and the earned list alone; the rarity is only
 * passed on to the client.
 */
export interface LibraryItem {
  id: string
  title: string
  description: string | null
  series: string
  rarity: 'common' | 'rare' | 'limited' | 'memorial'
  /** Empty for those that everybody has. */
  unlockText: string
  /**
   * Stays on the server: the client gets the addresses of the painted pictures instead.
   */
  scene: Scene
}

/**
 * Ranges go from the farthest to the nearest, because the painter tries the last one first and
 * stops at the first that covers a pixel. Heights count from the top edge, so a range's top is the
 * smaller number: with foot 0.72 and top 0.5, a hill at half its height has its crest at 0.61. The
 * 'satisfies' checks each scene and still keeps the names, so a misspelt one fails to compile.
 */
const SCENES = {
  sand: {
    sky: ['#E98A4B', '#FCE0B4'],
    sun: { x: 0.7, y: 0.3, radius: 0.085, color: '#FFF6DF' },
    ranges: [
      { foot: 0.72, top: 0.5, shape: 'dune', hills: 2.2, color: '#D98A4E' },
      { foot: 0.86, top: 0.62, shape: 'dune', hills: 1.6, color: '#B5622F' },
      { foot: 1.02, top: 0.76, shape: 'dune', hills: 1.3, color: '#7C3A1B' },
    ],
  },
  snow: {
    sky: ['#5E8DBE', '#E4EEF5'],
    ranges: [
      { foot: 0.85, top: 0.24, shape: 'peak', hills: 1.7, color: '#F5FAFD' },
      { foot: 0.92, top: 0.55, shape: 'peak', hills: 2.4, color: '#8FA9BF' },
      { foot: 1.02, top: 0.8, shape: 'dune', hills: 1.4, color: '#3E5B50' },
    ],
  },
  forest: {
    sky: ['#F0B65A', '#FBEBC4'],
    sun: { x: 0.3, y: 0.28, radius: 0.08, color: '#FFFBEA' },
    ranges: [
      { foot: 0.8, top: 0.45, shape: 'dune', hills: 2.6, color: '#C79A3B' },
      { foot: 0.95, top: 0.6, shape: 'peak', hills: 6, color: '#94702A' },
      { foot: 1.02, top: 0.8, shape: 'peak', hills: 8, color: '#4B3B1C' },
    ],
  },
  sea: {
    sky: ['#F2906B', '#FBD9B8'],
    sun: { x: 0.5, y: 0.5, radius: 0.11, color: '#FFF3DC' },
    ranges: [
      { foot: 0.6, top: 0.56, shape: 'dune', hills: 0.5, color: '#3D7C96' },
      { foot: 0.84, top: 0.74, shape: 'dune', hills: 3, color: '#27607B' },
      { foot: 1.02, top: 0.84, shape: 'dune', hills: 2, color: '#173E57' },
    ],
  },
  rock: {
    sky: ['#38548C', '#F1A76E'],
    sun: { x: 0.76, y: 0.56, radius: 0.07, color: '#FFE9C4' },
    ranges: [
      { foot: 0.8, top: 0.42, shape: 'mesa', hills: 2.4, color: '#A8593A' },
      { foot: 0.93, top: 0.6, shape: 'mesa', hills: 1.7, color: '#6E3328' },
      { foot: 1.02, top: 0.86, shape: 'dune', hills: 1.2, color: '#35191A' },
    ],
  },
  night: {
    sky: ['#0D1233', '#4A3F78'],
    sun: { x: 0.68, y: 0.26, radius: 0.06, color: '#F5EED2' },
    ranges: [
      { foot: 0.88, top: 0.5, shape: 'peak', hills: 1.8, color: '#2B2A58' },
      { foot: 1.02, top: 0.74, shape: 'dune', hills: 1.4, color: '#0A0C22' },
    ],
  },
} satisfies Record<string, Scene>

/** The signs of a roadbook box: the dot is where one comes from, the arrow where one goes. */
const TURN: Strokes = {
  lines: [
    [
      [50, 74],
      [50, 50],
      [28, 34],
    ],
    [
      [30, 46],
      [28, 34],
      [40, 33],
    ],
    [
      [50, 50],
      [64, 30],
    ],
  ],
  rings: [[50, 78, 4]],
}
/**
 * The rings' radius of 1.5 is less than half the painter's line width of 3.6, so they fill up and
 * become dots.
 */
const DANGER: Strokes = {
  lines: [
    [
      [34, 26],
      [34, 60],
    ],
    [
      [50, 26],
      [50, 60],
    ],
    [
      [66, 26],
      [66, 60],
    ],
  ],
  rings: [
    [34, 72, 1.5],
    [50, 72, 1.5],
    [66, 72, 1.5],
  ],
}
/**
 * One stroke draws it all: up the pole, out to the tip and back to the pole.
 */
const FLAG: Strokes = {
  lines: [
    [
      [38, 80],
      [38, 24],
      [68, 33],
      [38, 43],
    ],
  ],
  rings: [],
}
/**
 * The needle's first point is repeated at the end, since a line isn't closed by itself.
 */
const COMPASS: Strokes = {
  lines: [
    [
      [50, 32],
      [57, 50],
      [50, 68],
      [43, 50],
      [50, 32],
    ],
  ],
  rings: [[50, 50, 26]],
}

/**
 * The landscapes are shared by several items, so a drawing goes onto a copy; writing it into the
 * scene itself would put it on the others too. An item without a drawing uses the shared scene as
 * it is.
 */
const item = (
  id: string,
  title: string,
  series: string,
  rarity: LibraryItem['rarity'],
  scene: Scene,
  {
    drawing,
    unlockText = '',
    description = null,
  }: { drawing?: Strokes; unlockText?: string; description?: string | null } = {},
): LibraryItem => ({
  id,
  title,
  series,
  rarity,
  unlockText,
  description,
  // A sun behind the lines would make them hard to read.
  scene: drawing ? { ...scene, sun: undefined, drawing } : scene,
})

/**
 * An item's place in this list is the seed of its hills, so a new one put in the middle changes
 * the pictures of those after it. Ids must not hold a dot, because the picture route cuts the name
 * there.
 */
export const LIBRARY: LibraryItem[] = [
  item('go-offroad', '越野', 'mode', 'common', SCENES.sand, { drawing: VEHICLES.offroad }),
  item('go-moto', '摩旅', 'mode', 'common', SCENES.rock, { drawing: VEHICLES.moto }),
  item('go-hike', '徒步', 'mode', 'common', SCENES.forest, { drawing: VEHICLES.hiker }),
  item('land-sand', '沙海', 'terrain', 'rare', SCENES.sand, {
    unlockText: '升到 Lv.4 后解锁',
    description: '风把昨天的车辙抹平了。',
  }),
  item('land-snow', '雪线', 'terrain', 'rare', SCENES.snow, {
    unlockText: '升到 Lv.6 后解锁',
    description: '海拔四千六，发动机和人都在喘。',
  }),
  item('land-forest', '胡杨', 'terrain', 'common', SCENES.forest),
  item('land-sea', '落日海岸', 'terrain', 'rare', SCENES.sea, { unlockText: '走完一条海岸路线后解锁' }),
  item('sign-turn', '左前岔路', 'roadbook', 'common', SCENES.rock, { drawing: TURN }),
  item('sign-danger', '三叹号', 'roadbook', 'rare', SCENES.night, {
    drawing: DANGER,
    unlockText: '通过 10 个危险点后解锁',
    description: '看到它，先松油门。',
  }),
  item('event-yadan', '雅丹首届', 'event', 'memorial', SCENES.rock, {
    drawing: FLAG,
    unlockText: '完成雅丹穿越赛后解锁',
    description: '第一届雅丹穿越的全部完赛者。',
  }),
  item('far-1000', '一千公里', 'achievement', 'limited', SCENES.night, {
    drawing: COMPASS,
    unlockText: '累计行驶 1,000 公里后解锁',
  }),
  item('member-first', '首批同行', 'member', 'limited', SCENES.sand, { drawing: FLAG }),
]

/** What each demo account has earned beside those that everybody has. */
export const EARNED: Record<string, string[]> = {
  'user-linyuan': ['land-sand', 'event-yadan', 'far-1000'],
}

/**
 * The picture route looks here before the library, so an id in both would give the cover. Covers
 * are all painted at 840 by 472 with one seed, whatever size the name asks for.
 */
export const COVERS: Record<string, Scene> = {
  'cover-yadan': SCENES.rock,
  'cover-qilian': SCENES.snow,
  'cover-tengger': SCENES.sand,
  'cover-kumtag': SCENES.night,
}
