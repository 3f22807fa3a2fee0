/** The look of one level: the badge's gradient from top to bottom, and the colour of its frame. */
interface LevelShade {
  fill: [top: string, bottom: string]
  edge: string
}

/** Two levels that share a name, colours and an emblem. */
export interface LevelTier extends LevelShade {
  code: 'start' | 'trail' | 'pioneer' | 'expedition' | 'legend'
  name: string
  /**
   * `levelTier` finds a tier by its position in the table and does not read these numbers, so the
   * two have to agree.
   */
  levels: [number, number]
  /**
   * The first shade belongs to the tier's odd level, the second to its even one. Badges use these,
   * while the bands of the altitude drawing take the tier's own `fill`.
   */
  shades: [LevelShade, LevelShade]
}

/** @public */
export const LEVEL_TIERS: readonly LevelTier[] = [
  {
    code: 'start',
    name: '起步',
    levels: [1, 2],
    fill: ['#C3CAD2', '#8C96A2'],
    edge: '#5F6976',
    shades: [
      { fill: ['#D9DEE3', '#A9B1BA'], edge: '#7A848F' },
      { fill: ['#A9B8CC', '#66799A'], edge: '#45566F' },
    ],
  },
  {
    code: 'trail',
    name: '行路',
    levels: [3, 4],
    fill: ['#6CC3A6', '#2C8A73'],
    edge: '#1C6353',
    shades: [
      { fill: ['#9ADBC3', '#4EAE8E'], edge: '#2F7D65' },
      { fill: ['#3FA68C', '#176A59'], edge: '#0F4A3E' },
    ],
  },
  {
    code: 'pioneer',
    name: '开拓',
    levels: [5, 6],
    fill: ['#E8AA74', '#B06A31'],
    edge: '#7E4A20',
    shades: [
      { fill: ['#F2C59A', '#C9864B'], edge: '#91592A' },
      { fill: ['#D58D4E', '#934E19'], edge: '#653410' },
    ],
  },
  {
    code: 'expedition',
    name: '远征',
    levels: [7, 8],
    fill: ['#FBDD78', '#D19A12'],
    edge: '#94690B',
    shades: [
      { fill: ['#FDEBA8', '#E0B53D'], edge: '#A27A12' },
      { fill: ['#F6CD4C', '#B88305'], edge: '#7E5A06' },
    ],
  },
  {
    code: 'legend',
    name: '传奇',
    levels: [9, 10],
    fill: ['#FF8A4C', '#C2410C'],
    edge: '#7C2D12',
    shades: [
      { fill: ['#FFA26E', '#DB5A1E'], edge: '#933812' },
      { fill: ['#EE6A2E', '#A2340A'], edge: '#691F07' },
    ],
  },
]

/** Higher levels are drawn as this one. */
export const LEVEL_BADGE_MAX = LEVEL_TIERS.length * 2

/**
 * Fractions are cut off before the limits apply: 3.7 becomes 3 and 99 becomes 10. NaN and 0 both
 * fall back to 1.
 */
export const clampLevel = (level: number): number => Math.min(LEVEL_BADGE_MAX, Math.max(1, Math.trunc(level) || 1))

/**
 * Levels 1 and 2 give index 0, levels 9 and 10 give index 4. Clamping keeps the index inside the
 * table, which is what the cast relies on.
 */
export const levelTier = (level: number): LevelTier => LEVEL_TIERS[Math.floor((clampLevel(level) - 1) / 2)] as LevelTier
