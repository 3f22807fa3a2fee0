/*
 * Composes one cover picture as a single svg string, painted strictly from back to front. Fixed
 * points are broken into ridge lines first, and each line then serves several layers: the land
 * itself, the sunlit faces, and the trees, grass or flowers that stand on it. Gradients and glows
 * are built once on loading and reached by id from the painted shapes. All chance comes from fixed
 * seeds, so changing a seed, or the order in which random numbers are drawn, changes the picture.
 */
import {
  cloud,
  conifer,
  flowers,
  forest,
  glow,
  grass,
  HEIGHT,
  landPath,
  type Point,
  randomFrom,
  ridge,
  scene,
  sunlitFaces,
  verticalGradient,
  WIDTH,
} from './landscape'
import { motorcycle } from './motorcycle'

// Early morning above a mountain lake: the rider leaves the forest's shade and rides towards the sun.

const SUN: Point = [1150, 384]
/**
 * The water line. The shore's gradient, the lake, the reflection, the glitter and the haze all
 * hang on it, but the shore's points and the mist's 520 to 600 are written out and have to be
 * moved by hand.
 */
const LAKE = 560

/**
 * The numbers in the vertical gradients are heights in the picture, not shares of a shape. `lamp`
 * is the exception in place: it is used inside the motorcycle's group, so its centre (396, 162)
 * counts in the motorcycle's units and is scaled and tilted with it.
 */
const definitions = [
  '<filter id="soft"><feGaussianBlur stdDeviation="9 1"/></filter>',
  `<clipPath id="above"><rect width="${WIDTH}" height="${LAKE}"/></clipPath>`,
  verticalGradient('sky', 0, 560, [
    [0, '#2C4F74'],
    [0.3, '#6D90AC'],
    [0.56, '#DDBFB0'],
    [0.74, '#FFD7A4'],
    [1, '#FFCB8C'],
  ]),
  verticalGradient('farthest', 250, 560, [
    [0, '#8199B0'],
    [1, '#EBC9AC'],
  ]),
  verticalGradient('far', 330, 570, [
    [0, '#4E6F89'],
    [0.55, '#8395A0'],
    [1, '#D9BDA2'],
  ]),
  verticalGradient('shore', 450, LAKE, [
    [0, '#264A60'],
    [1, '#5E7C87'],
  ]),
  verticalGradient('lake', LAKE, 680, [
    [0, '#FFDCA6'],
    [0.3, '#C9B9A8'],
    [1, '#47718A'],
  ]),
  verticalGradient('meadow', 600, 1060, [
    [0, '#2B4D4F'],
    [0.4, '#16323A'],
    [1, '#0A1A22'],
  ]),
  verticalGradient('verge', 690, 1060, [
    [0, '#203F42'],
    [0.5, '#0F252D'],
    [1, '#08151C'],
  ]),
  '<linearGradient id="road" x1="0" x2="1" y1="0" y2="0"><stop offset="0" stop-color="#3E5059"/><stop offset=".55" stop-color="#71797A"/><stop offset="1" stop-color="#D8BC9A"/></linearGradient>',
  verticalGradient('mist', 520, 600, [
    [0, '#FFE7CC', 0],
    [0.5, '#FFE7CC', 0.5],
    [1, '#FFE7CC', 0],
  ]),
  glow('lamp', 396, 162, 70, '#FFF3D0', 0.9),
  glow('halo', ...SUN, 760, '#FFC9A0', 0.62),
  glow('sunshine', ...SUN, 360, '#FFF0CC', 0.9),
  glow('haze', SUN[0], LAKE, 620, '#FFDDA8', 0.7),
].join('')

/** The sun's path on the water: short strokes that spread and thin out towards the viewer. */
function glitter(): string {
  const random = randomFrom(31)
  return Array.from({ length: 60 }, (_, i) => {
    // The power above 1 crowds the strokes near the far shore. Stroke 30 of 60 gives 0.5 ** 1.4 =
    // 0.38 and lies at 560 + 3 + 35 = 598 instead of halfway, at 609.
    const down = (i / 60) ** 1.4
    const width = (16 + 90 * down) * (0.3 + random())
    // Taking off half the width centres each stroke on its random place, so wide strokes do not
    // drift to the right of the sun.
    const x = SUN[0] + (random() - 0.5) * (60 + 190 * down) - width / 2
    return `<rect x="${x.toFixed(0)}" y="${(LAKE + 3 + down * 92).toFixed(0)}" width="${width.toFixed(0)}" height="${(1.4 + down * 2).toFixed(1)}" rx="1"/>`
  }).join('')
}

/** Grass that catches some light on the slope in front of the road. */
const meadowBlades = (verge: Point[]) =>
  [17, 31, 49, 66, 90, 113, 139, 166, 196, 226, 256]
    .map((down, i) =>
      grass(
        60 + i,
        verge.map(([x, y]): Point => [x, y + down]),
        13 + i * 3,
        15 + i * 6,
      ),
    )
    .join('')

/** Posts along the outer edge of the road, smaller where it bends away. */
const posts = () =>
  [
    [150, 692, 1],
    [372, 684, 1],
    [594, 677, 0.98],
    [816, 668, 0.94],
    [1016, 655, 0.84],
    [1180, 638, 0.68],
    [1296, 620, 0.5],
    [1372, 606, 0.36],
  ]
    .map(
      ([x = 0, y = 0, size = 1]) =>
        `<g transform="translate(${x} ${y}) scale(${size})"><path d="M-5 0V-42Q0 -47 5 -42V0Z" fill="#E9DDC8"/><path d="M-5 -34H5V-24H-5Z" fill="#C9472A"/><path d="M-5 0V-42Q-2 -45 0 -45V0Z" fill="#1C333C" opacity=".45"/></g>`,
    )
    .join('')

/** A tree near the viewer, where one outline of boughs would look like a saw. */
function tree(x: number, height: number): string {
  const random = randomFrom(height)
  // The four outlines share one random source, so their boughs differ and fill each other's gaps.
  // All stand on the lower edge of the picture: a height of 905 puts the top at 1080 - 905 = 175.
  return [1, 0.985, 0.97, 0.95].map((size) => conifer(random, x, HEIGHT, height * size)).join('')
}

export function motorcycleScenic(): string {
  // ridge() keeps the given points, so the summits named for the snow, 210, 640 and 1430, are
  // peaks of this list. Move them together: sunlitFaces() looks for a summit within 60 of each and
  // fails if the line has no point there.
  const farthest = ridge(
    21,
    [
      [0, 390],
      [210, 290],
      [420, 395],
      [640, 250],
      [860, 410],
      [1010, 420],
      [1240, 330],
      [1430, 262],
      [1600, 350],
    ],
    30,
  )
  const far = ridge(
    5,
    [
      [0, 400],
      [160, 350],
      [420, 470],
      [700, 420],
      [950, 520],
      [1150, 540],
      [1380, 430],
      [1600, 390],
    ],
    30,
  )
  // Stays above LAKE at its given points. The reflection mirrors it by y' = 840 - y / 2, which
  // leaves 560 in place and puts 450 at 615. It needs the same forest arguments as the upright
  // shore, or the trees would not match. The clip cuts the land at 560 before mirroring; without
  // it, land down to 1080 would reach up to 300 and cover the mountains.
  const shore = ridge(
    8,
    [
      [0, 450],
      [260, 512],
      [520, 546],
      [760, 556],
      [1050, 558],
      [1300, 540],
      [1600, 470],
    ],
    8,
  )
  const meadow = ridge(
    3,
    [
      [0, 650],
      [400, 652],
      [900, 640],
      [1200, 612],
      [1400, 590],
      [1600, 560],
    ],
    3,
    5,
  )
  // Painted after the road and the motorcycle, and hides the road's near edge: at x = 0 the road
  // ends at 756 and this line is at 752. The lighter blades and the flowers follow it too.
  const verge = ridge(
    14,
    [
      [0, 752],
      [500, 740],
      [900, 734],
      [1200, 716],
      [1400, 680],
      [1600, 628],
    ],
    3,
    5,
  )
  const front = ridge(
    15,
    [
      [0, 1000],
      [400, 1022],
      [900, 1034],
      [1600, 976],
    ],
    12,
    4,
  )
  // The motorcycle's ground, y = 368, lands at 394.16 + 368 * 0.88 = 718 before the tilt of one
  // degree, on the road and level with the shadow painted just before it. Land, grass and trees of
  // one layer share a path, so a single gradient runs through them without a seam.
  return scene(
    definitions,
    `<rect width="${WIDTH}" height="${HEIGHT}" fill="url(#sky)"/>
    <g fill="#FFE3C8" opacity=".4" filter="url(#soft)">${cloud(3, 60, 232, 560, 24)}${cloud(8, 400, 150, 420, 16)}${cloud(5, 980, 206, 520, 22)}${cloud(9, 760, 300, 300, 12)}</g>
    <rect width="${WIDTH}" height="${HEIGHT}" fill="url(#halo)"/>
    <rect width="${WIDTH}" height="${HEIGHT}" fill="url(#sunshine)"/>
    <circle cx="${SUN[0]}" cy="${SUN[1]}" r="44" fill="#FFF9E8"/>
    <path d="${landPath(farthest)}" fill="url(#farthest)"/>
    ${sunlitFaces('snow', farthest, [210, 640, 1430], { sun: SUN, reach: 190, colour: '#FFF1DA' })}
    <path d="${landPath(far)}" fill="url(#far)"/>
    <g opacity=".45">${sunlitFaces('rock', far, [160, 700, 1400], { sun: SUN, reach: 130, colour: '#FFD9A8' })}</g>
    <path d="${landPath(shore)}${forest(12, shore, 8, 32, () => 0.92)}" fill="url(#shore)"/>
    <rect y="${LAKE}" width="${WIDTH}" height="140" fill="url(#lake)"/>
    <g transform="translate(0 ${LAKE * 1.5}) scale(1 -.5)" opacity=".45"><path d="${landPath(shore)}${forest(12, shore, 8, 32, () => 0.92)}" fill="url(#shore)" clip-path="url(#above)"/></g>
    <rect y="520" width="${WIDTH}" height="80" fill="url(#mist)"/>
    <rect width="${WIDTH}" height="${HEIGHT}" fill="url(#haze)"/>
    <g fill="#FFF6DE">${glitter()}</g>
    <path d="${landPath(meadow)}${grass(5, meadow, 5, 16)}" fill="url(#meadow)"/>
    <path d="M0 692C500 682 860 674 1080 650C1260 630 1380 604 1460 574L1480 574C1440 618 1340 668 1180 700C980 738 500 744 0 756Z" fill="url(#road)"/>
    <path d="M0 700C500 690 860 682 1080 657C1250 637 1370 610 1452 578" fill="none" stroke="#F4E2C4" stroke-width="3" opacity=".7"/>
    ${posts()}
    <ellipse cx="560" cy="717" rx="230" ry="9" fill="#0C1C24" opacity=".55"/>
    <g transform="translate(398 ${718 - 368 * 0.88}) rotate(-1 250 368) scale(.88)">${motorcycle}<circle cx="396" cy="162" r="70" fill="url(#lamp)"/></g>
    <path d="${landPath(verge)}${grass(9, verge, 4, 26)}" fill="url(#verge)"/>
    <path d="${meadowBlades(verge)}" fill="#2F5855" opacity=".55"/>
    <g fill="#E9895C">${flowers(41, verge, 20, 215)}</g>
    <g fill="#E8D3AC" opacity=".8">${flowers(42, verge, 22, 215)}</g>
    <path d="${landPath(front)}${grass(2, front, 3.5, 62)}${tree(60, 905)}${tree(212, 655)}${tree(1556, 605)}" fill="#07131A"/>`,
  )
}
